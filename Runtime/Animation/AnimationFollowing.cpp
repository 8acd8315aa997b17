#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"

// AnimationState: playing what another player's state plays.
//
// Between two reports the state moves on by itself, but only reports tell which events are passed: the other
// player's clock, frames and pauses are his own.

// Reports come 15 times a second, and up to a frame later. In seconds.
static constexpr double kReportInterval = 0.11;
// In seconds of the clip. A fast clip of a player who stutters goes almost as far between two reports, and
// what leaps further was sent there by a script.
static constexpr double kLongestStep = 1;

static bool IsStep(double from, double to) {
    return std::abs(to - from) < kLongestStep;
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
    const double start = direction < 0 ? m_Range.end : 0;
    const double previous = std::exchange(m_ReportedTime, report.time);
    const double step = (report.time - previous) * direction;
    const double sinceStart = (report.time - start) * direction;
    // Speeds are not reported. A step back tells that the clip was rewound, if it leads near to the start, or
    // else that it plays in the other direction.
    const bool isStepBack = wasFollowing && step < 0;
    const bool isRewound = isStepBack && sinceStart >= 0 && sinceStart < std::max(-step, kReportInterval);
    const bool hasTurned = isStepBack && !isRewound;

    if (wasFollowing && m_HasJumped && step != 0) {
        // Its first report came too late to tell in which direction it plays, and so where it has begun.
        const double begin = hasTurned ? m_Range.end - start : start;
        if (IsStep(begin, report.time)) JumpTo(begin);
    }
    if (isRewound || (wasFollowing && !report.isEnabled)) {
        // A clip that was rewound went on until then. Its owner may have been ahead by half an interval.
        const double reached =
            isRewound ? m_Time + (kReportInterval / 2 - sinceStart) * direction : report.time;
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

    if (hasTurned) m_EffectiveSpeed = -m_EffectiveSpeed;
    // It also goes on after a pause, or if a remote call has started it here a moment before.
    const bool goesOn =
        m_IsEnabled && !isRewound && (IsStep(m_Time, report.time) || (wasFollowing && IsStep(step, 0)));
    // Or else it has just begun, or goes on from where it was stopped. If neither shows, the next report
    // tells.
    const auto isShort = [](double way) { return way >= 0 && way < kReportInterval; };
    const bool isClear = goesOn || isShort(sinceStart) || isShort(step);
    if (!goesOn) JumpTo(isShort(sinceStart) ? start : isClear ? previous : report.time);
    SetEnabled(true);
    SetWeightImmediate(report.weight);
    m_FollowsUntil = now + kPatience;
    if (isClear) PassTo(report.time, animation);
}
