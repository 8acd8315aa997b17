#pragma once

#include <cstdint>

#include "Runtime/Math/Rect.h"

// The widths of a rectangle's edges, with the origin at the top left.
struct RectOffset {
    int32_t left = 0, right = 0, top = 0, bottom = 0;

    constexpr float GetHorizontal() const { return static_cast<float>(int64_t{left} + right); }
    constexpr float GetVertical() const { return static_cast<float>(int64_t{top} + bottom); }
    // Grow and shrink a rectangle by the edges.
    constexpr Rectf Add(const Rectf& rect) const {
        return {rect.x - static_cast<float>(left), rect.y - static_cast<float>(top),
                rect.width + GetHorizontal(), rect.height + GetVertical()};
    }
    constexpr Rectf Remove(const Rectf& rect) const {
        return {rect.x + static_cast<float>(left), rect.y + static_cast<float>(top),
                rect.width - GetHorizontal(), rect.height - GetVertical()};
    }
};
