#pragma once

#include <string>
#include <string_view>

// Returns false and an empty result if the text is not valid UTF-8. A truncated last character is dropped.
bool UTF8ToUTF16(std::string_view text, std::u16string& units);

// Any text converts: each byte that is no part of a valid character becomes U+FFFD.
std::u16string UTF8ToUTF16WithReplacements(std::string_view text);
