#include "Runtime/Dynamics/Kit/NearTriangles.h"

#include <algorithm>
#include <vector>

namespace PhysicsKit {

// How far a triangle may reach beyond the bounds of what meets it, as a multiple of their size.
constexpr float kLongestReach = 20;

namespace {

struct Cutter final : btTriangleCallback {
    void processTriangle(btVector3* triangle, int part, int index) override {
        std::vector<btVector3> polygon(triangle, triangle + 3);
        for (int axis = 0; axis < 3; ++axis) {
            for (const float side : {-1.0f, 1.0f}) CutOff(polygon, axis, side);
            if (polygon.empty()) return;
        }
        for (size_t i = 2; i < polygon.size(); ++i) {
            btVector3 piece[] = {polygon[0], polygon[i - 1], polygon[i]};
            callback->processTriangle(piece, part, index);
        }
    }

    // Removes what lies beyond one side of the bounds.
    void CutOff(std::vector<btVector3>& polygon, int axis, float side) const {
        const float limit = side > 0 ? max[axis] : -min[axis];
        const auto getExcess = [&](const btVector3& point) { return side * point[axis] - limit; };
        if (std::ranges::all_of(polygon, [&](const btVector3& point) { return getExcess(point) <= 0; }))
            return;
        std::vector<btVector3> rest;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const btVector3 &point = polygon[i], &next = polygon[(i + 1) % polygon.size()];
            const float excess = getExcess(point), nextExcess = getExcess(next);
            if (excess <= 0) rest.push_back(point);
            if ((excess > 0) != (nextExcess > 0))
                rest.push_back(point.lerp(next, excess / (excess - nextExcess)));
        }
        polygon = rest;
    }

    btTriangleCallback* callback;
    btVector3 min, max;
};

}  // namespace

void NearMeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& min,
                                        const btVector3& max) const {
    const btVector3 size = max - min, reach = btVector3(1, 1, 1) * (kLongestReach * size[size.maxAxis()]);
    const btVector3 &meshMin = getLocalAabbMin(), &meshMax = getLocalAabbMax();
    btVector3 meshSize = meshMax - meshMin;
    if (meshSize[meshSize.maxAxis()] <= reach.x()) {
        btBvhTriangleMeshShape::processAllTriangles(callback, min, max);
        return;
    }
    Cutter cutter;
    cutter.callback = callback;
    cutter.min = min - reach;
    cutter.max = max + reach;
    btBvhTriangleMeshShape::processAllTriangles(&cutter, min, max);
}

}  // namespace PhysicsKit
