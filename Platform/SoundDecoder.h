#pragma once

#include <memory>
#include <span>
#include <vector>

#include "Platform/SoundFormat.h"

namespace Platform {

inline constexpr int kDecodedSoundRate = 44100;

// Turns packets of compressed sound into samples.
class SoundDecoder {
 public:
    // Null when the format is unknown or makes no sense. The cookie is what the format's decoder must know
    // before the first packet; many need none.
    static std::unique_ptr<SoundDecoder> Open(const SoundFormat& format, std::span<const uint8_t> cookie);
    ~SoundDecoder();

    // Appends what the packet holds, left and right in turns, kDecodedSoundRate of each a second. A damaged
    // packet is skipped.
    void Decode(std::span<const uint8_t> packet, std::vector<int16_t>& samples);

 private:
    struct Codec;
    explicit SoundDecoder(std::unique_ptr<Codec> codec);

    std::unique_ptr<Codec> m_Codec;
};

}  // namespace Platform
