#pragma once

#include <cstdint>
#include <cstring>

#include "Runtime/Math/Float4.h"
#include "Runtime/Math/Matrix4x4.h"

// An affine matrix, held in registers while it transforms vertices.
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
};
