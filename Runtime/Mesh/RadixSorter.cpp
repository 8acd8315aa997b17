#include "Runtime/Mesh/RadixSorter.h"

#include <algorithm>
#include <numeric>

const std::vector<uint32_t>& RadixSorter::Sort(std::span<const uint32_t> keys, bool isSigned) {
    if (m_Ranks.size() != keys.size()) {
        m_Ranks.resize(keys.size());
        m_NextRanks.resize(keys.size());
        std::iota(m_Ranks.begin(), m_Ranks.end(), 0);
    }
    // With its sign bit flipped, a signed key compares like an unsigned one.
    const uint32_t signBit = isSigned ? 0x80000000 : 0;
    const auto isLess = [&](uint32_t a, uint32_t b) { return (keys[a] ^ signBit) < (keys[b] ^ signBit); };
    if (std::is_sorted(m_Ranks.begin(), m_Ranks.end(), isLess)) return m_Ranks;

    uint32_t histograms[4][256] = {};
    for (const uint32_t key : keys)
        for (int byte = 0; byte < 4; ++byte) ++histograms[byte][((key ^ signBit) >> (8 * byte)) & 255];

    for (int byte = 0; byte < 4; ++byte) {
        const auto bucketOf = [&](uint32_t key) { return ((key ^ signBit) >> (8 * byte)) & 255; };
        uint32_t(&histogram)[256] = histograms[byte];
        if (histogram[bucketOf(keys[0])] == keys.size()) continue;  // all keys share this byte

        uint32_t offsets[256];
        std::exclusive_scan(std::begin(histogram), std::end(histogram), offsets, 0u);
        for (const uint32_t rank : m_Ranks) m_NextRanks[offsets[bucketOf(keys[rank])]++] = rank;
        m_Ranks.swap(m_NextRanks);
    }
    return m_Ranks;
}
