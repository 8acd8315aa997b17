#pragma once

#include <map>
#include <utility>
#include <vector>

#include "Runtime/Math/Rect.h"

// The parts of a square map that changed since a texture was last made from it. At first that is all of it.
class DirtyRegion {
 public:
    void Add(const RectInt& rect);
    void AddAll() { m_IsAllDirty = true; }
    bool IsEmpty() const { return !m_IsAllDirty && m_Rects.empty(); }

    // Returns rectangles that cover all changes, and empties the region. They may overlap.
    std::vector<RectInt> Take(int32_t mapSize);

 private:
    bool m_IsAllDirty = true;
    // Rectangles that start in the same cell of a coarse grid are merged; distant ones stay separate.
    std::map<std::pair<int32_t, int32_t>, RectInt> m_Rects;
};
