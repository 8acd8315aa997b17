#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"

// AnimationState: playing what another player's state plays.
//
// Between two reports the state moves on by itself, but only reports tell which events are passed: the other
// player's clock, frames and pauses are his own. Speeds are not reported: in which direction a clip plays
// shows in the way from one report to the next.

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

int AnimationState::GetDirection() const {
    return m_EffectiveSpeed < 0 ? -1 : 1;
}

// The end of the clip from which the state plays.
double AnimationState::GetStart() const {
    return m_EffectiveSpeed < 0 ? m_Range.end : 0;
}

// Where a clip has begun that is first reported at `time`: at its start, or where it was stopped before. This
// is `time` itself if neither is near. Then the next report tells.
double AnimationState::FindBeginning(double stoppedAt, double time) const {
    for (const double beginning : {GetStart(), stoppedAt}) {
        const double way = (time - beginning) * GetDirection();
        if (way >= 0 && way < kReportInterval) return beginning;
    }
    return time;
}

void AnimationState::PassTo(double time, Animation& animation) {
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
    SendPassedEvents(animation);
}

// Returns true if the clip was not stopped on its way but has ended.
bool AnimationState::PassToStop(double time, Animation& animation) {
    const double end = m_EffectiveSpeed < 0 ? GetPlayedRange().start : GetPlayedRange().end;
    const bool hasEnded = (end - time) * GetDirection() < kReportPrecision;
    PassTo(hasEnded ? end : time, animation);
    return hasEnded;
}

void AnimationState::Follow(const PlaybackReport& report, Animation& animation) {
    constexpr double kPatience = 2;  // seconds without a report, after which the state is its own again
    const double now = GetTimeManager().GetCurrentTime();
    const double previous = std::exchange(m_ReportedTime, report.time);
    // A remote call may have started it here a moment before.
    bool goesOn = m_IsEnabled && IsStep(m_Time, report.time);

    if (m_IsEnabled && now <= m_FollowsUntil) {
        const int direction = GetDirection();
        const double step = (report.time - previous) * direction;
        const double sinceStart = (report.time - GetStart()) * direction;
        // A step back leads near to the start if the clip was rewound. Or else it has turned, or it has ended
        // after it was faded out beyond its end.
        const bool isStepBack = step < 0;
        const bool isRewound = isStepBack && sinceStart >= 0 && sinceStart < std::max(-step, kReportInterval);
        if (isStepBack && !isRewound && report.isEnabled) m_EffectiveSpeed = -m_EffectiveSpeed;
        // While the other player paused, the state ran ahead.
        goesOn = !isRewound && (goesOn || IsStep(previous, report.time));
        // Only now shows where it had begun: see FindBeginning.
        if (m_HasJumped && IsStep(GetStart(), report.time)) JumpTo(GetStart());

        if (isRewound) {
            // Before it began anew it went on. Its owner may have been ahead by half an interval.
            PassToStop(m_Time + (kReportInterval / 2 - sinceStart) * direction, animation);
        } else if (!report.isEnabled && PassToStop(report.time, animation)) {
            // The next update takes its last pose, and stops it, unless it begins anew before.
            m_FollowsUntil = now;
            return;
        }
        if (!IsOwned()) return;
    }

    if (!report.isEnabled) {
        Stop();
        m_Weight = report.weight;
        return;
    }
    // The reports of an earlier run may have turned it round.
    if (!m_IsEnabled) m_EffectiveSpeed = m_Speed;
    if (!goesOn) {
        const double beginning = FindBeginning(previous, report.time);
        JumpTo(beginning);
        goesOn = beginning != report.time;
    }
    SetEnabled(true);
    SetWeightImmediate(report.weight);
    m_FollowsUntil = now + kPatience;
    if (goesOn) PassTo(report.time, animation);
}
