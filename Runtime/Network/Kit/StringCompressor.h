#pragma once

#include <cstddef>
#include <string>
#include <string_view>

class BitStream;

// The limit of strings in remote calls, states and table cells.
constexpr size_t kNetworkStringLimit = 4096;

// The beginning of the text that is shorter than the limit and ends at a UTF-8 character boundary.
std::string_view TruncateText(std::string_view text, size_t limit);

// Encodes frequent characters in 5 or 7 bits, and all other bytes in 10. Both sides pass the same limit, to
// which the text is truncated.
void WriteCompressedString(BitStream& stream, std::string_view text, size_t limit);
// Returns false, and leaves the text unchanged, when the stream holds no valid string.
bool ReadCompressedString(BitStream& stream, std::string& text, size_t limit);
