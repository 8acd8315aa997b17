#pragma once

#include <map>
#include <memory>

#include "Runtime/Serialize/CacheBase.h"
#include "Runtime/Utilities/File.h"

// A read-only cache over a file, which keeps the most recently used blocks. The file is opened when a block
// is first needed.
class FileCacherRead : public CacheBase {
 public:
    FileCacherRead(const std::string& path, int64_t blockSize, size_t maximumCachedBlocks);
    ~FileCacherRead() override;

    CacheBlock LockBlock(int64_t index, bool isReadOnly) override;
    void UnlockBlock(int64_t index) override;

    void SetFileLength(int64_t length) override;
    int64_t GetFileLength() const override { return m_FileLength; }
    void DirectRead(void* destination, int64_t position, int64_t size) override;

    int64_t GetBlockSize() const override { return m_BlockSize; }
    std::string GetPathName() const override { return m_Path; }

    bool IsCached(int64_t index) const { return m_Blocks.contains(index); }

 private:
    struct Block {
        std::unique_ptr<uint8_t[]> bytes;
        int lockCount = 0;
        uint64_t lastUse = 0;
    };

    void EvictOldestUnlockedBlock();
    void ReadFromFile(void* destination, int64_t position, int64_t size);

    std::map<int64_t, Block> m_Blocks;
    int64_t m_BlockSize;
    size_t m_MaximumCachedBlocks;
    int64_t m_FileLength;
    uint64_t m_UseCounter = 0;
    std::string m_Path;
    File m_File;
};
