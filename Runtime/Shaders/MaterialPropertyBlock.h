#pragma once

#include <array>
#include <cstdint>

#include "Runtime/Shaders/FastPropertyName.h"

struct Matrix4x4f;
struct Vector4f;

namespace Orvel {
class Material;
}

// A handful of property values that one draw puts over those of its material.
class MaterialPropertyBlock {
 public:
    // False, with nothing added, when the block is full: it has room for 12 floats, 6 vectors or 2 matrices.
    bool AddFloat(FastPropertyName name, float value);
    bool AddVector(FastPropertyName name, const Vector4f& value);
    bool AddMatrix(FastPropertyName name, const Matrix4x4f& value);
    void Clear() { m_WordCount = 0; }

    // The values stay in the material's runtime properties.
    void ApplyTo(Orvel::Material& material) const;

 private:
    bool AppendRecord(FastPropertyName name, const float* values, uint32_t valueCount);

    // One record after the other: the name, the number of values, the values.
    std::array<uint32_t, 36> m_Words;
    uint32_t m_WordCount = 0;
};
