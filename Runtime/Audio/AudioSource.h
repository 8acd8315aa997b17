#pragma once

#include <vector>

#include "Runtime/Audio/AudioChannel.h"
#include "Runtime/Audio/SoundMotion.h"
#include "Runtime/BaseClasses/Behaviour.h"

// Plays sounds at its game object's position: its own clip, and any number of one-shots.
class AudioSource : public Behaviour {
    ENGINE_CLASS(AudioSource, Behaviour, 82)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;
    void Update() override;
    void FixedUpdate() override;
    void AddToManager() override;
    void RemoveFromManager() override;

    // Starts, resumes after a pause, or restarts.
    void Play();
    void Pause() { m_Channel.Pause(); }
    void Stop() { m_Channel.Stop(); }
    bool IsPlaying() const { return m_Channel.IsPlaying(); }
    void PlayOneShot(AudioClip* clip, float volumeScale);

    AudioClip* GetAudioClip() const { return m_AudioClip; }
    void SetAudioClip(AudioClip* clip);
    // The playback position in seconds. Setting it resumes a paused clip, and tells a stopped one where to
    // begin.
    float GetTime() const { return m_Channel.GetTime(); }
    void SetTime(float seconds) { m_Channel.SetTime(seconds); }
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);
    // The bounds of the volume after distance attenuation.
    float GetMinVolume() const { return m_MinVolume; }
    void SetMinVolume(float volume);
    float GetMaxVolume() const { return m_MaxVolume; }
    void SetMaxVolume(float volume);
    // The pitch is clamped to between 0.1 and 10.
    float GetPitch() const { return m_Pitch; }
    void SetPitch(float pitch);
    float GetRolloffFactor() const { return m_RolloffFactor; }
    void SetRolloffFactor(float factor);
    bool GetLoop() const { return m_Loop; }
    void SetLoop(bool loop);
    bool GetPlayOnAwake() const { return m_PlayOnAwake; }
    void SetPlayOnAwake(bool play);
    bool GetIgnoreListenerVolume() const { return m_IgnoreListenerVolume; }
    void SetIgnoreListenerVolume(bool ignore);
    AudioVelocityUpdateMode GetVelocityUpdateMode() const { return m_VelocityUpdateMode; }
    void SetVelocityUpdateMode(AudioVelocityUpdateMode mode) { m_VelocityUpdateMode = mode; }

    // The manager calls these when the master volume changes and when all sound is paused.
    void ApplyVolumes();
    void HoldChannels(IntrusiveList<AudioChannel>& heldChannels);
    // Returns the OpenAL sources of sounds that have ended to the pool.
    void ReleaseEndedChannels();

 private:
    struct OneShot {
        float volumeScale = 1;
        AudioChannel channel;
    };

    bool PrepareChannel(AudioChannel& channel, AudioClip* clip, float volumeScale, bool loop);
    void PlayChannel(AudioChannel& channel);
    void ApplySettings(AudioChannel& channel, float volumeScale);
    void ApplyVolume(AudioChannel& channel, float volumeScale) const;
    template <class Function>
    void ForEachChannel(Function function);
    void UpdateInMode(AudioVelocityUpdateMode mode);
    void UpdateChannels();
    bool HasChannels() const;

    PPtr<AudioClip> m_AudioClip;
    bool m_PlayOnAwake = true;
    float m_Volume = 1;
    float m_Pitch = 1;
    float m_MinVolume = 0;
    float m_MaxVolume = 1;
    float m_RolloffFactor = 0.1f;
    bool m_Loop = false;

    bool m_IgnoreListenerVolume = false;
    AudioVelocityUpdateMode m_VelocityUpdateMode = kVelocityAutomatic;
    SoundMotion m_Motion;
    bool m_IsSilent = true;
    AudioChannel m_Channel;
    std::vector<std::unique_ptr<OneShot>> m_OneShots;
    IntrusiveListNode<AudioSource> m_SoundingNode{this};
};
