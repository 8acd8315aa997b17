#include "Runtime/Utilities/MemoryStream.h"

#include <gtest/gtest.h>

#include <vector>

TEST(MemoryStream, GrowsAndReadsBackWithinItsCapacity) {
    const std::vector<uint8_t> bytes(5000, 7);
    EXPECT_EQ(MemoryStream().StoreBuffer(bytes.data(), 10).GetCapacity(), 4096u);
    EXPECT_EQ(MemoryStream().StoreBuffer(bytes.data(), 5000).GetCapacity(), 10000u);
    EXPECT_EQ(MemoryStream(nullptr, 4).StoreDword(1).GetCapacity(), 4100u) << "an exact fit grows too";

    uint8_t borrowed[] = {1, 2, 3};
    MemoryStream stream(borrowed, sizeof(borrowed));
    EXPECT_EQ(stream.ReadDword(), 0u) << "past the capacity";
    stream.StoreByte(9).StoreWord(300).StoreFloat(0.5f).StoreDouble(0.1);
    EXPECT_EQ(stream.ReadByte(), 9);
    EXPECT_EQ(stream.ReadWord(), 300);
    EXPECT_EQ(stream.ReadFloat(), 0.5f);
    EXPECT_EQ(stream.ReadDouble(), 0.1);
    EXPECT_EQ(borrowed[2], 3);
}
