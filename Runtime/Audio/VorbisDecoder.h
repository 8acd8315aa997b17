#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// The decoder of Ogg Vorbis that clips are played with. The engine itself brings none: such clips are silent,
// unless OpenAL plays them. A program that has a decoder defines functions of these names, which then take
// the place of the engine's.

struct VorbisDecoder {
    void* state = nullptr;
    // Of the samples: an OpenAL format, and how many a second.
    int32_t format = 0;
    int32_t frequency = 0;
};

// The data stays where it is until VorbisClear.
bool VorbisOpen(VorbisDecoder& decoder, const uint8_t* data, size_t byteSize);
// The number of bytes written; 0 at the end of the stream, less for an error.
int VorbisRead(VorbisDecoder& decoder, uint8_t* destination, int maximumBytes);
void VorbisRewind(VorbisDecoder& decoder);
double VorbisTell(VorbisDecoder& decoder);  // seconds
void VorbisSeek(VorbisDecoder& decoder, double seconds);
// Does no harm to a decoder that was never opened.
void VorbisClear(VorbisDecoder& decoder);

// A whole clip at once.
bool DecodeVorbisClip(const uint8_t* data, size_t byteSize, std::vector<uint8_t>& samples, int32_t& format,
                      int32_t& frequency);
