#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/Serialize/SwapEndian.h"

// Appends integers and strings in the format of a data file's metadata block.
class MetadataWriter {
 public:
    explicit MetadataWriter(bool isSwapped) : m_IsSwapped(isSwapped) {}

    template <class T>
    void Write(T value) {
        if (m_IsSwapped) SwapEndianBytes(value);
        for (uint8_t byte : std::bit_cast<std::array<uint8_t, sizeof value>>(value)) m_Bytes.push_back(byte);
    }
    void WriteString(const std::string& text) {
        m_Bytes.insert(m_Bytes.end(), text.c_str(), text.c_str() + text.size() + 1);
    }
    void Append(const std::vector<uint8_t>& bytes) {
        m_Bytes.insert(m_Bytes.end(), bytes.begin(), bytes.end());
    }

    const std::vector<uint8_t>& GetBytes() const { return m_Bytes; }

 private:
    std::vector<uint8_t> m_Bytes;
    bool m_IsSwapped;
};
