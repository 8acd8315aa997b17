#pragma once

#include <string>
#include <string_view>

// Any text converts: each byte that is no part of a valid character becomes U+FFFD.
std::u16string UTF8ToUTF16(std::string_view text);
