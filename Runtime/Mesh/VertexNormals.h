#pragma once

#include <cstddef>
#include <cstdint>

#include "Runtime/Mesh/Tangent.h"

// Computes area-weighted vertex normals. Tangents and handedness become 0, as does the normal of a vertex
// that no triangle uses.
void CalculateNormals(const Vector3f* vertices, const uint32_t* triangles, size_t vertexCount,
                      size_t triangleCount, Tangent* out);
