#include "Runtime/Network/Kit/StringCompressor.h"

#include <array>

#include "Runtime/Network/Kit/BitStream.h"

// The 16 characters with the shortest codes, then the 32 with the next.
static constexpr std::string_view kFrequent =
    " etaoinshrdlucmf"
    "gypwbvkxjqz.,!?-0123456789AEISTN";
static constexpr size_t kMostFrequentCount = 16;
static_assert(kFrequent.size() == kMostFrequentCount + 32);

static constexpr uint8_t kNotFrequent = 0xFF;
static constexpr auto kRanks = [] {
    std::array<uint8_t, 256> ranks{};
    ranks.fill(kNotFrequent);
    for (size_t i = 0; i < kFrequent.size(); ++i)
        ranks[static_cast<uint8_t>(kFrequent[i])] = static_cast<uint8_t>(i);
    return ranks;
}();

static void WriteCharacter(BitStream& stream, char character) {
    const uint8_t byte = static_cast<uint8_t>(character);
    const uint8_t rank = kRanks[byte];
    stream.WriteBit(rank >= kMostFrequentCount);
    if (rank < kMostFrequentCount) {
        stream.WriteBits(rank, 4);
        return;
    }
    stream.WriteBit(rank == kNotFrequent);
    if (rank == kNotFrequent) {
        stream.WriteBits(byte, 8);
    } else {
        stream.WriteBits(rank - uint32_t{kMostFrequentCount}, 5);
    }
}

static bool ReadCharacter(BitStream& stream, char& character) {
    bool isRarer = false, isRare = false;
    uint32_t code = 0;
    if (!stream.ReadBit(isRarer)) return false;
    if (isRarer && !stream.ReadBit(isRare)) return false;
    if (!stream.ReadBits(code, isRare ? 8 : isRarer ? 5 : 4)) return false;
    character = isRare ? static_cast<char>(code) : kFrequent[isRarer ? code + kMostFrequentCount : code];
    return true;
}

static bool ContinuesCharacter(char byte) {
    return (static_cast<uint8_t>(byte) & 0xC0) == 0x80;
}

std::string_view TruncateText(std::string_view text, size_t limit) {
    if (text.size() < limit) return text;
    size_t length = limit - 1;
    while (length > 0 && ContinuesCharacter(text[length])) --length;
    return text.substr(0, length);
}

void WriteCompressedString(BitStream& stream, std::string_view text, size_t limit) {
    const std::string_view sent = TruncateText(text, limit);
    stream.Write(static_cast<uint16_t>(sent.size()));
    for (const char character : sent) WriteCharacter(stream, character);
}

bool ReadCompressedString(BitStream& stream, std::string& text, size_t limit) {
    uint16_t length = 0;
    if (!stream.Read(length) || length >= limit) return false;
    std::string read(length, '\0');
    for (char& character : read)
        if (!ReadCharacter(stream, character)) return false;
    text = std::move(read);
    return true;
}
