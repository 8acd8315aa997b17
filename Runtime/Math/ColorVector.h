#pragma once

#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector4.h"

// Shader properties store colours as vectors.
constexpr Vector4f ColorToVector(const ColorRGBAf& color) {
    return {color.r, color.g, color.b, color.a};
}
constexpr ColorRGBAf VectorToColor(const Vector4f& vector) {
    return {vector.x, vector.y, vector.z, vector.w};
}
