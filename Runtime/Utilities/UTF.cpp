#include "Runtime/Utilities/UTF.h"

#include <cstdint>

static int CountTrailingBytes(uint8_t lead) {
    if (lead < 0xC0) return 0;
    if (lead < 0xE0) return 1;
    if (lead < 0xF0) return 2;
    if (lead < 0xF8) return 3;
    return lead < 0xFC ? 4 : 5;
}

// Besides stray bytes this refuses overlong forms, surrogates and code points above 0x10FFFF.
static bool IsLegalSequence(const uint8_t* sequence, int trailingCount) {
    const uint8_t lead = sequence[0];
    if (lead < 0x80) return true;
    if (lead < 0xC2 || lead > 0xF4) return false;
    const uint8_t second = sequence[1];
    if (lead == 0xE0 && second < 0xA0) return false;
    if (lead == 0xED && second > 0x9F) return false;
    if (lead == 0xF0 && second < 0x90) return false;
    if (lead == 0xF4 && second > 0x8F) return false;
    for (int i = 1; i <= trailingCount; ++i) {
        if ((sequence[i] & 0xC0) != 0x80) return false;
    }
    return true;
}

static uint32_t DecodeSequence(const uint8_t* sequence, int trailingCount) {
    static constexpr uint8_t kLeadMasks[] = {0x7F, 0x1F, 0x0F, 0x07};
    uint32_t codePoint = sequence[0] & kLeadMasks[trailingCount];
    for (int i = 1; i <= trailingCount; ++i) codePoint = codePoint << 6 | (sequence[i] & 0x3F);
    return codePoint;
}

static void AppendCodePoint(uint32_t codePoint, std::u16string& units) {
    if (codePoint < 0x10000) {
        units.push_back(static_cast<char16_t>(codePoint));
    } else {
        units.push_back(static_cast<char16_t>(0xD800 + ((codePoint - 0x10000) >> 10)));
        units.push_back(static_cast<char16_t>(0xDC00 + (codePoint & 0x3FF)));
    }
}

std::u16string UTF8ToUTF16(std::string_view text) {
    constexpr char16_t kReplacementCharacter = 0xFFFD;
    std::u16string units;
    units.reserve(text.size());
    const auto* bytes = reinterpret_cast<const uint8_t*>(text.data());
    const auto* end = bytes + text.size();
    while (bytes != end) {
        const int trailingCount = CountTrailingBytes(*bytes);
        if (trailingCount < end - bytes && IsLegalSequence(bytes, trailingCount)) {
            AppendCodePoint(DecodeSequence(bytes, trailingCount), units);
            bytes += trailingCount + 1;
        } else {
            units.push_back(kReplacementCharacter);
            ++bytes;
        }
    }
    return units;
}
