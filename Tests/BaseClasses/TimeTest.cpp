#include <cmath>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Tests/BaseClasses/EngineFixture.h"

using TimeTest = EngineTest;

TEST_F(TimeTest, SettingsThatWouldStopTheClockForGoodAreRefused) {
    TimeManager& time = GetTimeManager();
    for (const float scale : {NAN, INFINITY, -INFINITY, -1e30f}) {
        time.SetTimeScale(scale);
        EXPECT_EQ(time.GetTimeScale(), 1) << scale;
    }
    time.SetFixedDeltaTime(NAN);
    time.SetMaximumDeltaTime(NAN);
    EXPECT_EQ(time.GetFixedDeltaTime(), 0.02f);
    EXPECT_EQ(time.GetMaximumDeltaTime(), 1.0f / 3);
}

TEST_F(TimeTest, FixedStepsResumeAtOnceAfterTimeHasRunBackwards) {
    TimeManager& time = GetTimeManager();
    const auto countSteps = [&](float scale) {
        time.SetTimeScale(scale);
        time.Update();
        int steps = 0;
        while (time.StepFixedTime()) ++steps;
        return steps;
    };
    time.SetCaptureFramerate(20);
    countSteps(1);
    EXPECT_EQ(countSteps(-50), 0);
    EXPECT_EQ(countSteps(1), 2);
}

TEST_F(TimeTest, NoFixedStepLiesBeforeTheLevel) {
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(20);
    time.Update();
    time.DidLoadLevel();
    const double start = time.GetCurrentTime();
    ASSERT_TRUE(time.StepFixedTime());
    EXPECT_LT(time.GetCurrentTime(), start);
    EXPECT_EQ(time.GetTimeSinceLevelLoad(), 0);
}
