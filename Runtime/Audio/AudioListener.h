#pragma once

#include "Runtime/Audio/SoundMotion.h"
#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Utilities/IntrusiveList.h"

// The ears of the game. Of several listeners the one that was enabled last hears.
class AudioListener : public Behaviour {
    ENGINE_CLASS(AudioListener, Behaviour, 81)
    ENGINE_FIELDS

    using Behaviour::Behaviour;

    void OnDataReady(DataReadyMode mode) override;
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
