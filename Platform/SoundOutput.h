#pragma once

#include <cstdint>
#include <span>

namespace Platform {

// A way to the loudspeaker for 16-bit samples, left and right in turns. Without a sound device it swallows
// them.
class SoundOutput {
 public:
    explicit SoundOutput(int samplesPerSecond);
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    void Queue(std::span<const int16_t> samples);
    // What is still to be heard.
    double QueuedSeconds() const;
    void SetPaused(bool paused);

 private:
    uint32_t m_Device = 0;
    int m_SamplesPerSecond;
};

}  // namespace Platform
