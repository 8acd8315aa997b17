#pragma once

#include <array>
#include <cstdint>

#include "Runtime/Shaders/FastPropertyName.h"

class PropertySheet;
struct Matrix4x4f;
struct Vector4f;

// A few property values that take precedence over those of the material for one draw.
class MaterialPropertyBlock {
 public:
    // These return false if the block is full: it has room for 12 floats, 6 vectors or 2 matrices.
    bool AddFloat(FastPropertyName name, float value);
    bool AddVector(FastPropertyName name, const Vector4f& value);
    bool AddMatrix(FastPropertyName name, const Matrix4x4f& value);
    void Clear() { m_WordCount = 0; }

    void ApplyTo(PropertySheet& sheet) const;

 private:
    bool AppendRecord(FastPropertyName name, const float* values, uint32_t valueCount);

    // Consecutive records, each of a name, a value count and the values.
    std::array<uint32_t, 36> m_Words;
    uint32_t m_WordCount = 0;
};
