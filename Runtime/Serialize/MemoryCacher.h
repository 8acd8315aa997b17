#pragma once

#include <vector>

#include "Runtime/Serialize/CacheBase.h"

// A cache over a byte buffer of the caller's, which grows while it is written and is trimmed to its length at
// the end.
class MemoryCacher : public CacheBase {
 public:
    explicit MemoryCacher(std::vector<uint8_t>& buffer)
        : m_Buffer(buffer), m_Length(static_cast<int64_t>(buffer.size())) {}

    CacheBlock LockBlock(int64_t index, bool isReadOnly) override;
    void UnlockBlock(int64_t) override { --m_LockCount; }

    void SetFileLength(int64_t length) override;
    int64_t GetFileLength() const override { return m_Length; }
    void DirectRead(void* destination, int64_t position, int64_t size) override;

    int64_t GetBlockSize() const override { return 256; }
    std::string GetPathName() const override { return "MemoryStream"; }

    int GetLockCount() const { return m_LockCount; }

 private:
    std::vector<uint8_t>& m_Buffer;
    int64_t m_Length;
    int m_LockCount = 0;
};
