#include "Runtime/Mesh/VertexNormals.h"

#include <algorithm>

void CalculateNormals(const Vector3f* vertices, const uint32_t* triangles, size_t vertexCount,
                      size_t triangleCount, Tangent* out) {
    std::fill_n(out, vertexCount, Tangent{Vector3f::zero, Vector3f::zero, 0});
    for (const uint32_t* corner = triangles; corner != triangles + 3 * triangleCount; corner += 3) {
        const Vector3f& origin = vertices[corner[0]];
        // Its length is twice the triangle's area.
        const Vector3f faceNormal =
            Vector3f::Cross(vertices[corner[1]] - origin, vertices[corner[2]] - origin);
        for (int i = 0; i < 3; ++i) out[corner[i]].normal += faceNormal;
    }
    for (size_t i = 0; i < vertexCount; ++i) {
        const float sqrLength = SqrMagnitude(out[i].normal);
        out[i].normal = sqrLength > 0 ? out[i].normal * (1 / std::sqrt(sqrLength)) : Vector3f::zero;
    }
}
