#include "Runtime/Utilities/File.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "Runtime/Utilities/PathUtility.h"
#include "Tests/Platform/TemporaryFolder.h"

class FileTest : public testing::Test {
 protected:
    void SetUp() override {
        SetBaseDirectory(GetProgramFolder());
        std::ofstream(MakeAbsolutePath(kName), std::ios::binary) << "0123456789";
    }
    void TearDown() override {
        std::filesystem::remove(MakeAbsolutePath(kName));
        SetBaseDirectory("");
    }

    static constexpr const char* kName = "FileTest.bin";
};

TEST_F(FileTest, ReadsAnywhereAndStopsAtTheEnd) {
    EXPECT_TRUE(IsRegularFile(kName));
    EXPECT_FALSE(IsRegularFile(GetProgramFolder()));
    EXPECT_EQ(GetFileSizeOnDisk(kName), 10);
    EXPECT_EQ(GetFileSizeOnDisk("missing"), 0);

    File file;
    ASSERT_TRUE(file.Open(kName, FileMode::kRead));
    char bytes[5] = "....";
    EXPECT_EQ(file.Read(4, bytes, 4), 4);
    EXPECT_STREQ(bytes, "4567");
    EXPECT_EQ(file.GetLength(), 10);
    EXPECT_EQ(file.Read(8, bytes, 4), 2);
    EXPECT_STREQ(bytes, "8967");
    EXPECT_EQ(file.Read(0, bytes, 4), 4);
    EXPECT_STREQ(bytes, "0123");
}

TEST_F(FileTest, FailuresAreReportedAndReadNothing) {
    File file;
    char byte = 0;
    EXPECT_FALSE(file.Open("missing", FileMode::kRead));
    testing::internal::CaptureStdout();
    EXPECT_EQ(file.Read(0, &byte, 1), 0);
    EXPECT_TRUE(
        testing::internal::GetCapturedStdout().starts_with("Reading failed because the file was not opened"));

    ASSERT_TRUE(file.Open(kName, FileMode::kRead));
    testing::internal::CaptureStdout();
    EXPECT_EQ(file.Read(-5, &byte, 1), 0);
    EXPECT_TRUE(testing::internal::GetCapturedStdout().starts_with("Seeking in file FileTest.bin"));
    EXPECT_EQ(file.Read(3, &byte, 1), 1);
    EXPECT_EQ(byte, '3');
}
