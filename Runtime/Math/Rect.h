#pragma once

#include <cstdint>

struct Rectf {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr bool operator==(const Rectf&) const = default;
};

// In pixels.
struct RectInt {
    int32_t x = 0, y = 0, width = 0, height = 0;

    constexpr bool operator==(const RectInt&) const = default;
};
