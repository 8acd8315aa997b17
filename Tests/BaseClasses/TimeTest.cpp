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

TEST_F(TimeTest, SlowMotionWithShorterStepsTakesAsManyStepsAFrame) {
    TimeManager& time = GetTimeManager();
    time.SetCaptureFramerate(30);
    CountStepsOfFrame(1);
    for (const float scale : {0.5f, 0.1f, 0.01f, 0.005f, 0.0f}) {
        const double start = time.GetCurrentTime();
        double physics = 0;
        // The frames end at different parts of a step.
        for (int frame = 0; frame < 30; ++frame) {
            for (const float speed : {scale, 1.0f}) {
                time.SetFixedDeltaTime(0.02f * speed);
                const int steps = CountStepsOfFrame(speed);
                EXPECT_LE(steps, 2) << scale;
                physics += steps * time.GetFixedDeltaTime();
            }
        }
        EXPECT_NEAR(physics, time.GetCurrentTime() - start, 0.021) << scale;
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
