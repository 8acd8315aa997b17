#pragma once

#include <array>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Scene.h"
#include "Runtime/Math/Float4.h"

// Tests many boxes against the planes of one query, four planes at a time.
class FrustumTest {
 public:
    explicit FrustumTest(const SceneQuery& query) : m_CullingMask(query.cullingMask) {
        const Plane* planes = query.planes;
        m_Sides = PlaneGroup(planes[0], planes[1], planes[2], planes[3]);
        const Plane& near = planes[kPlaneFrustumNear];
        const Plane& far = planes[kPlaneFrustumFar];
        m_Depth = PlaneGroup(near, far, near, far);
        for (size_t layer = 0; layer < kLayerCount; ++layer) {
            const float farDistance = query.layerFarDistances[layer];
            m_LayerDistances[layer] = Float4{near.distance, farDistance, near.distance, farDistance};
        }
    }

    // Whether the box intersects the frustum, using the layer's far plane.
    bool IsVisible(const AABB& box, uint32_t layer) const {
        return layer < kLayerCount && (m_CullingMask >> layer & 1) && m_Sides.Meets(box, m_Sides.distance) &&
               m_Depth.Meets(box, m_LayerDistances[layer]);
    }
    bool IsVisible(const AABB& box) const {
        return m_Sides.Meets(box, m_Sides.distance) && m_Depth.Meets(box, m_Depth.distance);
    }

 private:
    struct PlaneGroup {
        PlaneGroup() = default;
        PlaneGroup(const Plane& a, const Plane& b, const Plane& c, const Plane& d)
            : x{a.normal.x, b.normal.x, c.normal.x, d.normal.x},
              y{a.normal.y, b.normal.y, c.normal.y, d.normal.y},
              z{a.normal.z, b.normal.z, c.normal.z, d.normal.z},
              distance{a.distance, b.distance, c.distance, d.distance} {}

        bool Meets(const AABB& box, Float4 distances) const {
            const Float4 reach = Abs(x) * box.m_Extent.x + Abs(y) * box.m_Extent.y + Abs(z) * box.m_Extent.z;
            const Float4 nearest =
                x * box.m_Center.x + y * box.m_Center.y + z * box.m_Center.z + distances + reach;
            const auto isOutside = nearest < 0;
            return !(isOutside[0] | isOutside[1] | isOutside[2] | isOutside[3]);
        }
        static Float4 Abs(Float4 v) { return v < 0 ? -v : v; }

        Float4 x{}, y{}, z{}, distance{};
    };

    PlaneGroup m_Sides;
    PlaneGroup m_Depth;  // near, far, near, far
    std::array<Float4, kLayerCount> m_LayerDistances;
    uint32_t m_CullingMask;
};
