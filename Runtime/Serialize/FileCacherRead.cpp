#include "Runtime/Serialize/FileCacherRead.h"

#include <algorithm>
#include <cstring>

#include "Runtime/Serialize/OpenFileTable.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

FileCacherRead::FileCacherRead(const std::string& path, int64_t blockSize, size_t maximumCachedBlocks)
    : m_BlockSize(blockSize),
      m_MaximumCachedBlocks(maximumCachedBlocks),
      m_FileLength(GetFileSizeOnDisk(path)),
      m_Path(MakeAbsolutePath(path)) {}

FileCacherRead::~FileCacherRead() {
    OpenFileTable::Release(m_File);
}

CacheBlock FileCacherRead::LockBlock(int64_t index, bool) {
    const int64_t start = index * m_BlockSize;
    const int64_t readableSize = std::clamp<int64_t>(m_FileLength - start, 0, m_BlockSize);
    auto found = m_Blocks.find(index);
    if (found == m_Blocks.end()) {
        if (m_Blocks.size() >= m_MaximumCachedBlocks) EvictOldestUnlockedBlock();
        found = m_Blocks.emplace(index, Block{}).first;
        found->second.bytes = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(m_BlockSize));
        if (readableSize > 0) ReadFromFile(found->second.bytes.get(), start, readableSize);
    }
    Block& block = found->second;
    block.lastUse = ++m_UseCounter;
    ++block.lockCount;
    uint8_t* begin = block.bytes.get();
    return {begin, begin + readableSize, begin + m_BlockSize};
}

void FileCacherRead::UnlockBlock(int64_t index) {
    Block& block = m_Blocks.at(index);
    --block.lockCount;
    if (block.lockCount == 0 && m_Blocks.size() > m_MaximumCachedBlocks) EvictOldestUnlockedBlock();
}

void FileCacherRead::EvictOldestUnlockedBlock() {
    auto oldest = m_Blocks.end();
    for (auto block = m_Blocks.begin(); block != m_Blocks.end(); ++block) {
        if (block->second.lockCount != 0) continue;
        if (oldest == m_Blocks.end() || block->second.lastUse < oldest->second.lastUse) oldest = block;
    }
    if (oldest != m_Blocks.end()) m_Blocks.erase(oldest);
}

void FileCacherRead::SetFileLength(int64_t) {
    ReportFatal("Never to be called");
}

void FileCacherRead::DirectRead(void* destination, int64_t position, int64_t size) {
    if (m_FileLength - position < size) ReportFatal("m_FileSize - position < size");
    ReadFromFile(destination, position, size);
}

void FileCacherRead::ReadFromFile(void* destination, int64_t position, int64_t size) {
    OpenFileTable::Acquire(m_File, m_Path);
    const int64_t count = m_File.Read(position, destination, size);
    std::memset(static_cast<uint8_t*>(destination) + count, 0, static_cast<size_t>(size - count));
}
