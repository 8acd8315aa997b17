#pragma once

#include <algorithm>
#include <limits>
#include <vector>

#include "Runtime/Math/Float4.h"
#include "Runtime/Math/Vector3.h"

// Vectors of which the foremost in a direction is quick to find: four are compared at once.
class VectorSet {
 public:
    struct Range {
        float least, most;
    };

    void Add(const Vector3f& v) {
        if (m_Count % 4 == 0) m_Fours.emplace_back();
        // The places that are left repeat the last vector.
        for (size_t i = m_Count % 4; i < 4; ++i) {
            m_Fours.back().x[i] = v.x;
            m_Fours.back().y[i] = v.y;
            m_Fours.back().z[i] = v.z;
        }
        ++m_Count;
    }
    size_t GetCount() const { return m_Count; }
    bool Contains(const Vector3f& v) const {
        return std::ranges::any_of(m_Fours, [&](const Four& four) {
            return IsAny((four.x == v.x) & (four.y == v.y) & (four.z == v.z));
        });
    }
    Vector3f operator[](size_t i) const {
        const Four& four = m_Fours[i / 4];
        return {four.x[i % 4], four.y[i % 4], four.z[i % 4]};
    }

    // The products of a direction with the vectors.
    Range GetRange(const Vector3f& direction) const {
        Float4 least = Float4{} + std::numeric_limits<float>::infinity(), most = -least;
        for (const Four& four : m_Fours) {
            const Float4 products = four.Dot(direction);
            least = products < least ? products : least;
            most = most < products ? products : most;
        }
        return {std::min(std::min(least[0], least[1]), std::min(least[2], least[3])),
                std::max(std::max(most[0], most[1]), std::max(most[2], most[3]))};
    }
    // The index of the first vector with the greatest product.
    size_t FindForemost(const Vector3f& direction) const {
        const float most = GetRange(direction).most;
        for (size_t i = 0; i < m_Fours.size(); ++i) {
            const Mask4 isForemost = m_Fours[i].Dot(direction) == most;
            if (IsAny(isForemost))
                return 4 * i + (isForemost[0] ? 0 : isForemost[1] ? 1 : isForemost[2] ? 2 : 3);
        }
        // The products are too large for a number.
        return 0;
    }

 private:
    // In each element, the coordinates of another vector.
    struct Four {
        Float4 Dot(const Vector3f& v) const { return x * v.x + y * v.y + z * v.z; }

        Float4 x, y, z;
    };

    std::vector<Four> m_Fours;
    size_t m_Count = 0;
};
