#pragma once

#include <cstring>
#include <type_traits>

#include "Runtime/Serialize/CacheCursor.h"

// Writes a stream of bytes into a cache that can grow.
class CacheWriteCursor : public CacheCursor {
 public:
    void Open(CacheBase& cache, int64_t position);
    // Extends the cached data to the last position if it was shorter, and returns that position.
    int64_t Close();

    template <class T>
    void Write(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        WriteBytes(&value, sizeof value);
    }
    void WriteBytes(const void* source, int64_t size) {
        if (size > m_Block.capacityEnd - m_Current) {
            WriteSlow(source, size);
            return;
        }
        if (size <= 0) return;
        std::memcpy(m_Current, source, static_cast<size_t>(size));
        m_Current += size;
    }

    // Writes zeros up to the next multiple of 4, counted from the start of the stream.
    void Align4() {
        while ((m_Current - m_Block.begin) % 4 != 0) *m_Current++ = 0;
    }
    void Seek(int64_t position) { MoveTo(position, false); }

 private:
    void WriteSlow(const void* source, int64_t size);
};
