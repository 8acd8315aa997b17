#pragma once

#include <cstdarg>
#include <string>
#include <string_view>

// Case conversion covers A-Z only; all other bytes stay as they are.
char ToLowerASCII(char character);
char ToUpperASCII(char character);
std::string ToLowerCopy(std::string text);
std::string ToUpperCopy(std::string text);
void ToUpperInPlace(std::string& text);
// Less than, equal to or greater than 0, like strcmp.
int CompareStringsNoCase(std::string_view a, std::string_view b);

bool StartsWith(std::string_view text, std::string_view prefix);

// The decimal number that the text begins with, 0 when there is none.
long StringToInt(const std::string& text);
std::string FormatInteger(long value);

// printf into a string of at most 10239 characters; the rest is cut off.
std::string FormatString(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatStringV(const char* format, va_list arguments);
