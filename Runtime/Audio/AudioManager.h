#pragma once

#include <set>

#include "Runtime/Audio/AudioChannel.h"
#include "Runtime/Audio/AudioListener.h"
#include "Runtime/BaseClasses/GameManager.h"

class AudioSource;

// Holds the global audio settings and updates the sources and the active listener.
class AudioManager : public GlobalGameManager {
    ENGINE_CLASS(AudioManager, GlobalGameManager, 11)
    ENGINE_FIELDS

    explicit AudioManager(ObjectCreationMode mode);
    static void InitializeAudio();
    static void CleanupAudio();

    void OnDataReady(DataReadyMode mode) override;

    // Once per frame, and once per fixed step.
    void Update();
    void FixedUpdate();

    // The master volume, which scales every source that does not ignore it.
    float GetVolume() const { return m_MasterVolume; }
    void SetVolume(float volume);
    // Scripts pause all sound; the player suspends it while the game stands still. It goes on when both have
    // let go of it.
    void SetPause(bool pause);
    void SetSuspended(bool suspended);
    bool IsPaused() const { return m_IsPaused; }

    void AddSource(const AudioSource& source);
    void RemoveSource(const AudioSource& source);
    // A disabled source can play too, and is not updated; its ended sounds must be released all the same.
    void AddSoundingSource(IntrusiveListNode<AudioSource>& source) { m_SoundingSources.Append(source); }
    // The listener becomes the active one at once. It leaves by unlinking its node.
    void AddListener(IntrusiveListNode<AudioListener>& listener);

    // Chooses the fixed step if the game object or an ancestor has a rigid body, and the frame otherwise.
    static AudioVelocityUpdateMode GetVelocityUpdateMode(const GameObject& gameObject);

 private:
    AudioListener* GetActiveListener();
    void HoldOrResumeSound();

    float m_Volume = 1;
    float m_SpeedOfSound = 343.3f;
    float m_DopplerFactor = 0;

    float m_MasterVolume = 1;
    bool m_IsPaused = false;
    bool m_IsSuspended = false;
    // The enabled sources.
    std::set<PPtr<AudioSource>> m_Sources;
    IntrusiveList<AudioSource> m_SoundingSources;
    IntrusiveList<AudioListener> m_Listeners;
    IntrusiveList<AudioChannel> m_HeldChannels;
};

AudioManager& GetAudioManager();
