#include "Runtime/Serialize/CacheCursor.h"

void CacheCursor::Bind(CacheBase& cache) {
    UnlockBlock();
    m_Cache = &cache;
    m_BlockSize = cache.GetBlockSize();
}

void CacheCursor::MoveTo(int64_t position, bool isReadOnly) {
    const int64_t index = position / m_BlockSize;
    if (index != m_BlockIndex) {
        UnlockBlock();
        m_Block = m_Cache->LockBlock(index, isReadOnly);
        m_BlockIndex = index;
    }
    m_Current = m_Block.begin + position % m_BlockSize;
}

void CacheCursor::UnlockBlock() {
    if (!IsOpen()) return;
    m_Cache->UnlockBlock(m_BlockIndex);
    m_BlockIndex = kNoBlock;
}
