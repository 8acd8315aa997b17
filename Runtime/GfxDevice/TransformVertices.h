#pragma once

#include <cstdint>

struct Matrix4x4f;

// What becomes of a channel of the source vertices. All but position and normal are copied as they are.
enum VertexChannelMode {
    kChannelAbsent = 0,   // the source has none
    kChannelSkipped = 1,  // only the source has it
    kChannelCopied = 2,
};

// Moves the vertices from `in` up to `inEnd` by the matrix into a buffer of many meshes. Vertices are packed,
// in the order position, normal, colour, uv, uv1. Normals don't keep their unit length where the matrix
// scales.
void TransformVertsWithChannelMask(const Matrix4x4f& matrix, const uint8_t* in, const uint8_t* inEnd,
                                   uint8_t* out, VertexChannelMode normal, VertexChannelMode color,
                                   VertexChannelMode uv, VertexChannelMode uv1);
