#pragma once

#include <cstdint>
#include <vector>

#include "Platform/SoundFormat.h"

// A clip's sound data. Its players share it, so the clip may be unloaded while it plays.
struct SoundData {
    // PCM, or an Ogg Vorbis stream.
    std::vector<uint8_t> samples;

    // The rest is for platform-native clips.
    Platform::SoundFormat compressedFormat;
    std::vector<uint8_t> magicCookie;
    std::vector<uint8_t> channelLayout;
    std::vector<Platform::SoundPacket> packets;
    uint32_t largestPacket = 0;  // bytes
    std::vector<uint8_t> compressed;
};
