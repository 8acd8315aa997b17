#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

// Reads integers and strings from the metadata block of a data file. Reading past the block's end returns
// zeros and empty strings, and marks the reader as failed for good.
class MetadataReader {
 public:
    MetadataReader(std::span<const uint8_t> block, bool isSwapped) : m_Rest(block), m_IsSwapped(isSwapped) {}

    int16_t ReadInt16() { return ReadInteger<int16_t>(); }
    int32_t ReadInt32() { return ReadInteger<int32_t>(); }
    // Strings end with a zero byte.
    std::string ReadString();
    // Reads the number of elements that follow, each of at least `minimumSize` bytes. Fails if it is negative
    // or more than the block can hold.
    size_t ReadCount(size_t minimumSize);

    bool HasFailed() const { return m_HasFailed; }
    size_t GetBytesLeft() const { return m_Rest.size(); }

 private:
    template <class T>
    T ReadInteger();

    std::span<const uint8_t> m_Rest;
    bool m_IsSwapped;
    bool m_HasFailed = false;
};
