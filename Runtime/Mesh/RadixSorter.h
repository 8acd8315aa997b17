#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Ranks keys in linear time. Equal keys stay in the order in which the previous call left them: to sort by
// several keys, sort by the least important first.
class RadixSorter {
 public:
    // The indices of the keys in ascending order. They live until the next call, which starts from their
    // order if it gets as many keys.
    const std::vector<uint32_t>& Sort(std::span<const uint32_t> keys, bool isSigned);

 private:
    std::vector<uint32_t> m_Ranks;
    std::vector<uint32_t> m_NextRanks;
};
