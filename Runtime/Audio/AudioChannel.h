#pragma once

#include <memory>

#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioStream.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Utilities/IntrusiveList.h"

// One playing sound: an OpenAL source with a clip. It hides whether the clip is buffered, streamed or played
// by the phone's audio queue.
class AudioChannel {
 public:
    AudioChannel() = default;
    ~AudioChannel() { Stop(); }

    // Acquires an OpenAL source. Returns false if the clip cannot be played or no source is left.
    bool Prepare(AudioClip* clip, bool loop);
    // Starts, resumes after a pause, or restarts.
    void Play();
    void Pause();
    // Returns the OpenAL source to the pool.
    void Stop();
    // Stops a sound that has reached its end, and returns whether it did.
    bool Poll();

    // 0 while the channel has no source.
    uint32_t GetSource() const { return m_Source; }
    bool IsPlaying() const;
    void SetLoop(bool loop);
    // Applies to compressed music only; the OpenAL source has its own gain.
    void SetVolume(float volume);
    // The playback position in seconds. Set while the channel has no source, it is where the next sound
    // begins.
    float GetTime() const;
    void SetTime(float seconds);

    // For the global pause: a playing channel pauses and joins the list of those to resume.
    void Hold(IntrusiveList<AudioChannel>& heldChannels);
    static void ResumeHeld(IntrusiveList<AudioChannel>& heldChannels);

 private:
    bool HasCompressedPlayer() const;
    bool IsSongStopped() const;
    static void LeaveCompressedPlayer();
    void PlaySource();

    uint32_t m_Source = 0;
    PPtr<AudioClip> m_Clip;
    bool m_IsPlatformNative = false;
    bool m_Loop = false;
    bool m_HasStarted = false;
    float m_Volume = 1;
    float m_StartTime = 0;
    // A playing channel has one of the two, unless the clip is platform-native.
    std::shared_ptr<const SoundBuffer> m_Buffer;
    std::unique_ptr<AudioStream> m_Stream;
    IntrusiveListNode<AudioChannel> m_HeldNode{this};
    // Linked while the channel plays a platform-native clip.
    IntrusiveListNode<AudioChannel> m_MusicNode{this};
};
