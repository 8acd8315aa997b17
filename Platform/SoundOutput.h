#pragma once

#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

#include "Platform/SoundFormat.h"

namespace Platform {

// Plays interleaved 16-bit stereo samples. It starts paused. Without a sound device, or with recorded input,
// the samples are consumed silently at the pace of the clock.
class SoundOutput {
 public:
    explicit SoundOutput(int samplesPerSecond);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    void Queue(std::span<const int16_t> samples);
    // The duration of the samples that have not played yet.
    double QueuedSeconds();
    void SetPaused(bool paused);
    // 0 to 1. Also affects samples that are already queued.
    void SetVolume(float volume);

 private:
    static void FeedDevice(void* output, uint8_t* bytes, int byteCount);
    void LetTimePass();
    size_t CountWaiting() const { return m_Samples.size() - m_Next; }

    const int m_SamplesPerSecond;
    uint32_t m_Device = 0;

    std::mutex m_Lock;  // guards the members below against the device's thread
    std::vector<int16_t> m_Samples;
    size_t m_Next = 0;
    float m_Volume = 1;
    bool m_IsPaused = true;
    // Without a device: the clock time up to which samples have been consumed.
    double m_PassedUntil = 0;
};

}  // namespace Platform
