#include "Runtime/Serialize/CacheReadCursor.h"

#include <algorithm>

#include "Runtime/Utilities/Report.h"

void CacheReadCursor::Open(CacheBase& cache, int64_t start, int64_t size) {
    Bind(cache);
    m_RangeStart = start;
    m_RangeEnd = start + size;
    m_HasError = false;
    if (!CheckRange(start, 0)) {
        m_RangeStart = 0;
        m_RangeEnd = 0;
    }
    MoveInsideRange(m_RangeStart);
}

int64_t CacheReadCursor::Close() {
    const int64_t position = GetPosition();
    CheckRange(position, 0);
    UnlockBlock();
    m_Current = m_ReadableEnd = m_Block.begin = nullptr;
    return position;
}

void CacheReadCursor::Seek(int64_t position) {
    if (CheckRange(position, 0)) MoveInsideRange(position);
}

void CacheReadCursor::MoveInsideRange(int64_t position) {
    MoveTo(position, true);
    const int64_t rangeEndInBlock = m_RangeEnd - m_BlockIndex * m_BlockSize;
    m_ReadableEnd = m_Block.begin + std::min<int64_t>(m_Block.readableEnd - m_Block.begin, rangeEndInBlock);
}

void CacheReadCursor::ReadSlow(void* destination, int64_t size) {
    if (size == 0) return;
    int64_t position = GetPosition();
    if (!CheckRange(position, size)) {
        if (size > 0) std::memset(destination, 0, static_cast<size_t>(size));
        return;
    }
    uint8_t* out = static_cast<uint8_t*>(destination);
    const int64_t end = position + size;
    while (position < end) {
        int64_t count = std::min<int64_t>(end - position, m_ReadableEnd - m_Current);
        const int64_t wholeBlocks = (end - position) / m_BlockSize * m_BlockSize;
        if (position % m_BlockSize == 0 && wholeBlocks > 0) {
            count = wholeBlocks;
            m_Cache->DirectRead(out, position, count);
        } else {
            std::memcpy(out, m_Current, static_cast<size_t>(count));
        }
        out += count;
        position += count;
        MoveInsideRange(position);
    }
}

bool CacheReadCursor::CheckRange(int64_t position, int64_t size) {
    if (m_HasError) return false;
    if (position < 0) ReportCorruption("Position smaller than 0");
    if (size < 0) ReportCorruption("Size smaller than 0");
    if (position + size > m_Cache->GetFileLength()) ReportCorruption("Position out of bounds!");
    if (position + size > m_RangeEnd) ReportCorruption("Position out of bounds!");
    if (position < m_RangeStart) ReportCorruption("Position out of bounds!");
    return !m_HasError;
}

void CacheReadCursor::ReportCorruption(const char* reason) {
    ReportFatal("The file '" + m_Cache->GetPathName() +
                "' is corrupted! Remove it and launch orvel again!\n[" + reason + "]");
    m_HasError = true;
}
