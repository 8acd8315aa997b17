#include "Runtime/Terrain/DirtyRegion.h"

#include <algorithm>

static constexpr int32_t kCellSize = 32;  // texels

static RectInt Unite(const RectInt& a, const RectInt& b) {
    const int32_t x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

void DirtyRegion::Add(const RectInt& rect) {
    if (rect.width <= 0 || rect.height <= 0) return;
    RectInt& merged = m_Rects.try_emplace({rect.x / kCellSize, rect.y / kCellSize}, rect).first->second;
    merged = Unite(merged, rect);
}

std::vector<RectInt> DirtyRegion::Take(int32_t mapSize) {
    std::vector<RectInt> rects;
    int64_t area = 0;
    for (const auto& [cell, rect] : std::exchange(m_Rects, {})) {
        rects.push_back(rect);
        area += int64_t{rect.width} * rect.height;
    }
    if (std::exchange(m_IsAllDirty, false) || area >= int64_t{mapSize} * mapSize)
        return {{0, 0, mapSize, mapSize}};
    return rects;
}
