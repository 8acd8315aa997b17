#include "Runtime/Network/Kit/BitStream.h"

#include <algorithm>

#include "Runtime/Network/Kit/SystemAddress.h"

void BitStream::Clear() {
    m_Bytes.clear();
    m_BitCount = 0;
    m_ReadPosition = 0;
}

void BitStream::AppendBits(uint32_t bits, int count) {
    const int used = static_cast<int>(m_BitCount % 8);
    if (used == 0) m_Bytes.push_back(0);
    const uint32_t window = bits << (16 - used - count);  // the last byte and the next
    m_Bytes.back() |= static_cast<uint8_t>(window >> 8);
    if (used + count > 8) m_Bytes.push_back(static_cast<uint8_t>(window));
    m_BitCount += static_cast<size_t>(count);
}

uint32_t BitStream::PeekBits(size_t position, int count) const {
    const size_t byte = position / 8;
    const int used = static_cast<int>(position % 8);
    uint32_t window = uint32_t{m_Bytes[byte]} << 8;
    if (used + count > 8) window |= m_Bytes[byte + 1];
    return window >> (16 - used - count) & ((1u << count) - 1);
}

uint32_t BitStream::TakeBits(int count) {
    const uint32_t bits = PeekBits(m_ReadPosition, count);
    m_ReadPosition += static_cast<size_t>(count);
    return bits;
}

void BitStream::WriteBits(uint32_t value, int count) {
    for (; count >= 8; count -= 8, value >>= 8) AppendBits(value & 0xFF, 8);
    if (count > 0) AppendBits(value & ((1u << count) - 1), count);
}

bool BitStream::ReadBits(uint32_t& value, int count) {
    if (GetUnreadBitCount() < static_cast<size_t>(count)) return false;
    value = 0;
    for (int shift = 0; shift < count; shift += 8) value |= TakeBits(std::min(count - shift, 8)) << shift;
    return true;
}

bool BitStream::ReadBit(bool& bit) {
    if (GetUnreadBitCount() < 1) return false;
    bit = TakeBits(1) != 0;
    return true;
}

void BitStream::WriteBytes(std::span<const uint8_t> bytes) {
    const size_t used = m_BitCount % 8;
    const size_t first = m_Bytes.size();
    m_Bytes.insert(m_Bytes.end(), bytes.begin(), bytes.end());
    m_BitCount += bytes.size() * 8;
    if (used == 0) return;
    // Each new byte moves up to fill the gap behind the one before it.
    uint8_t* const end = m_Bytes.data() + m_Bytes.size();
    for (uint8_t* byte = m_Bytes.data() + first; byte != end; ++byte) {
        byte[-1] |= static_cast<uint8_t>(*byte >> used);
        *byte = static_cast<uint8_t>(*byte << (8 - used));
    }
}

bool BitStream::ReadBytes(std::span<uint8_t> bytes) {
    if (GetUnreadBitCount() / 8 < bytes.size()) return false;
    const uint8_t* source = m_Bytes.data() + m_ReadPosition / 8;
    const size_t used = m_ReadPosition % 8;
    if (used == 0) {
        if (!bytes.empty()) std::memmove(bytes.data(), source, bytes.size());
    } else {
        for (size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = static_cast<uint8_t>(source[i] << used | source[i + 1] >> (8 - used));
    }
    m_ReadPosition += bytes.size() * 8;
    return true;
}

// A call may have megabytes of arguments, and fresh memory for a copy costs more than the copying does.
void BitStream::WriteRestOf(const BitStream& source, size_t firstBit) {
    const int leadCount = static_cast<int>(std::min((8 - firstBit % 8) % 8, source.m_BitCount - firstBit));
    const size_t position = firstBit + static_cast<size_t>(leadCount);
    const size_t byteCount = (source.m_BitCount - position) / 8;
    const int tailCount = static_cast<int>((source.m_BitCount - position) % 8);
    m_Bytes.reserve((m_BitCount + source.m_BitCount - firstBit + 7) / 8);
    if (leadCount > 0) AppendBits(source.PeekBits(firstBit, leadCount), leadCount);
    WriteBytes(source.GetBytes().subspan(position / 8, byteCount));
    if (tailCount > 0) AppendBits(source.PeekBits(position + byteCount * 8, tailCount), tailCount);
}

void BitStream::CropToUnread(size_t count) {
    // In place: each byte is read before it is overwritten.
    ReadBytes({m_Bytes.data(), count / 8});
    const int restCount = static_cast<int>(count % 8);
    const uint32_t rest = restCount > 0 ? TakeBits(restCount) : 0;
    m_Bytes.resize(count / 8);
    m_BitCount = m_Bytes.size() * 8;
    m_ReadPosition = 0;
    WriteBits(rest, restCount);
}

void BitStream::Write(const SystemAddress& address) {
    Write(address.host);
    Write(address.port);
}

bool BitStream::Read(SystemAddress& address) {
    if (GetUnreadBitCount() < 8 * (sizeof address.host + sizeof address.port)) return false;
    return Read(address.host) && Read(address.port);
}
