#pragma once

#include "Runtime/Audio/SoundMotion.h"
#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Utilities/IntrusiveList.h"

// The point from which sound is heard. Of several listeners, the one enabled last is active.
class AudioListener : public Behaviour {
    ENGINE_CLASS(AudioListener, Behaviour, 81)
    ENGINE_FIELDS

    using Behaviour::Behaviour;

    void Update() override;
    void FixedUpdate() override;
    void AddToManager() override;
    void RemoveFromManager() override;

    AudioVelocityUpdateMode GetVelocityUpdateMode() const { return m_VelocityUpdateMode; }
    void SetVelocityUpdateMode(AudioVelocityUpdateMode mode) { m_VelocityUpdateMode = mode; }

 private:
    void UpdateInMode(AudioVelocityUpdateMode mode);

    AudioVelocityUpdateMode m_VelocityUpdateMode = kVelocityAutomatic;
    IntrusiveListNode<AudioListener> m_Node{this};
    SoundMotion m_Motion;
};
