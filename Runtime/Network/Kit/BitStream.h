#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

struct SystemAddress;

// Values behind each other without gaps, the first bit in the highest place of a byte. Numbers go with their
// lowest byte first. What is read may come from anyone: a read that finds too few bits left says so, takes
// nothing and leaves the value alone.
class BitStream {
 public:
    BitStream() = default;
    explicit BitStream(std::span<const uint8_t> bytes)
        : m_Bytes(bytes.begin(), bytes.end()), m_BitCount(bytes.size() * 8) {}

    void Clear();

    void WriteBit(bool bit) { AppendBits(bit, 1); }
    // The value's whole bytes from the lowest, then what is left of the count from the next.
    void WriteBits(uint32_t value, int count);
    template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) void Write(T value) {
        uint8_t bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        WriteBytes(bytes);
    }
    void Write(const SystemAddress& address);
    void WriteBytes(std::span<const uint8_t> bytes);
    // What the other stream has left to read.
    void WriteRestOf(BitStream source);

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
    // In bits. Only a place that was the reading position before may be gone back to.
    size_t GetReadPosition() const { return m_ReadPosition; }
    void SetReadPosition(size_t position) { m_ReadPosition = position; }
    // Keeps only the next `count` unread bits, which must exist, and rewinds.
    void CropToUnread(size_t count);
    // The bits behind the last one are 0.
    std::span<const uint8_t> GetBytes() const { return m_Bytes; }

 private:
    // Up to 8 bits, in the low places.
    void AppendBits(uint32_t bits, int count);
    uint32_t TakeBits(int count);

    std::vector<uint8_t> m_Bytes;
    size_t m_BitCount = 0;
    size_t m_ReadPosition = 0;
};
