#pragma once

#include <string>
#include <string_view>

// Returns false and an empty result if the text is not valid UTF-8. A truncated last character is dropped.
bool UTF8ToUTF16(std::string_view text, std::u16string& units);
