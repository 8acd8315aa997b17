#include "Runtime/Utilities/ParallelFor.h"

#include <gtest/gtest.h>

#include <algorithm>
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
