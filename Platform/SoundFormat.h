#pragma once

#include <cstdint>

namespace Platform {

// How compressed sound is stored. What varies from packet to packet is 0 here and stands with the packet.
struct SoundFormat {
    double sampleRate = 0;  // per second
    uint32_t formatID = 0;  // four characters, the first one highest: MediaCodecs.cpp lists them
    uint32_t formatFlags = 0;
    uint32_t bytesPerPacket = 0;
    uint32_t framesPerPacket = 0;  // a frame is one sample of every channel
    uint32_t bytesPerFrame = 0;
    uint32_t channelsPerFrame = 0;
    uint32_t bitsPerChannel = 0;
    uint32_t reserved = 0;
};

struct SoundPacket {
    int64_t startOffset = 0;  // bytes
    uint32_t frames = 0;
    uint32_t byteSize = 0;
};

}  // namespace Platform
