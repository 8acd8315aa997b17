#pragma once

#include <cstdint>
#include <string>

// A cached block in memory. Readable bytes end where the file ends; a writer may fill the block's whole
// capacity.
struct CacheBlock {
    uint8_t* begin = nullptr;
    uint8_t* readableEnd = nullptr;
    uint8_t* capacityEnd = nullptr;
};

// Presents serialized data as a sequence of blocks of one size, a multiple of 4, each locked while it is in
// use. Block i covers the positions from i * GetBlockSize().
class CacheBase {
 public:
    virtual ~CacheBase() = default;

    virtual CacheBlock LockBlock(int64_t index, bool isReadOnly) = 0;
    virtual void UnlockBlock(int64_t index) = 0;

    virtual void SetFileLength(int64_t length) = 0;
    virtual int64_t GetFileLength() const = 0;

    // Bypasses the blocks, for long runs of bytes. Bytes beyond the end of the data read as zeros.
    virtual void DirectRead(void* destination, int64_t position, int64_t size) = 0;

    virtual int64_t GetBlockSize() const = 0;
    virtual std::string GetPathName() const = 0;
};

// Copies [position, position + size) block by block. Bytes beyond the end of the data read as zeros.
void ReadFromCache(CacheBase& cache, void* destination, int64_t position, int64_t size);
