#pragma once

#include <memory>

#include "Runtime/Audio/AudioClip.h"
#include "Runtime/Audio/AudioStream.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Utilities/IntrusiveList.h"

// One playing sound: an OpenAL source with a clip. However the clip has to be played, it looks the same from
// here.
class AudioChannel {
 public:
    AudioChannel() = default;
    ~AudioChannel() { Stop(); }

    // Takes a source and gets ready to play. False when there is nothing to play, or no source is left.
    bool Prepare(AudioClip* clip, bool loop);
    // Also after a pause. What plays already starts again.
    void Play();
    void Pause();
    // Gives the source back.
    void Stop();
    // Once a frame. True when the sound came to its end and its source was given back.
    bool Poll();

    // 0 without one.
    uint32_t GetSource() const { return m_Source; }
    bool IsPlaying() const;
    void SetLoop(bool loop);
    // For compressed music; the source has its own volume.
    void SetVolume(float volume);
    // Seconds since the clip's beginning.
    float GetTime() const;
    void SetTime(float seconds);

    // Pauses together with all other sound. What plays now joins the list of those that go on afterwards.
    void Hold(IntrusiveList<AudioChannel>& heldChannels);
    static void ResumeHeld(IntrusiveList<AudioChannel>& heldChannels);

 private:
    bool HasCompressedPlayer() const;
    void PlaySource();

    uint32_t m_Source = 0;
    PPtr<AudioClip> m_Clip;
    bool m_IsPlatformNative = false;
    bool m_Loop = false;
    bool m_HasStarted = false;
    float m_Volume = 1;
    // One of them, unless the clip is platform-native.
    std::shared_ptr<const SoundBuffer> m_Buffer;
    std::unique_ptr<AudioStream> m_Stream;
    IntrusiveListNode<AudioChannel> m_HeldNode{this};
};
