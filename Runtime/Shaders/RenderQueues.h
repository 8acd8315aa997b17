#pragma once

#include <cstdint>

// Lower queues are drawn first. Shaders and scripts may use any value, not only these.
inline constexpr int32_t kBackgroundQueue = 1000;
inline constexpr int32_t kGeometryQueue = 2000;
inline constexpr int32_t kTransparentQueue = 3000;
inline constexpr int32_t kOverlayQueue = 4000;

// Opaque objects are resolved by the depth buffer, so these queues are not sorted by distance.
inline constexpr int32_t kFirstOpaqueQueue = 1500;
inline constexpr int32_t kLastOpaqueQueue = 2500;
