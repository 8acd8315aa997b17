#include "Runtime/Utilities/DynamicBitset.h"

#include <gtest/gtest.h>

using Words = std::vector<uint32_t>;

TEST(DynamicBitset, ResizeFillsAddedBitsAndClearsThoseAboveTheCount) {
    DynamicBitset grown(0);
    EXPECT_TRUE(grown.Words().empty());
    grown.Resize(33, true);
    EXPECT_EQ(grown.Words(), (Words{0xFFFFFFFF, 1}));

    DynamicBitset shrunk(40);
    shrunk.Set(35);
    shrunk.Set(34);
    shrunk.Resize(35, false);
    EXPECT_EQ(shrunk.Words(), (Words{0, 4}));
    shrunk.Resize(40, false);
    EXPECT_EQ(shrunk.Words(), (Words{0, 4}));

    DynamicBitset within(10);
    within.Set(3);
    within.Resize(20, true);
    EXPECT_EQ(within.Words(), (Words{0xFFC08}));
    within.Resize(64, true);
    EXPECT_EQ(within.Words(), (Words{0xFFFFFC08, 0xFFFFFFFF}));
}

TEST(DynamicBitset, TakesItsFirstBitsFromAnInitialValue) {
    EXPECT_EQ(DynamicBitset(3, 0xFF).Words(), (Words{7}));
    EXPECT_EQ(DynamicBitset(40, 0xFFFFFFFF).Words(), (Words{0xFFFFFFFF, 0}));
    EXPECT_TRUE(DynamicBitset(0, 0xFF).Words().empty());
}
