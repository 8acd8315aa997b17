#include "Runtime/Audio/VorbisDecoder.h"

[[gnu::weak]] bool VorbisOpen(VorbisDecoder&, const uint8_t*, size_t) {
    return false;
}
[[gnu::weak]] int VorbisRead(VorbisDecoder&, uint8_t*, int) {
    return 0;
}
[[gnu::weak]] void VorbisRewind(VorbisDecoder&) {}
[[gnu::weak]] double VorbisTell(VorbisDecoder&) {
    return 0;
}
[[gnu::weak]] void VorbisSeek(VorbisDecoder&, double) {}
[[gnu::weak]] void VorbisClear(VorbisDecoder&) {}
[[gnu::weak]] bool DecodeVorbisClip(const uint8_t*, size_t, std::vector<uint8_t>&, int32_t&, int32_t&) {
    return false;
}
