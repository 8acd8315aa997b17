#pragma once

struct Rectf {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr bool operator==(const Rectf&) const = default;
};
