#include "Runtime/Utilities/Thread.h"

#include <gtest/gtest.h>

static void* WaitForQuit(void* thread) {
    while (!static_cast<Thread*>(thread)->IsQuitRequested()) Thread::Sleep(0.001);
    return nullptr;
}

TEST(Thread, QuitsWhenAskedAndCanRunAgain) {
    testing::internal::CaptureStdout();
    {
        Thread thread;
        for (int run = 0; run < 2; ++run) {
            thread.Run(WaitForQuit, &thread);
            EXPECT_TRUE(thread.IsRunning());
            thread.WaitForExit();
            EXPECT_FALSE(thread.IsRunning());
        }
        thread.Run([](void*) -> void* { return nullptr; }, nullptr);
        while (thread.IsRunning()) Thread::Sleep(0.001);
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
}

TEST(Thread, OneThatStillRunsIsReportedAndDetached) {
    static std::atomic<bool> mayEnd = false;
    testing::internal::CaptureStdout();
    {
        Thread thread;
        thread.Run(
            [](void*) -> void* {
                while (!mayEnd) Thread::Sleep(0.001);
                return nullptr;
            },
            nullptr);
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "***Thread was not cleaned up!***\n");
    mayEnd = true;
}
