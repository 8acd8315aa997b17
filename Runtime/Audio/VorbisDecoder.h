#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// The interface to an Ogg Vorbis decoder. The engine has none, so such clips are silent unless OpenAL decodes
// them. A program can supply one by defining these functions, which override the engine's weak ones.

struct VorbisDecoder {
    void* state = nullptr;
    // The OpenAL format and the sample rate of the decoded data.
    int32_t format = 0;
    int32_t frequency = 0;
};

// The data must stay valid until VorbisClear.
bool VorbisOpen(VorbisDecoder& decoder, const uint8_t* data, size_t byteSize);
// Returns the number of bytes written, 0 at the end of the stream, or a negative value on error.
int VorbisRead(VorbisDecoder& decoder, uint8_t* destination, int maximumBytes);
void VorbisRewind(VorbisDecoder& decoder);
double VorbisTell(VorbisDecoder& decoder);  // seconds
void VorbisSeek(VorbisDecoder& decoder, double seconds);
// Safe to call for a decoder that was never opened.
void VorbisClear(VorbisDecoder& decoder);

// Decodes a whole clip at once.
bool DecodeVorbisClip(const uint8_t* data, size_t byteSize, std::vector<uint8_t>& samples, int32_t& format,
                      int32_t& frequency);
