#pragma once

#include <cstdint>
#include <vector>

#include "Platform/SoundFormat.h"

// What a clip sounds like. Everyone who plays it shares it, so that the clip may be unloaded meanwhile.
struct SoundData {
    // PCM, or an Ogg Vorbis stream.
    std::vector<uint8_t> samples;

    // Of a clip that only the phone's audio queue plays.
    Platform::SoundFormat compressedFormat;
    std::vector<uint8_t> magicCookie;
    std::vector<uint8_t> channelLayout;
    std::vector<Platform::SoundPacket> packets;
    uint32_t largestPacket = 0;  // bytes
    std::vector<uint8_t> compressed;
};
