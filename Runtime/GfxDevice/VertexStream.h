#pragma once

#include <cstdint>

#include "Runtime/GfxDevice/VertexChannelBindings.h"

// The memory layout of a mesh's vertices and indices. Each channel has the address of its first element (null
// if absent) and a stride in bytes (0 if tightly packed).
struct VertexStreamDesc {
    const void* channels[kVertexChannelCount] = {};
    uint16_t strides[kVertexChannelCount] = {};
    const void* indices = nullptr;
    uint32_t indexSize = 2;  // in bytes: 2 or 4
    uint32_t vertexCount = 0;
    uint32_t indexCount = 0;
};

// Bytes of one element: positions and normals are 3 floats, colours 4 bytes, texture coordinates 2 floats,
// tangents 4 floats.
uint32_t GetVertexChannelSize(int32_t channel);

// The present channels as a mask.
uint32_t GetVertexChannelMask(const VertexStreamDesc& stream);

// The size of an interleaved vertex with these channels, and a channel's offset in it, in bytes.
uint32_t GetInterleavedStride(uint32_t channelMask);
uint32_t GetInterleavedOffset(uint32_t channelMask, int32_t channel);

// The total size of the interleaved vertex data, in bytes.
uint32_t GetVertexStride(const VertexStreamDesc& stream);

// Interleaves the present channels into the destination. Returns the size of one vertex in bytes.
uint32_t BuildVertexStreamFormat(const VertexStreamDesc& stream, void* destination);
