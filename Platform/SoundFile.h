#pragma once

#include <span>
#include <string>
#include <vector>

#include "Platform/SoundFormat.h"

namespace Platform {

// Interleaved 16-bit samples.
struct SampledSound {
    int samplesPerSecond = 0;
    int channels = 0;  // 1 or 2
    std::vector<int16_t> samples;
};

// Compressed packets, as SoundDecoder takes them.
struct PackedSound {
    SoundFormat format;
    std::vector<uint8_t> cookie;
    std::vector<SoundPacket> packets;
    std::vector<uint8_t> data;
};

// Parse a sound file for the data builder. On failure they return false and set the error.
bool ReadSampledSound(std::span<const uint8_t> file, SampledSound& sound, std::string& error);
bool ReadPackedSound(std::span<const uint8_t> file, PackedSound& sound, std::string& error);

}  // namespace Platform
