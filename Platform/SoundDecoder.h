#pragma once

#include <memory>
#include <span>
#include <vector>

#include "Platform/SoundFormat.h"

namespace Platform {

inline constexpr int kDecodedSoundRate = 44100;

// Decodes packets of compressed audio.
class SoundDecoder {
 public:
    // Returns null for an unknown or invalid format. The cookie is the codec's setup data, if it needs any.
    static std::unique_ptr<SoundDecoder> Open(const SoundFormat& format, std::span<const uint8_t> cookie);
    ~SoundDecoder();

    // Appends interleaved stereo samples at kDecodedSoundRate. The packet's offset is relative to the data,
    // which is that of the whole sound. A packet that is corrupt or outside the data is skipped.
    void Decode(std::span<const uint8_t> data, const SoundPacket& packet, std::vector<int16_t>& samples);

 private:
    struct Codec;
    explicit SoundDecoder(std::unique_ptr<Codec> codec);

    std::unique_ptr<Codec> m_Codec;
};

}  // namespace Platform
