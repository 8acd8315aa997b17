#include "Runtime/BaseClasses/TimeManager.h"

#include <algorithm>
#include <cmath>

#include "Platform/Clock.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(TimeManager)

// Times are in seconds. The first frame after a reset or a pause advances by kResyncDelta.
constexpr float kResyncDelta = 0.02f;
constexpr float kLongestFrame = 1.0f / 3;
constexpr double kShortestFrame = 0.00001;
constexpr float kShortestFixedStep = 0.0001f;
constexpr float kLongestFixedStep = 10;
constexpr float kTimeScaleLimit = 100;

TimeManager& GetTimeManager() {
    return *static_cast<TimeManager*>(GetManagerBySlot(kTimeManagerSlot));
}

TimeManager::TimeManager(ObjectCreationMode mode) : GlobalGameManager(mode) {
    ResetTime();
}

// NaN is replaced by the fallback.
static float ClampFixedDelta(float delta, float fallback) {
    return std::isnan(delta) ? fallback : std::clamp(delta, kShortestFixedStep, kLongestFixedStep);
}

// A fixed step that is longer than the longest frame wins over it. NaN gives the longest frame.
static float ClampMaximumDelta(float delta, float fixedDelta) {
    return std::max(std::fmin(delta, kLongestFrame), fixedDelta);
}

// Time may run backwards, but not so fast that one frame leaves the clock without precision.
static bool CheckTimeScale(float scale) {
    if (std::abs(scale) < kTimeScaleLimit) return true;
    ReportError("Time.timeScale is out of range. Needs to be between 0.01 and 100.");
    return false;
}

void TimeManager::ResetTime() {
    m_TimeScaleInUse = m_TimeScale;
    m_MaximumDelta = m_MaximumTimestep;
    m_Fixed = {.delta = m_FixedTimestep, .smoothDelta = m_FixedTimestep, .inverseDelta = 1 / m_FixedTimestep};
    m_Dynamic = {.delta = kResyncDelta, .inverseDelta = 1 / kResyncDelta};
    m_Current = m_Dynamic;
    m_FrameCount = 0;
    m_RenderedFrameCount = 0;
    m_CaptureFramerate = 0;
    m_IsFirstFrame = true;
    m_Resynchronize = true;
    m_IsFirstFixedStep = true;
    m_LevelOffset = 0;
    m_ZeroTime = m_RealZeroTime = Platform::ClockSeconds();
}

void TimeManager::TimeRecord::AdvanceTo(double newTime, float newDelta) {
    previousTime = time;
    time = newTime;
    delta = newDelta;
    inverseDelta = newDelta > 0.00001f ? 1 / newDelta : 1;
    smoothDelta = smoothDelta == 0 ? newDelta : smoothDelta * 0.8f + newDelta * 0.2f;
}

void TimeManager::SetTime(double time) {
    m_Dynamic.AdvanceTo(time, static_cast<float>(time - m_Dynamic.time));
    m_Current = m_Dynamic;
    m_ZeroTime = Platform::ClockSeconds() - time;
}

void TimeManager::Update() {
    ++m_FrameCount;
    ++m_RenderedFrameCount;
    if (m_CaptureFramerate > 0) {
        SetTime(m_Dynamic.time + static_cast<double>(m_TimeScaleInUse) / m_CaptureFramerate);
    } else if (m_IsFirstFrame) {
        m_IsFirstFrame = false;
    } else if (m_Resynchronize) {
        m_Resynchronize = false;
        SetTime(m_Dynamic.time + m_TimeScaleInUse * kResyncDelta);
    } else {
        UpdateFromClock();
    }
}

void TimeManager::UpdateFromClock() {
    const double now = Platform::ClockSeconds() - m_ZeroTime;
    const double elapsed = now - m_Dynamic.time;
    if (elapsed > m_MaximumDelta) {
        // Time beyond the longest frame is dropped.
        SetTime(m_Dynamic.time + static_cast<double>(m_MaximumDelta) * m_TimeScaleInUse);
    } else if (elapsed < kShortestFrame) {
        SetTime(m_Dynamic.time + kShortestFrame);
    } else if (std::abs(m_TimeScaleInUse - 1) < 0.000001f) {
        m_Dynamic.AdvanceTo(now, static_cast<float>(elapsed));
        m_Current = m_Dynamic;
    } else {
        SetTime(m_Dynamic.time + m_TimeScaleInUse * elapsed);
    }
}

bool TimeManager::StepFixedTime() {
    // After time has run backwards, there would be no step until it has caught up again.
    m_Fixed.time = std::min(m_Fixed.time, m_Dynamic.time);
    const double next = m_Fixed.time + m_Fixed.delta;
    m_IsFixedStepActive = next <= m_Dynamic.time || m_IsFirstFixedStep;
    if (m_IsFixedStepActive) {
        m_Fixed.previousTime = m_Fixed.time;
        if (!m_IsFirstFixedStep) m_Fixed.time = next;
        m_IsFirstFixedStep = false;
    }
    m_Current = m_IsFixedStepActive ? m_Fixed : m_Dynamic;
    return m_IsFixedStepActive;
}

void TimeManager::OnDataReady(DataReadyMode) {
    if (!CheckTimeScale(m_TimeScale)) m_TimeScale = 1;
    m_TimeScaleInUse = m_TimeScale;
    m_FixedTimestep = ClampFixedDelta(m_FixedTimestep, m_Fixed.delta);
    m_Fixed.delta = m_Fixed.smoothDelta = m_FixedTimestep;
    m_Fixed.inverseDelta = 1 / m_FixedTimestep;
    m_MaximumTimestep = ClampMaximumDelta(m_MaximumTimestep, m_FixedTimestep);
    m_MaximumDelta = m_MaximumTimestep;
}

void TimeManager::SetTimeScale(float scale) {
    if (!CheckTimeScale(scale)) return;
    m_TimeScaleInUse = scale;
    MarkChanged();
}

void TimeManager::SetFixedDeltaTime(float delta) {
    delta = ClampFixedDelta(delta, m_Fixed.delta);
    // What is left stays the same part of a step. If it stayed the same time, the next frame would make up
    // for it in many short steps: up to 200 when a game is paused with steps of 0. Longer steps give back
    // what shorter ones leave out, or physics would fall behind the game; but never so much that time runs
    // backwards.
    const double left = m_Dynamic.time - m_Fixed.time;
    m_Fixed.time = m_Dynamic.time - std::min(left * delta / m_Fixed.delta, std::max<double>(left, delta));
    m_Fixed.delta = m_Fixed.smoothDelta = delta;
    m_Fixed.inverseDelta = 1 / m_Fixed.delta;
    m_MaximumDelta = ClampMaximumDelta(m_MaximumDelta, m_Fixed.delta);
}

void TimeManager::SetMaximumDeltaTime(float delta) {
    m_MaximumDelta = ClampMaximumDelta(delta, m_Fixed.delta);
}

double TimeManager::GetRealtimeSinceStartup() const {
    return Platform::ClockSeconds() - m_RealZeroTime;
}

template <class Context>
void TimeManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_FixedTimestep, "Fixed Timestep", kMetaSetting);
    transfer.Transfer(m_MaximumTimestep, "Maximum Allowed Timestep", kMetaSetting);
    transfer.Transfer(m_TimeScale, "m_TimeScale", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(TimeManager)
