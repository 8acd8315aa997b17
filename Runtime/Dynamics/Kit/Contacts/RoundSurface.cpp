#include "Runtime/Dynamics/Kit/Contacts/RoundSurface.h"

#include <algorithm>

namespace PhysicsKit {

namespace {

// Where a ball is nearest to the triangles.
struct Foot {
    // Whether a point of a triangle belongs to the same round surface.
    bool IsContinuedBy(const Face& triangle, const btVector3& point) const;
    // That of the surface beside the foot, in metres above the foot's plane.
    btScalar GetHeight(const std::vector<Face>& triangles, const btVector3& offset) const;

    btVector3 place, up;
};

}  // namespace

bool Foot::IsContinuedBy(const Face& triangle, const btVector3& point) const {
    // Sharper edges stay edges.
    constexpr float kRoundCosine = 0.7f;
    const btScalar cosine = triangle.normal.dot(up);
    if (cosine < kRoundCosine) return false;
    // What is higher or lower than the triangle's slope leads is beyond a step.
    constexpr float kTolerance = 0.001f;  // in metres
    const btScalar height = up.dot(point - place), distance = up.cross(point - place).length();
    return btFabs(height) * cosine < distance * up.cross(triangle.normal).length() + kTolerance;
}

btScalar Foot::GetHeight(const std::vector<Face>& triangles, const btVector3& offset) const {
    for (const Face& triangle : triangles) {
        const btScalar height =
            triangle.normal.dot(triangle.outline[0] - place - offset) / triangle.normal.dot(up);
        const btVector3 point = place + offset + up * height;
        if (IsContinuedBy(triangle, point) && triangle.GetNearestPoint(point).distance(point) < kSamePlace)
            return height;
    }
    return 0;
}

void RoundTriangles(std::vector<Face>& triangles, const btVector3& center, btScalar radius) {
    if (triangles.empty()) return;
    const Face& nearest = *std::ranges::min_element(triangles, {}, [&](const Face& triangle) {
        return triangle.GetNearestPoint(center).distance2(center);
    });
    const Foot foot{nearest.GetNearestPoint(center), nearest.normal};

    // The means along two lines.
    btVector3 lines[2], normal = foot.up;
    btPlaneSpace1(foot.up, lines[0], lines[1]);
    btScalar height = 0;
    for (const btVector3& line : lines) {
        const auto getHeight = [&](btScalar at) { return foot.GetHeight(triangles, line * (at * radius)); };
        const btScalar start = getHeight(-1), end = getHeight(1);
        normal -= line * ((end - start) / (2 * radius));
        // By Simpson's rule; at the foot it is 0.
        height += (start + end) / 6;
    }
    normal.normalize();
    const btVector3 place = foot.place + foot.up * height;
    for (Face& triangle : triangles) {
        if (!foot.IsContinuedBy(triangle, triangle.GetNearestPoint(center))) continue;
        triangle.normal = normal;
        for (btVector3& corner : triangle.outline) corner += normal * normal.dot(place - corner);
    }
}

}  // namespace PhysicsKit
