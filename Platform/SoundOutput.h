#pragma once

#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

namespace Platform {

// A way to the loudspeaker for 16-bit samples, left and right in turns. It starts paused. Without a sound
// device, and with recorded input, which runs faster than anybody could listen, the samples pass in their
// time by the clock and nobody hears them.
class SoundOutput {
 public:
    explicit SoundOutput(int samplesPerSecond);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    void Queue(std::span<const int16_t> samples);
    // What is still to be heard.
    double QueuedSeconds();
    void SetPaused(bool paused);
    // 0 to 1, for all that is still to be heard.
    void SetVolume(float volume);

 private:
    static void FeedDevice(void* output, uint8_t* bytes, int byteCount);
    void LetTimePass();
    size_t CountWaiting() const { return m_Samples.size() - m_Next; }

    const int m_SamplesPerSecond;
    uint32_t m_Device = 0;

    std::mutex m_Lock;  // of all that follows: the device has a thread of its own
    std::vector<int16_t> m_Samples;
    size_t m_Next = 0;
    float m_Volume = 1;
    bool m_IsPaused = true;
    // In place of the device: until when samples have passed.
    double m_PassedUntil = 0;
};

}  // namespace Platform
