#include "Runtime/Utilities/StringUtility.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

char ToLowerASCII(char character) {
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character + ('a' - 'A')) : character;
}

char ToUpperASCII(char character) {
    return character >= 'a' && character <= 'z' ? static_cast<char>(character - ('a' - 'A')) : character;
}

std::string ToLowerCopy(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), ToLowerASCII);
    return text;
}

std::string ToUpperCopy(std::string text) {
    ToUpperInPlace(text);
    return text;
}

void ToUpperInPlace(std::string& text) {
    std::transform(text.begin(), text.end(), text.begin(), ToUpperASCII);
}

int CompareStringsNoCase(std::string_view a, std::string_view b) {
    // The shorter string ends with a zero, which sorts before every other character.
    const auto characterAt = [](std::string_view text, size_t i) {
        return i < text.size() ? static_cast<unsigned char>(ToLowerASCII(text[i])) : 0;
    };
    for (size_t i = 0; i < std::max(a.size(), b.size()); ++i) {
        const int difference = characterAt(a, i) - characterAt(b, i);
        if (difference != 0) return difference;
    }
    return 0;
}

bool StartsWith(std::string_view text, std::string_view prefix) {
    return text.starts_with(prefix);
}

long StringToInt(const std::string& text) {
    return std::strtol(text.c_str(), nullptr, 10);
}

std::string FormatInteger(long value) {
    return std::to_string(value);
}

std::string FormatString(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatStringV(format, arguments);
    va_end(arguments);
    return text;
}

std::string FormatStringV(const char* format, va_list arguments) {
    char buffer[10240];
    const int length = std::vsnprintf(buffer, sizeof buffer, format, arguments);
    return length < 0 ? std::string() : std::string(buffer);
}
