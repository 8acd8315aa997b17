#include "Runtime/Utilities/MemoryPool.h"

#include <gtest/gtest.h>

TEST(MemoryPool, BubblesGrowAndElementsAreReused) {
    MemoryPool pool(20, 256, "test");
    std::vector<void*> elements;
    const auto allocateUpTo = [&](size_t count) {
        while (elements.size() < count) elements.push_back(pool.AllocateElement());
    };
    allocateUpTo(256);
    EXPECT_EQ(pool.GetBubbleCount(), 1u);
    allocateUpTo(768);
    EXPECT_EQ(pool.GetBubbleCount(), 2u);
    allocateUpTo(769);
    EXPECT_EQ(pool.GetBubbleCount(), 3u);
    std::vector<void*> sorted = elements;
    std::sort(sorted.begin(), sorted.end());
    for (size_t i = 1; i < sorted.size(); ++i) {
        ASSERT_GE(static_cast<char*>(sorted[i]) - static_cast<char*>(sorted[i - 1]), 20);
    }

    testing::internal::CaptureStdout();
    EXPECT_EQ(pool.Allocate(24), nullptr);
    EXPECT_TRUE(
        testing::internal::GetCapturedStdout().starts_with("requested larger amount than block size!"));
    EXPECT_EQ(pool.GetAllocatedCount(), 769);

    pool.Deallocate(nullptr);
    pool.Deallocate(elements[3]);
    pool.Deallocate(elements[5]);
    EXPECT_EQ(pool.GetAllocatedCount(), 767);
    EXPECT_EQ(pool.AllocateElement(), elements[5]);
    EXPECT_EQ(pool.AllocateElement(), elements[3]);

    pool.DeallocateAll();
    EXPECT_NE(pool.AllocateElement(), nullptr);
    EXPECT_EQ(pool.GetAllocatedCount(), 1);
}
