#include "Runtime/Serialize/CacheWriteCursor.h"

#include <algorithm>

void CacheWriteCursor::Open(CacheBase& cache, int64_t position) {
    Bind(cache);
    Seek(position);
}

int64_t CacheWriteCursor::Close() {
    const int64_t position = GetPosition();
    if (position > m_Cache->GetFileLength() || position == 0) m_Cache->SetFileLength(position);
    UnlockBlock();
    return position;
}

void CacheWriteCursor::WriteSlow(const void* source, int64_t size) {
    const uint8_t* in = static_cast<const uint8_t*>(source);
    while (size > 0) {
        if (m_Current == m_Block.capacityEnd) Seek(GetPosition());
        const int64_t count = std::min<int64_t>(size, m_Block.capacityEnd - m_Current);
        std::memcpy(m_Current, in, static_cast<size_t>(count));
        m_Current += count;
        in += count;
        size -= count;
    }
}
