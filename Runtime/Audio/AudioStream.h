#pragma once

#include <array>
#include <atomic>
#include <memory>

#include "Runtime/Audio/SoundData.h"
#include "Runtime/Audio/VorbisDecoder.h"

// An Ogg Vorbis clip that is decoded while it plays: a thread keeps three buffers of its OpenAL source
// filled.
class AudioStream {
 public:
    // Returns null if the clip cannot be decoded. Times are in seconds.
    static std::unique_ptr<AudioStream> Open(uint32_t source, std::shared_ptr<const SoundData> data,
                                             bool loop, float startTime);
    // Stops the source and detaches its buffers.
    ~AudioStream();

    void SetLoop(bool loop) { m_Loop = loop; }
    // Whether the last data has been queued.
    bool HasEnded() const { return m_HasEnded; }
    // Resumes after the source ran out of buffers because the thread was late.
    void Relaunch();
    void Seek(float seconds);
    float Tell();

 private:
    friend void* StreamedAudioThreadMain(void*);

    AudioStream(uint32_t source, std::shared_ptr<const SoundData> data, bool loop);
    bool Start(float startTime);
    bool FillBuffer(uint32_t buffer);
    void Refill();

    const uint32_t m_Source;
    const std::shared_ptr<const SoundData> m_Data;
    VorbisDecoder m_Decoder;
    std::array<uint32_t, 3> m_Buffers{};
    std::atomic<bool> m_Loop;
    std::atomic<bool> m_HasEnded = false;
};

// Stops or restarts the streaming thread, which is first started by the first stream.
void SetStreamedAudioStopped(bool stop);
