#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <numeric>

#include "Runtime/Serialize/CacheReadCursor.h"
#include "Runtime/Serialize/FileCacherRead.h"
#include "Tests/Serialize/TestDataFile.h"

// Blocks of 16 bytes; every byte of the file is its own position.
static constexpr int64_t kBlockSize = 16;

static std::vector<uint8_t> CountingBytes(size_t size) {
    std::vector<uint8_t> bytes(size);
    std::iota(bytes.begin(), bytes.end(), uint8_t{0});
    return bytes;
}

static int CountLines(const std::string& text, const std::string& line) {
    int count = 0;
    for (size_t at = text.find(line); at != std::string::npos; at = text.find(line, at + 1)) ++count;
    return count;
}

class FileCacheTest : public testing::Test {
 protected:
    TemporaryFile m_File{"FileCacheTest.bin", CountingBytes(200)};
    FileCacherRead m_Cache{m_File.GetPath(), kBlockSize, 2};
};

TEST_F(FileCacheTest, ReadsValuesAndBuffersAcrossBlocks) {
    const struct {
        int64_t start;
        size_t size;
    } cases[] = {{0, 4}, {14, 4}, {0, 16}, {16, 32}, {3, 100}, {16, 184}, {199, 1}, {196, 4}, {200, 0}};
    for (const auto& item : cases) {
        CacheReadCursor cursor;
        cursor.Open(m_Cache, item.start, static_cast<int64_t>(item.size));
        std::vector<uint8_t> bytes(item.size, 0xEE);
        cursor.ReadBytes(bytes.data(), static_cast<int64_t>(item.size));
        std::vector<uint8_t> expected(item.size);
        std::iota(expected.begin(), expected.end(), static_cast<uint8_t>(item.start));
        EXPECT_EQ(bytes, expected) << item.start;
        EXPECT_EQ(cursor.GetBytesLeft(), 0u);
        EXPECT_EQ(cursor.Close(), item.start + static_cast<int64_t>(item.size));
        EXPECT_FALSE(cursor.HasError());
    }
}

TEST_F(FileCacheTest, AlignsToTheFileNotToTheObject) {
    CacheReadCursor cursor;
    cursor.Open(m_Cache, 18, 60);
    for (const auto& [position, aligned] : {std::pair{20, 20}, {21, 24}, {31, 32}, {33, 36}}) {
        cursor.Seek(position);
        cursor.Align4();
        EXPECT_EQ(cursor.GetPosition(), aligned);
    }
    uint8_t byte = 0;
    cursor.Read(byte);
    EXPECT_EQ(byte, 36);
}

TEST_F(FileCacheTest, NeverLeavesItsRange) {
    testing::internal::CaptureStdout();
    CacheReadCursor cursor;
    cursor.Open(m_Cache, 100, 20);
    std::vector<uint8_t> bytes(24, 0xEE);
    cursor.ReadBytes(bytes.data(), 24);
    EXPECT_EQ(bytes, std::vector<uint8_t>(24, 0));
    EXPECT_TRUE(cursor.HasError());
    cursor.ReadBytes(bytes.data(), 24);
    EXPECT_EQ(cursor.Close(), 100);
    const std::string report = testing::internal::GetCapturedStdout();
    const std::string expected =
        "The file '" + m_File.GetPath() +
        "' is corrupted! Remove it and launch orvel again!\n[Position out of bounds!]";
    EXPECT_EQ(CountLines(report, expected), 1) << report;
}

TEST_F(FileCacheTest, BadPositionsAndSizesAreRefused) {
    testing::internal::CaptureStdout();
    for (const int64_t position : {INT64_C(-1), INT64_C(99), INT64_C(121), INT64_C(400), INT64_C(1) << 40}) {
        CacheReadCursor cursor;
        cursor.Open(m_Cache, 100, 20);
        cursor.Seek(position);
        EXPECT_TRUE(cursor.HasError()) << position;
        EXPECT_EQ(cursor.GetPosition(), 100) << position;
    }
    CacheReadCursor cursor;
    cursor.Open(m_Cache, 100, 20);
    uint32_t value = 1;
    cursor.ReadBytes(&value, -4);
    EXPECT_TRUE(cursor.HasError());
    EXPECT_EQ(value, 1u);
    EXPECT_EQ(CountLines(testing::internal::GetCapturedStdout(), "[Size smaller than 0]"), 1);
}

TEST_F(FileCacheTest, KeepsTheBlocksUsedLastAndThoseInUse) {
    const auto touch = [&](int64_t index) {
        m_Cache.LockBlock(index, true);
        m_Cache.UnlockBlock(index);
    };
    touch(0);
    touch(1);
    touch(2);
    EXPECT_FALSE(m_Cache.IsCached(0));
    EXPECT_TRUE(m_Cache.IsCached(1) && m_Cache.IsCached(2));

    CacheReadCursor cursor;
    cursor.Open(m_Cache, 16, 4);
    touch(5);
    touch(6);
    EXPECT_TRUE(m_Cache.IsCached(1) && m_Cache.IsCached(6));
    CacheReadCursor another, third;
    another.Open(m_Cache, 80, 4);
    third.Open(m_Cache, 96, 4);
    EXPECT_TRUE(m_Cache.IsCached(1) && m_Cache.IsCached(5) && m_Cache.IsCached(6));
    third.Close();
    EXPECT_FALSE(m_Cache.IsCached(6));
}

TEST_F(FileCacheTest, ATruncatedFileReadsAsZeros) {
    std::filesystem::resize_file(m_File.GetPath(), 40);
    CacheReadCursor cursor;
    cursor.Open(m_Cache, 0, 200);
    std::vector<uint8_t> bytes(200, 0xEE);
    cursor.ReadBytes(bytes.data(), 200);
    std::vector<uint8_t> expected = CountingBytes(40);
    expected.resize(200);
    EXPECT_EQ(bytes, expected);
    cursor.Close();
}

static int CountOpenFiles(const std::string& namePart) {
    int count = 0;
    for (const auto& descriptor : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code error;
        const auto target = std::filesystem::read_symlink(descriptor, error);
        if (target.string().find(namePart) != std::string::npos) ++count;
    }
    return count;
}

TEST(OpenFileTable, SixCachesShareFiveOpenFiles) {
    std::vector<std::unique_ptr<TemporaryFile>> files;
    std::vector<std::unique_ptr<FileCacherRead>> caches;
    for (uint8_t i = 0; i < 6; ++i) {
        files.push_back(
            std::make_unique<TemporaryFile>("OpenFile" + std::to_string(i), std::vector<uint8_t>(64, i)));
        caches.push_back(std::make_unique<FileCacherRead>(files.back()->GetPath(), kBlockSize, 1));
    }
    EXPECT_EQ(CountOpenFiles("OpenFile"), 0);
    for (int64_t position : {0, 16, 32}) {
        for (uint8_t i = 0; i < 6; ++i) {
            uint8_t byte = 0xEE;
            ReadFromCache(*caches[i], &byte, position, 1);
            EXPECT_EQ(byte, i);
        }
    }
    EXPECT_EQ(CountOpenFiles("OpenFile"), 5);
    caches.clear();
    EXPECT_EQ(CountOpenFiles("OpenFile"), 0);
}
