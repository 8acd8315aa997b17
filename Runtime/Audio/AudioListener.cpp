#include "Runtime/Audio/AudioListener.h"

#include <AL/al.h>

#include "Runtime/Audio/AudioManager.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(AudioListener)
REQUIRE_COMPONENT(AudioListener, Transform)

template <class Context>
void AudioListener::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(AudioListener)

void AudioListener::AddToManager() {
    m_Motion.PlaceAt(*FindSibling<Transform>(*this));
    GetAudioManager().AddListener(m_Node);
}

void AudioListener::RemoveFromManager() {
    m_Node.Unlink();
}

void AudioListener::Update() {
    UpdateInMode(kVelocityFrame);
}

void AudioListener::FixedUpdate() {
    UpdateInMode(kVelocityFixedStep);
}

void AudioListener::UpdateInMode(AudioVelocityUpdateMode mode) {
    if (m_VelocityUpdateMode == kVelocityAutomatic)
        m_VelocityUpdateMode = AudioManager::GetVelocityUpdateMode(*GetGameObject());
    if (m_VelocityUpdateMode != mode) return;
    const Transform& transform = *FindSibling<Transform>(*this);
    m_Motion.Update(transform);
    alListenerfv(AL_POSITION, &m_Motion.position.x);
    alListenerfv(AL_VELOCITY, &m_Motion.velocity.x);
    const Vector3f directions[] = {ToOpenAL(transform.TransformDirection(Vector3f::zAxis)),
                                   ToOpenAL(transform.TransformDirection(Vector3f::yAxis))};
    alListenerfv(AL_ORIENTATION, &directions[0].x);
}
