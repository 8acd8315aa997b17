#pragma once

#include <cstring>
#include <type_traits>

#include "Runtime/Serialize/CacheCursor.h"

// Reads one object's bytes and never leaves the range it was opened for. The first access outside reports a
// corrupted file and sets a permanent error flag; later reads return zeros, unless they fit into the current
// block's part of the range.
class CacheReadCursor : public CacheCursor {
 public:
    void Open(CacheBase& cache, int64_t start, int64_t size);
    // Returns the last position.
    int64_t Close();

    template <class T>
    void Read(T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        ReadBytes(&value, sizeof value);
    }
    void ReadBytes(void* destination, int64_t size) {
        if (size <= 0 || size > m_ReadableEnd - m_Current) {
            ReadSlow(destination, size);
            return;
        }
        std::memcpy(destination, m_Current, static_cast<size_t>(size));
        m_Current += size;
    }

    // Moves to the next multiple of 4, counted from the start of the file.
    void Align4() { m_Current += (m_Block.begin - m_Current) & 3; }
    void Seek(int64_t position);

    // The bytes of the range after the position. Stored lengths are checked against it before anything is
    // allocated.
    size_t GetBytesLeft() const {
        const int64_t left = m_RangeEnd - GetPosition();
        return left > 0 ? static_cast<size_t>(left) : 0;
    }

    // Reports the file as corrupted and sets the error flag.
    void ReportCorruption(const char* reason);
    bool HasError() const { return m_HasError; }

 private:
    void ReadSlow(void* destination, int64_t size);
    bool CheckRange(int64_t position, int64_t size);
    void MoveInsideRange(int64_t position);

    uint8_t* m_ReadableEnd = nullptr;
    int64_t m_RangeStart = 0;
    int64_t m_RangeEnd = 0;
    bool m_HasError = false;
};
