#include "Runtime/Serialize/MemoryCacher.h"

#include <algorithm>
#include <cstring>

CacheBlock MemoryCacher::LockBlock(int64_t index, bool isReadOnly) {
    const int64_t start = index * GetBlockSize();
    const size_t end = static_cast<size_t>(start + GetBlockSize());
    if (!isReadOnly && m_Buffer.size() < end) m_Buffer.resize(end);
    uint8_t* begin = m_Buffer.data() + start;
    uint8_t* readableEnd = begin + std::clamp<int64_t>(m_Length - start, 0, GetBlockSize());
    return {begin, readableEnd, isReadOnly ? readableEnd : begin + GetBlockSize()};
}

void MemoryCacher::SetFileLength(int64_t length) {
    m_Length = length;
    m_Buffer.resize(static_cast<size_t>(length));
}

void MemoryCacher::DirectRead(void* destination, int64_t position, int64_t size) {
    const int64_t count = std::clamp<int64_t>(m_Length - position, 0, size);
    std::memcpy(destination, m_Buffer.data() + position, static_cast<size_t>(count));
    std::memset(static_cast<uint8_t*>(destination) + count, 0, static_cast<size_t>(size - count));
}
