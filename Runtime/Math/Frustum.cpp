#include "Runtime/Math/Frustum.h"

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Matrix4x4.h"

void ExtractProjectionPlanes(const Matrix4x4f& m, Plane planes[kPlaneFrustumNum]) {
    for (int i = 0; i < kPlaneFrustumNum; ++i) {
        // Each row of clip space bounds two planes: w + row >= 0 and w - row >= 0.
        const int row = i / 2;
        const float sign = i % 2 == 0 ? 1 : -1;
        planes[i] = {{m.Get(3, 0) + sign * m.Get(row, 0), m.Get(3, 1) + sign * m.Get(row, 1),
                      m.Get(3, 2) + sign * m.Get(row, 2)},
                     m.Get(3, 3) + sign * m.Get(row, 3)};
        planes[i].Normalize();
    }
}

bool IntersectAABBPlanes(const AABB& box, const Plane* planes, uint32_t planeMask, uint32_t& outMask) {
    outMask = 0;
    for (; planeMask != 0; planeMask >>= 1, ++planes) {
        if (!(planeMask & 1)) continue;
        const float reach = Dot(Abs(planes->normal), box.m_Extent);
        if (planes->GetDistanceToPoint(box.m_Center) + reach < 0) return false;
    }
    return true;
}
