#pragma once

#include <cstdint>

#include "Runtime/Serialize/CacheBase.h"

// The base of the read and the write cursor: a position in a cache, whose block is locked.
class CacheCursor {
 public:
    CacheCursor(const CacheCursor&) = delete;
    CacheCursor& operator=(const CacheCursor&) = delete;

    bool IsOpen() const { return m_BlockIndex != kNoBlock; }
    // Counts from the start of the file or memory stream.
    int64_t GetPosition() const { return m_BlockIndex * m_BlockSize + (m_Current - m_Block.begin); }

 protected:
    static constexpr int64_t kNoBlock = -1;

    CacheCursor() = default;
    ~CacheCursor() { UnlockBlock(); }

    void Bind(CacheBase& cache);
    void MoveTo(int64_t position, bool isReadOnly);
    void UnlockBlock();

    CacheBase* m_Cache = nullptr;
    int64_t m_BlockSize = 0;
    int64_t m_BlockIndex = kNoBlock;
    CacheBlock m_Block;
    uint8_t* m_Current = nullptr;
};
