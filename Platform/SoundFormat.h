#pragma once

#include <cstdint>

namespace Platform {

inline constexpr int kStereoChannels = 2;

// Describes compressed audio. A field that varies between packets is 0 here; see SoundPacket.
struct SoundFormat {
    double sampleRate = 0;  // Hz
    uint32_t formatID = 0;  // big-endian four-character code; see MediaCodecs.cpp
    uint32_t formatFlags = 0;
    uint32_t bytesPerPacket = 0;
    uint32_t framesPerPacket = 0;  // a frame is one sample of every channel
    uint32_t bytesPerFrame = 0;
    uint32_t channelsPerFrame = 0;
    uint32_t bitsPerChannel = 0;
    uint32_t reserved = 0;
};

// Encoders add silence at both ends of a sound. Where packets vary in length, `frames` leaves it out: the
// last packet has it at its end, any other at its beginning.
struct SoundPacket {
    int64_t startOffset = 0;  // bytes
    uint32_t frames = 0;
    uint32_t byteSize = 0;
};

}  // namespace Platform
