#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Sorts keys in linear time. Equal keys keep the order of the previous call, so to sort by several keys, sort
// by the least significant first.
class RadixSorter {
 public:
    // Returns the keys' indices in ascending order of key, valid until the next call. That call starts from
    // this order if it has as many keys.
    const std::vector<uint32_t>& Sort(std::span<const uint32_t> keys, bool isSigned);

 private:
    std::vector<uint32_t> m_Ranks;
    std::vector<uint32_t> m_NextRanks;
};
