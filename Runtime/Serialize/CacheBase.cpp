#include "Runtime/Serialize/CacheBase.h"

#include <algorithm>
#include <cstring>

void ReadFromCache(CacheBase& cache, void* destination, int64_t position, int64_t size) {
    if (size == 0) return;
    std::memset(destination, 0, static_cast<size_t>(size));
    const int64_t blockSize = cache.GetBlockSize();
    const int64_t end = std::min(position + size, cache.GetFileLength());
    uint8_t* out = static_cast<uint8_t*>(destination);
    while (position < end) {
        const int64_t index = position / blockSize;
        const int64_t count = std::min(end, (index + 1) * blockSize) - position;
        const CacheBlock block = cache.LockBlock(index, true);
        std::memcpy(out, block.begin + position % blockSize, static_cast<size_t>(count));
        cache.UnlockBlock(index);
        out += count;
        position += count;
    }
}
