#pragma once

#include <cstdint>
#include <cstring>

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Float4.h"
#include "Runtime/Math/Matrix4x4.h"

// An affine matrix, held in registers while it transforms vertices or another matrix.
struct AffineColumns {
    Float4 x, y, z, translation;

    explicit AffineColumns(const Matrix4x4f& m)
        : x(LoadFloat4(m.m_Data)),
          y(LoadFloat4(m.m_Data + 4)),
          z(LoadFloat4(m.m_Data + 8)),
          translation(LoadFloat4(m.m_Data + 12)) {}

    void Scale(float s) {
        x *= s;
        y *= s;
        z *= s;
        translation *= s;
    }
    void AddScaled(const AffineColumns& other, float s) {
        x += other.x * s;
        y += other.y * s;
        z += other.z * s;
        translation += other.translation * s;
    }

    // Both read three floats.
    Float4 MultiplyVector(const uint8_t* source) const {
        float v[3];
        for (int i = 0; i < 3; ++i) std::memcpy(&v[i], source + 4 * i, 4);
        return x * v[0] + y * v[1] + z * v[2];
    }
    Float4 MultiplyPoint(const uint8_t* source) const { return MultiplyVector(source) + translation; }

    // The axis-aligned box around the transformed box.
    MinMaxAABB MultiplyBox(const MinMaxAABB& box) const {
        Float4 min = translation, max = translation;
        const auto add = [&](Float4 axis, float low, float high) {
            const Float4 a = axis * low, b = axis * high;
            min += a < b ? a : b;
            max += a < b ? b : a;
        };
        add(x, box.min.x, box.max.x);
        add(y, box.min.y, box.max.y);
        add(z, box.min.z, box.max.z);
        return {{min[0], min[1], min[2]}, {max[0], max[1], max[2]}};
    }

    // out = this * the affine matrix that has these columns.
    void MultiplyAffine(const Vector3f& axisX, const Vector3f& axisY, const Vector3f& axisZ,
                        const Vector3f& position, Matrix4x4f& out) const {
        const auto blend = [&](const Vector3f& v) { return x * v.x + y * v.y + z * v.z; };
        // Each column is stored whole: a separate store of the last row would stall the next load of the
        // column.
        const auto store = [&](int column, Float4 product, float last) {
            product[3] = last;
            StoreFloat4(out.m_Data + 4 * column, product);
        };
        store(0, blend(axisX), 0);
        store(1, blend(axisY), 0);
        store(2, blend(axisZ), 0);
        store(3, blend(position) + translation, 1);
    }
};
