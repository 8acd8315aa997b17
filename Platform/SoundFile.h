#pragma once

#include <span>
#include <string>
#include <vector>

#include "Platform/SoundFormat.h"

namespace Platform {

// Sound as samples of 16 bits, the channels in turns.
struct SampledSound {
    int samplesPerSecond = 0;
    int channels = 0;  // 1 or 2
    std::vector<int16_t> samples;
};

// Sound as the packets that SoundDecoder takes.
struct PackedSound {
    SoundFormat format;
    std::vector<uint8_t> cookie;
    std::vector<SoundPacket> packets;
    std::vector<uint8_t> data;
};

// Take a sound file apart that the game's data is made from. False when it cannot be read; then the error
// says why.
bool ReadSampledSound(std::span<const uint8_t> file, SampledSound& sound, std::string& error);
bool ReadPackedSound(std::span<const uint8_t> file, PackedSound& sound, std::string& error);

}  // namespace Platform
