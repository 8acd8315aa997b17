#pragma once

#include <cstdint>

// A set of layers, one bit each.
struct BitField {
    uint32_t m_Bits = 0;

    bool Contains(uint32_t layer) const { return layer < 32 && (m_Bits >> layer & 1); }
    friend bool operator==(const BitField&, const BitField&) = default;
};
