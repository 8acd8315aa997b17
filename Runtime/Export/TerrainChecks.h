#pragma once

#include <cstdint>
#include <string>

#include "Runtime/Mono/ScriptException.h"

// Raises a script exception unless the rectangle lies inside the height, alpha or detail map.
template <class Map>
void CheckRectangle(const Map& map, int32_t x, int32_t y, int32_t width, int32_t height) {
    if (!map.IsInside(x, y, width, height))
        RaiseOrvelException("The rectangle of " + std::to_string(width) + " x " + std::to_string(height) +
                            " at (" + std::to_string(x) + ", " + std::to_string(y) +
                            ") does not lie within the terrain's map.");
}

// Raises a script exception for more splat or detail layers than a terrain may have: each takes up to 4 MB.
inline void CheckLayerCount(size_t count) {
    constexpr size_t kMaxLayerCount = 256;
    if (count > kMaxLayerCount)
        RaiseOrvelException("A terrain can have " + std::to_string(kMaxLayerCount) +
                            " layers of a kind, not " + std::to_string(count) + ".");
}
