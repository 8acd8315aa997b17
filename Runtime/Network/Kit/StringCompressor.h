#pragma once

#include <cstddef>
#include <string>
#include <string_view>

class BitStream;

// Texts in fewer bits: the letters that are frequent in most languages take 5 or 7, all other bytes 10. Both
// sides name the same limit; a text has fewer bytes than that, and a longer one is cut before the character
// that does not fit.
void WriteCompressedString(BitStream& stream, std::string_view text, size_t limit);
// False, and the text is left alone, when the stream holds no such text.
bool ReadCompressedString(BitStream& stream, std::string& text, size_t limit);
