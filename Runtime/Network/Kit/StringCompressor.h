#pragma once

#include <cstddef>
#include <string>
#include <string_view>

class BitStream;

// The limit of strings in remote calls, states and table cells.
constexpr size_t kNetworkStringLimit = 4096;

// Encodes frequent characters in 5 or 7 bits, and all other bytes in 10. Both sides pass the same limit: a
// string is shorter than that, and a longer one is truncated at a UTF-8 character boundary.
void WriteCompressedString(BitStream& stream, std::string_view text, size_t limit);
// Returns false, and leaves the text unchanged, when the stream holds no valid string.
bool ReadCompressedString(BitStream& stream, std::string& text, size_t limit);
