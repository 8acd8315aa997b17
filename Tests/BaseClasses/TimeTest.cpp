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

static int CountStepsOfFrame(float timeScale) {
    TimeManager& time = GetTimeManager();
    time.SetTimeScale(timeScale);
    time.Update();
    int steps = 0;
    while (time.StepFixedTime()) ++steps;
    return steps;
}

TEST_F(TimeTest, FixedStepsResumeAtOnceAfterTimeHasRunBackwards) {
    GetTimeManager().SetCaptureFramerate(20);
    CountStepsOfFrame(1);
    EXPECT_EQ(CountStepsOfFrame(-50), 0);
    EXPECT_EQ(CountStepsOfFrame(1), 2);
}

TEST_F(TimeTest, SlowMotionWithShorterStepsTakesNoMoreStepsAFrame) {
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(30);
    CountStepsOfFrame(1);
    for (const float scale : {0.5f, 0.1f, 0.01f, 0.001f, 0.0f}) {
        // The frames end at different parts of a step.
        for (int frame = 0; frame < 7; ++frame) {
            time.SetFixedDeltaTime(0.02f * scale);
            EXPECT_LE(CountStepsOfFrame(scale), 2) << scale;
            time.SetFixedDeltaTime(0.02f);
            EXPECT_LE(CountStepsOfFrame(1), 2) << scale;
        }
    }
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
