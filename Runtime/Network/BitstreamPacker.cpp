#include "Runtime/Network/BitstreamPacker.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Runtime/Math/Quaternion.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/StringCompressor.h"

// Values past the end of the base read as zero.
template <class T>
T BitstreamPacker::TakePrevious() {
    T previous{};
    const size_t size = std::min(sizeof previous, m_Base.size());
    if (size == sizeof previous) std::memcpy(&previous, m_Base.data(), size);
    m_Base = m_Base.subspan(size);
    return previous;
}

std::string BitstreamPacker::TakePreviousText() {
    // Taking the length shortens the base.
    const uint32_t length = TakePrevious<uint32_t>();
    const size_t size = std::min<size_t>(length, m_Base.size());
    const std::string text(m_Base.begin(), m_Base.begin() + static_cast<std::ptrdiff_t>(size));
    m_Base = m_Base.subspan(size);
    return text;
}

void BitstreamPacker::AddBytesToRecord(const void* bytes, size_t size) {
    const uint8_t* first = static_cast<const uint8_t*>(bytes);
    if (m_NewRecord) m_NewRecord->insert(m_NewRecord->end(), first, first + size);
}

template <class T>
void BitstreamPacker::AddToRecord(const T& value) {
    AddBytesToRecord(&value, sizeof value);
}

void BitstreamPacker::AddToRecord(const std::string& text) {
    AddToRecord(static_cast<uint32_t>(text.size()));
    AddBytesToRecord(text.data(), text.size());
}

template <class T, class Write>
void BitstreamPacker::WriteValue(const T& value, const T& previous, bool isSame, Write write) {
    const bool isLeftOut = m_NewRecord && isSame;
    if (m_NewRecord) m_Stream.WriteBit(!isLeftOut);
    if (!isLeftOut) {
        write();
        m_HasChanged = true;
    }
    AddToRecord(isLeftOut ? previous : value);
}

template <class T, class Read>
void BitstreamPacker::ReadValue(T& value, const T& previous, Read read) {
    bool isSent = true;
    if (m_NewRecord && !m_Stream.ReadBit(isSent)) m_IsOk = false;
    if (!isSent) {
        value = previous;
    } else if (m_IsOk && !read()) {
        m_IsOk = false;
    }
    AddToRecord(value);
}

template <class T>
void BitstreamPacker::SerializeNumber(T& value) {
    const T previous = TakePrevious<T>();
    if (m_IsReading) {
        ReadValue(value, previous, [&] { return m_Stream.Read(value); });
    } else {
        WriteValue(value, previous, value == previous, [&] { m_Stream.Write(value); });
    }
}

void BitstreamPacker::Serialize(int8_t& value) {
    SerializeNumber(value);
}

void BitstreamPacker::Serialize(int16_t& value) {
    SerializeNumber(value);
}

void BitstreamPacker::Serialize(int32_t& value) {
    SerializeNumber(value);
}

// A bool has no change flag, which would be as long as the value.
void BitstreamPacker::Serialize(bool& value) {
    const bool previous = TakePrevious<uint8_t>() != 0;
    if (m_IsReading) {
        if (!m_Stream.ReadBit(value)) m_IsOk = false;
    } else {
        m_Stream.WriteBit(value);
        if (!m_NewRecord || value != previous) m_HasChanged = true;
    }
    AddToRecord(uint8_t{value});
}

void BitstreamPacker::Serialize(float& value, float maxDelta) {
    const float previous = TakePrevious<float>();
    if (m_IsReading) {
        ReadValue(value, previous, [&] { return m_Stream.Read(value); });
    } else {
        WriteValue(value, previous, std::abs(value - previous) < maxDelta, [&] { m_Stream.Write(value); });
    }
}

void BitstreamPacker::Serialize(Vector3f& value, float maxDelta) {
    for (float* component : {&value.x, &value.y, &value.z}) Serialize(*component, maxDelta);
}

void BitstreamPacker::Serialize(Quaternionf& value, float maxDelta) {
    for (float* component : {&value.x, &value.y, &value.z, &value.w}) Serialize(*component, maxDelta);
}

void BitstreamPacker::Serialize(NetworkViewID& value) {
    const NetworkViewID previous = TakePrevious<NetworkViewID>();
    if (m_IsReading) {
        ReadValue(value, previous, [&] { return value.Read(m_Stream); });
    } else {
        if (!value.IsWritable()) m_IsOk = false;
        WriteValue(value, previous, value == previous, [&] { value.Write(m_Stream); });
    }
}

void BitstreamPacker::Serialize(std::string& value) {
    const std::string previous = TakePreviousText();
    if (m_IsReading) {
        ReadValue(value, previous, [&] {
            if (ReadCompressedString(m_Stream, value, kNetworkStringLimit)) return true;
            value = previous;
            return false;
        });
    } else {
        // The record holds what the receiver gets.
        const std::string sent(TruncateText(value, kNetworkStringLimit));
        WriteValue(sent, previous, sent == previous, [&] {
            if (sent.size() < value.size()) m_HasTruncatedText = true;
            WriteCompressedString(m_Stream, sent, kNetworkStringLimit);
        });
    }
}
