#include "Runtime/Utilities/DynamicBitset.h"

DynamicBitset::DynamicBitset(uint32_t count, uint32_t initialValue) : DynamicBitset(count) {
    if (m_Words.empty()) return;
    m_Words[0] = initialValue;
    ClearBitsAboveCount();
}

void DynamicBitset::Resize(uint32_t count, bool value) {
    const uint32_t bitsInOldLastWord = m_Count % 32;
    if (value && count > m_Count && bitsInOldLastWord != 0) {
        m_Words.back() |= ~uint32_t{0} << bitsInOldLastWord;
    }
    const size_t wordCount = (size_t{count} + 31) / 32;
    m_Words.resize(wordCount, value ? ~uint32_t{0} : 0);
    m_Count = count;
    ClearBitsAboveCount();
}

void DynamicBitset::ClearBitsAboveCount() {
    const uint32_t bitsInLastWord = m_Count % 32;
    if (bitsInLastWord != 0) m_Words.back() &= ~(~uint32_t{0} << bitsInLastWord);
}
