#include "Runtime/GfxDevice/VertexStream.h"

#include <cstring>

uint32_t GetVertexChannelSize(int32_t channel) {
    static constexpr uint32_t kSizes[kVertexChannelCount] = {12, 12, 4, 8, 8, 16};
    return kSizes[channel];
}

uint32_t GetVertexChannelMask(const VertexStreamDesc& stream) {
    uint32_t mask = 0;
    for (int32_t channel = 0; channel < kVertexChannelCount; ++channel)
        if (stream.channels[channel]) mask |= 1u << channel;
    return mask;
}

uint32_t GetInterleavedOffset(uint32_t channelMask, int32_t channel) {
    uint32_t offset = 0;
    for (int32_t i = 0; i < channel; ++i)
        if (channelMask >> i & 1) offset += GetVertexChannelSize(i);
    return offset;
}

uint32_t GetInterleavedStride(uint32_t channelMask) {
    return GetInterleavedOffset(channelMask, kVertexChannelCount);
}

uint32_t GetVertexStride(const VertexStreamDesc& stream) {
    return GetInterleavedStride(GetVertexChannelMask(stream)) * stream.vertexCount;
}

// A compile-time size lets the compiler replace memcpy with a few moves.
template <uint32_t kSize>
static void CopyChannel(const uint8_t* source, uint32_t sourceStride, uint8_t* target, uint32_t targetStride,
                        uint32_t count) {
    for (; count > 0; --count, source += sourceStride, target += targetStride)
        std::memcpy(target, source, kSize);
}

uint32_t BuildVertexStreamFormat(const VertexStreamDesc& stream, void* destination) {
    const uint32_t mask = GetVertexChannelMask(stream);
    const uint32_t stride = GetInterleavedStride(mask);
    uint8_t* target = static_cast<uint8_t*>(destination);
    for (int32_t channel = 0; channel < kVertexChannelCount; ++channel) {
        if (!stream.channels[channel]) continue;
        const uint8_t* source = static_cast<const uint8_t*>(stream.channels[channel]);
        const uint32_t size = GetVertexChannelSize(channel);
        const uint32_t sourceStride = stream.strides[channel] ? stream.strides[channel] : size;
        const auto copy = size == 4    ? CopyChannel<4>
                          : size == 8  ? CopyChannel<8>
                          : size == 12 ? CopyChannel<12>
                                       : CopyChannel<16>;
        copy(source, sourceStride, target, stride, stream.vertexCount);
        target += size;
    }
    return stride;
}
