#include "Runtime/Audio/AudioManager.h"

#include <AL/al.h>

#include "Runtime/Audio/AudioSession.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Audio/CompressedAudioPlayer.h"
#include "Runtime/Audio/SoundDevice.h"
#include "Runtime/Audio/SourcePool.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(AudioManager, &AudioManager::InitializeAudio, &AudioManager::CleanupAudio)

AudioManager& GetAudioManager() {
    return static_cast<AudioManager&>(*GetManagerBySlot(kAudioManagerSlot));
}

void AudioManager::InitializeAudio() {
    ActivateAudioSession(false);
    OpenSoundDevice();
    SetStreamedAudioStopped(false);
}

void AudioManager::CleanupAudio() {
    SetStreamedAudioStopped(true);
    DeletePooledALSources();
    if (!CloseSoundDevice()) ReportError("OpenAL cleanup failed");
    DeactivateAudioSession();
}

AudioManager::AudioManager(ObjectCreationMode mode) : GlobalGameManager(mode) {
    ProbeOpenALExtensions();
    // Until there is a listener, sound is heard from the origin, facing OpenAL's -z.
    constexpr float kForwardAndUp[] = {0, 0, -1, 0, 1, 0};
    alListener3f(AL_POSITION, 0, 0, 0);
    alListener3f(AL_VELOCITY, 0, 0, 0);
    alListenerfv(AL_ORIENTATION, kForwardAndUp);
    alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
    alSpeedOfSound(m_SpeedOfSound);
    alDopplerFactor(m_DopplerFactor);
}

template <class Context>
void AudioManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Volume, "m_Volume", kMetaSetting);
    transfer.Transfer(m_SpeedOfSound, "m_SpeedOfSound");
    transfer.Transfer(m_DopplerFactor, "Doppler Factor");
}
IMPLEMENT_ENGINE_FIELDS(AudioManager)

void AudioManager::OnDataReady(DataReadyMode) {
    alSpeedOfSound(m_SpeedOfSound);
    alDopplerFactor(m_DopplerFactor);
    SetVolume(m_Volume);
}

void AudioManager::SetVolume(float volume) {
    m_MasterVolume = volume;
    for (AudioSource& source : m_SoundingSources) source.ApplyVolumes();
}

void AudioManager::AddSource(const AudioSource& source) {
    m_Sources.insert(&source);
}

void AudioManager::RemoveSource(const AudioSource& source) {
    m_Sources.erase(&source);
}

AudioListener* AudioManager::GetActiveListener() {
    AudioListener* newest = nullptr;
    for (AudioListener& listener : m_Listeners) newest = &listener;
    return newest;
}

void AudioManager::AddListener(IntrusiveListNode<AudioListener>& listener) {
    m_Listeners.Append(listener);
    listener.GetOwner()->Update();
}

void AudioManager::Update() {
    LetSilentSoundPass();
    RecycleReleasedALSources();
    if (AudioListener* listener = GetActiveListener()) listener->Update();
    for (const PPtr<AudioSource>& source : m_Sources)
        if (AudioSource* loaded = source) loaded->Update();
    for (AudioSource& source : m_SoundingSources) source.ReleaseEndedChannels();
}

void AudioManager::FixedUpdate() {
    if (AudioListener* listener = GetActiveListener()) listener->FixedUpdate();
    for (const PPtr<AudioSource>& source : m_Sources)
        if (AudioSource* loaded = source) loaded->FixedUpdate();
}

void AudioManager::SetPause(bool pause) {
    m_IsPaused = pause;
    HoldOrResumeSound();
}

void AudioManager::SetSuspended(bool suspended) {
    m_IsSuspended = suspended;
    HoldOrResumeSound();
}

void AudioManager::HoldOrResumeSound() {
    const bool pause = m_IsPaused || m_IsSuspended;
    CompressedAudioPlayer::SetHeld(pause);
    if (pause) {
        for (AudioSource& source : m_SoundingSources) source.HoldChannels(m_HeldChannels);
        SuspendAudioContext();
    } else {
        AudioChannel::ResumeHeld(m_HeldChannels);
        ResumeAudioContext();
    }
    alListenerf(AL_GAIN, pause ? 0.0f : 1.0f);
    SetStreamedAudioStopped(pause);
}

AudioVelocityUpdateMode AudioManager::GetVelocityUpdateMode(const GameObject& gameObject) {
    const Transform* transform = FindComponent<Transform>(gameObject);
    for (; transform; transform = transform->GetParent())
        if (FindSibling<Rigidbody>(*transform)) return kVelocityFixedStep;
    return kVelocityFrame;
}
