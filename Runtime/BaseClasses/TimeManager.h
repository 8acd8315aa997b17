#pragma once

#include <algorithm>

#include "Runtime/BaseClasses/GameManager.h"

// The game's time, in seconds. The dynamic time follows the real clock, scaled; the fixed time catches up
// with it in equal steps. The current time is the fixed one inside the fixed-step loop, and the dynamic one
// elsewhere.
class TimeManager : public GlobalGameManager {
    ENGINE_CLASS(TimeManager, GlobalGameManager, 5)
    ENGINE_FIELDS

    explicit TimeManager(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;

    // Call once per frame.
    virtual void Update();
    // Returns whether another fixed step is due, and if so makes its time the current one.
    bool StepFixedTime();
    void ResetTime();
    // The next frame advances by a fixed amount, however long the pause was.
    void ResyncAfterPause() { m_Resynchronize = true; }
    void DidLoadLevel() { m_LevelOffset = -m_Dynamic.time; }

    void SetTime(double time);
    void SetTimeScale(float scale);
    void SetFixedDeltaTime(float delta);
    void SetMaximumDeltaTime(float delta);
    void SetCaptureFramerate(int32_t framesPerSecond) { m_CaptureFramerate = framesPerSecond; }

    double GetCurrentTime() const { return m_Current.time; }
    // When a level starts, the fixed time still has to catch up with its beginning.
    double GetTimeSinceLevelLoad() const { return std::max(0.0, m_Current.time + m_LevelOffset); }
    float GetDeltaTime() const { return m_Current.delta; }
    float GetInverseDeltaTime() const { return m_Current.inverseDelta; }
    float GetSmoothDeltaTime() const { return m_Current.smoothDelta; }
    double GetFixedTime() const { return m_Fixed.time; }
    float GetFixedDeltaTime() const { return m_Fixed.delta; }
    float GetMaximumDeltaTime() const { return m_MaximumDelta; }
    float GetTimeScale() const { return m_TimeScaleInUse; }
    int32_t GetFrameCount() const { return m_FrameCount; }
    int32_t GetRenderedFrameCount() const { return m_RenderedFrameCount; }
    int32_t GetCaptureFramerate() const { return m_CaptureFramerate; }
    double GetRealtimeSinceStartup() const;
    bool IsUsingFixedTime() const { return m_IsFixedStepActive; }

 private:
    struct TimeRecord {
        double time = 0;
        double previousTime = 0;
        float delta = 0;
        float smoothDelta = 0;
        float inverseDelta = 0;

        void AdvanceTo(double newTime, float newDelta);
    };

    void UpdateFromClock();

    TimeRecord m_Fixed;
    TimeRecord m_Dynamic;
    TimeRecord m_Current;

    bool m_IsFirstFrame = true;
    bool m_Resynchronize = true;
    bool m_IsFirstFixedStep = true;
    bool m_IsFixedStepActive = false;
    int32_t m_FrameCount = 0;
    int32_t m_RenderedFrameCount = 0;
    int32_t m_CaptureFramerate = 0;

    // Readings of the real clock: at the dynamic time 0, and at the last reset.
    double m_ZeroTime = 0;
    double m_RealZeroTime = 0;
    double m_LevelOffset = 0;

    float m_TimeScaleInUse = 1;
    float m_MaximumDelta = 1.0f / 3;

    float m_FixedTimestep = 0.02f;
    float m_MaximumTimestep = 1.0f / 3;
    float m_TimeScale = 1;
};

TimeManager& GetTimeManager();
