#pragma once

#include <vector>

#include "Runtime/Serialize/CacheBase.h"

// A cache over the caller's byte buffer, which grows while it is written and is trimmed at the end.
class MemoryCacher : public CacheBase {
 public:
    explicit MemoryCacher(std::vector<uint8_t>& buffer)
        : m_Buffer(buffer), m_Length(static_cast<int64_t>(buffer.size())) {}

    CacheBlock LockBlock(int64_t index, bool isReadOnly) override;
    void UnlockBlock(int64_t) override {}

    void SetFileLength(int64_t length) override;
    int64_t GetFileLength() const override { return m_Length; }
    void DirectRead(void* destination, int64_t position, int64_t size) override;

    int64_t GetBlockSize() const override { return 256; }
    std::string GetPathName() const override { return "MemoryStream"; }

 private:
    std::vector<uint8_t>& m_Buffer;
    int64_t m_Length;
};
