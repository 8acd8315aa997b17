#pragma once

#include <cstdint>

#include "Runtime/Math/Plane.h"

struct AABB;
struct Matrix4x4f;

// The order in which a frustum's planes are stored.
enum FrustumPlane {
    kPlaneFrustumLeft,
    kPlaneFrustumRight,
    kPlaneFrustumBottom,
    kPlaneFrustumTop,
    kPlaneFrustumNear,
    kPlaneFrustumFar,
    kPlaneFrustumNum
};

// Extracts the frustum's planes, with their normals pointing inwards. For a view-projection matrix they are
// in world space.
void ExtractProjectionPlanes(const Matrix4x4f& m, Plane planes[kPlaneFrustumNum]);

// False when the box lies wholly outside one of the planes whose bits are set in planeMask. outMask, the
// planes that a part of the box need not be tested against again, is always 0.
bool IntersectAABBPlanes(const AABB& box, const Plane* planes, uint32_t planeMask, uint32_t& outMask);
