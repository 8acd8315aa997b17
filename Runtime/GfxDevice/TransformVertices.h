#pragma once

#include <cstdint>

struct Matrix4x4f;

// How a channel of the source vertices is treated.
enum VertexChannelMode {
    kChannelAbsent = 0,   // not in the source
    kChannelSkipped = 1,  // in the source, but not copied
    kChannelCopied = 2,
};

// Transforms the positions and normals of the vertices in [in, inEnd) and writes the vertices to `out`.
// Vertices are packed in the order position, normal, colour, uv, uv1. Normals are not renormalised.
void TransformVertsWithChannelMask(const Matrix4x4f& matrix, const uint8_t* in, const uint8_t* inEnd,
                                   uint8_t* out, VertexChannelMode normal, VertexChannelMode color,
                                   VertexChannelMode uv, VertexChannelMode uv1);
