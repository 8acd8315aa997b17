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
