#pragma once

#include <cstdint>

#include "Runtime/GfxDevice/VertexChannelBindings.h"

// The vertices and indices of a mesh as they lie in memory: for each channel the address of its first element
// and the bytes from one element to the next, 0 when they lie back to back. Absent channels are null.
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

// Bytes of a vertex that holds the channels of the mask one after the other, and where a channel begins in
// it.
uint32_t GetInterleavedStride(uint32_t channelMask);
uint32_t GetInterleavedOffset(uint32_t channelMask, int32_t channel);

// The bytes of all vertices in their interleaved form.
uint32_t GetVertexStride(const VertexStreamDesc& stream);

// Copies the present channels into the destination, interleaved in channel order; gives the bytes of a
// vertex.
uint32_t BuildVertexStreamFormat(const VertexStreamDesc& stream, void* destination);
