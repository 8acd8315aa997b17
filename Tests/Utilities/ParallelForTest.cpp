#include "Runtime/Utilities/ParallelFor.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

TEST(ParallelFor, MakesEachCallOnce) {
    for (size_t round = 0; round < 2000; ++round) {
        std::vector<int> calls(round % 20);
        ParallelFor(calls.size(), 1, [&](size_t i) {
            ++calls[i];
            // Lets the other threads come in while some calls are left, and also when none are.
            std::this_thread::yield();
        });
        ASSERT_EQ(std::ranges::count(calls, 1), calls.size()) << "in round " << round;
    }
}

// The moment in which a thread may come in too late is short, so it takes many rounds to see one.
TEST(ParallelFor, KeepsThreadsThatComeLateOutOfTheNextWork) {
    std::atomic<int> wrongCalls = 0;
    for (int round = 0; round < 300'000; ++round) {
        const size_t count = round % 2 == 0 ? 40 : 2;
        ParallelFor(count, 1, [&, count](size_t i) {
            if (i >= count) ++wrongCalls;
        });
    }
    EXPECT_EQ(wrongCalls, 0);
}
