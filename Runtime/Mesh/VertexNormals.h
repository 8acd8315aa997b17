#pragma once

#include <cstddef>
#include <cstdint>

#include "Runtime/Mesh/Tangent.h"

// Fills out with the normals of vertices that share their triangles' facing, greater triangles counting for
// more. Tangents and handedness become 0, and so does the normal of a vertex without a triangle.
void CalculateNormals(const Vector3f* vertices, const uint32_t* triangles, size_t vertexCount,
                      size_t triangleCount, Tangent* out);
