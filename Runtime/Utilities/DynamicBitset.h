#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// A growable set of bits in 32-bit words; bit 0 is the lowest bit of the first word. Bits at or above Count()
// in the last word are always 0. Callers keep their indices below Count(): nothing here checks them.
class DynamicBitset {
 public:
    struct Reference {
        DynamicBitset& bits;
        uint32_t index;
    };

    explicit DynamicBitset(uint32_t count = 0) { Resize(count, false); }
    // Takes the set's first bits, 32 at most, from `initialValue`.
    DynamicBitset(uint32_t count, uint32_t initialValue);

    uint32_t Count() const { return m_Count; }
    const std::vector<uint32_t>& Words() const { return m_Words; }

    bool Test(uint32_t index) const { return (m_Words[index / 32] >> (index % 32) & 1) != 0; }
    void Set(uint32_t index, bool value = true) {
        const uint32_t bit = uint32_t{1} << (index % 32);
        if (value) {
            m_Words[index / 32] |= bit;
        } else {
            m_Words[index / 32] &= ~bit;
        }
    }
    static void SetViaReference(Reference bit, bool value) { bit.bits.Set(bit.index, value); }

    // Keeps the bits below both counts; bits that are added take `value`.
    void Resize(uint32_t count, bool value);

 private:
    void ClearBitsAboveCount();

    std::vector<uint32_t> m_Words;
    uint32_t m_Count = 0;
};
