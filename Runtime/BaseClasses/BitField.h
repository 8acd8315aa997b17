#pragma once

#include <cstdint>

constexpr uint32_t kLayerCount = 32;

// A set of layers, one bit each.
struct BitField {
    uint32_t m_Bits = 0;

    bool Contains(uint32_t layer) const { return layer < kLayerCount && (m_Bits >> layer & 1); }
    friend bool operator==(const BitField&, const BitField&) = default;
};
