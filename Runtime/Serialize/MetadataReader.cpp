#include "Runtime/Serialize/MetadataReader.h"

#include <algorithm>
#include <cstring>

#include "Runtime/Serialize/SwapEndian.h"

template <class T>
T MetadataReader::ReadInteger() {
    T value = 0;
    if (m_HasFailed || m_Rest.size() < sizeof value) {
        m_HasFailed = true;
        return 0;
    }
    std::memcpy(&value, m_Rest.data(), sizeof value);
    m_Rest = m_Rest.subspan(sizeof value);
    if (m_IsSwapped) SwapEndianBytes(value);
    return value;
}
template int16_t MetadataReader::ReadInteger();
template int32_t MetadataReader::ReadInteger();

std::string MetadataReader::ReadString() {
    const auto end = std::find(m_Rest.begin(), m_Rest.end(), 0);
    if (m_HasFailed || end == m_Rest.end()) {
        m_HasFailed = true;
        return {};
    }
    std::string text(m_Rest.begin(), end);
    m_Rest = m_Rest.subspan(text.size() + 1);
    return text;
}

size_t MetadataReader::ReadCount(size_t minimumSize) {
    const int32_t count = ReadInt32();
    if (count < 0 || static_cast<size_t>(count) > m_Rest.size() / minimumSize) m_HasFailed = true;
    return m_HasFailed ? 0 : static_cast<size_t>(count);
}
