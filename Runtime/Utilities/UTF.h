#pragma once

#include <string>
#include <string_view>

// False, with an empty result, when the text is no legal UTF-8. A last character that is cut off is left out.
bool UTF8ToUTF16(std::string_view text, std::u16string& units);
