#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"

// AnimationState: playing what another player's state plays.
//
// Between two reports the state moves on by itself, but only reports tell which events are passed: the other
// player's clock, frames and pauses are his own.

// The way of a state between two reports, in seconds. They come 15 times a second, but a player may stutter.
static constexpr double kStep = 0.1;
static constexpr double kLongestStep = 0.3;
// A clip that has just begun is first reported within this time, in seconds, unless its player stutters.
static constexpr double kFirstReport = 0.15;

static bool IsStep(double from, double to) {
    return std::abs(to - from) < kLongestStep;
}

// A clip that has just begun is reported a step after its start or, if it plays backwards, before its end.
static double FindStart(double time, double clipEnd, bool isBackward) {
    const double start = isBackward || !IsStep(0, time) ? clipEnd : 0;
    return IsStep(start, time) ? start : time;
}

double AnimationState::GetReportedTime() const {
    if (!m_IsEnabled) return m_ReportedTime;
    // A server passes on what it was told, and not what the state has made of it since then.
    return m_FollowsUntil == 0 ? m_Time : m_SentUpTo;
}

void AnimationState::PassTo(double time, Animation& animation) {
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
    SendPassedEvents(animation);
}

void AnimationState::Follow(const PlaybackReport& report, Animation& animation) {
    constexpr double kPatience = 2;  // seconds without a report, after which the state is its own again
    const double now = GetTimeManager().GetCurrentTime();
    const bool wasFollowing = now <= std::exchange(m_FollowsUntil, 0) && m_IsEnabled;
    // The reports of an earlier run may have turned it round.
    if (!m_IsEnabled) m_EffectiveSpeed = m_Speed;
    const int direction = m_EffectiveSpeed < 0 ? -1 : 1;
    const double step = (report.time - std::exchange(m_ReportedTime, report.time)) * direction;
    const double sinceStart = (report.time - (direction < 0 ? m_Range.end : 0)) * direction;
    // Speeds are not reported. A step back tells that the clip was rewound, if it leads near to the start, or
    // else that it plays in the other direction.
    const bool hasTurned = wasFollowing && step < 0;
    const bool isRewound = hasTurned && sinceStart >= 0 && sinceStart < std::max(-step, kFirstReport);

    if (isRewound || (wasFollowing && !report.isEnabled)) {
        // A clip that was rewound went on until then. Its owner may have been ahead by half a step.
        const double reached = isRewound ? m_Time + (kStep / 2 - sinceStart) * direction : report.time;
        const double end = direction < 0 ? GetPlayedRange().start : GetPlayedRange().end;
        const bool hasEnded = (end - reached) * direction < kReportPrecision;
        PassTo(hasEnded ? end : reached, animation);
        if (!IsOwned()) return;
        if (hasEnded && !report.isEnabled) {
            // The next update takes its last pose, and stops it.
            m_FollowsUntil = now;
            return;
        }
    }
    if (!report.isEnabled) {
        Stop();
        m_Weight = report.weight;
        return;
    }

    if (hasTurned && !isRewound) m_EffectiveSpeed = -m_EffectiveSpeed;
    // It also goes on after a pause, or if a remote call has started it here a moment before.
    const bool goesOn = IsStep(m_Time, report.time) || (wasFollowing && IsStep(step, 0));
    if (!m_IsEnabled || isRewound || !goesOn)
        JumpTo(FindStart(report.time, m_Range.end, m_EffectiveSpeed < 0));
    SetEnabled(true);
    SetWeightImmediate(report.weight);
    m_FollowsUntil = now + kPatience;
    PassTo(report.time, animation);
}
