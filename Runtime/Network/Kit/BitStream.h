#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

struct SystemAddress;

// Values packed without padding, from the most significant bit of each byte down; numbers are little-endian.
// The data is untrusted: a read past the end returns false, consumes nothing and leaves the value unchanged.
class BitStream {
 public:
    BitStream() = default;
    explicit BitStream(std::span<const uint8_t> bytes)
        : m_Bytes(bytes.begin(), bytes.end()), m_BitCount(bytes.size() * 8) {}

    void Clear();

    void WriteBit(bool bit) { AppendBits(bit, 1); }
    // Writes the value's whole bytes from the lowest, then the remaining low bits of the next byte.
    void WriteBits(uint32_t value, int count);
    template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) void Write(T value) {
        uint8_t bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        WriteBytes(bytes);
    }
    void Write(const SystemAddress& address);
    void WriteBytes(std::span<const uint8_t> bytes);
    // Appends another stream's bits from the given one to its end.
    void WriteRestOf(const BitStream& source, size_t firstBit);

    bool ReadBit(bool& bit);
    bool ReadBits(uint32_t& value, int count);
    template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) bool Read(T& value) {
        uint8_t bytes[sizeof value];
        if (!ReadBytes(bytes)) return false;
        std::memcpy(&value, bytes, sizeof value);
        return true;
    }
    bool Read(SystemAddress& address);
    bool ReadBytes(std::span<uint8_t> bytes);

    size_t GetBitCount() const { return m_BitCount; }
    size_t GetUnreadBitCount() const { return m_BitCount - m_ReadPosition; }
    // In bits. A position that is set must not exceed the bit count.
    size_t GetReadPosition() const { return m_ReadPosition; }
    void SetReadPosition(size_t position) { m_ReadPosition = position; }
    // Keeps only the next `count` unread bits, which must exist, and rewinds.
    void CropToUnread(size_t count);
    // The last byte is padded with zeros.
    std::span<const uint8_t> GetBytes() const { return m_Bytes; }

 private:
    // At most 8 bits, right-aligned.
    void AppendBits(uint32_t bits, int count);
    uint32_t PeekBits(size_t position, int count) const;
    uint32_t TakeBits(int count);

    std::vector<uint8_t> m_Bytes;
    size_t m_BitCount = 0;
    size_t m_ReadPosition = 0;
};
