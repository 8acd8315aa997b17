#include <algorithm>

#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"

// AnimationState: playing what another player's state plays.
//
// Reports come in order but not evenly, and the other player's clock, frames and pauses are his own. So the
// events that are sent here depend on the reported times alone. Between two reports the state only moves on.

PlaybackReport AnimationState::GetReport() const {
    // While a clip is held at its end, the time goes on. Once it has turned round there, only m_SentUpTo is
    // right.
    const bool isHeld = WrapTime(m_Time, m_Range, m_WrapMode) == m_SentUpTo;
    const bool isStopped = !m_IsEnabled && m_HasJumped;
    const double time = isStopped ? m_StoppedAt : isHeld ? m_Time : m_SentUpTo;
    return {m_IsEnabled, m_Weight, static_cast<float>(time)};
}

// Sends the events on the way, in either direction.
void AnimationState::PassTo(double time, Animation& animation) {
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
    const auto way = static_cast<float>(GetEventPosition() - m_SentUpTo);
    if (way != 0) m_EffectiveSpeed = std::copysign(m_EffectiveSpeed, way);
    SendPassedEvents(animation);
}

// There a clip takes its last pose in the next update, and stops by itself.
bool AnimationState::IsAtEnd() const {
    const TimeRange played = GetPlayedRange();
    return m_EffectiveSpeed < 0 ? m_Time <= played.start : m_Time >= played.end;
}

void AnimationState::StartWhereReported(double time, double step, double longestStep) {
    const auto isNear = [=](double a, double b) { return std::abs(a - b) <= step; };
    const bool wasAtEitherEnd =
        isNear(m_StoppedAt, 0) || (!IsRepeating() && isNear(m_StoppedAt, m_Range.end));
    const double sinceStop = m_EffectiveSpeed < 0 ? m_StoppedAt - time : time - m_StoppedAt;
    const bool goesOn = !wasAtEitherEnd && sinceStop >= 0 && sinceStop <= longestStep;
    // Perhaps only the other player's script has turned the clip round, to play it from its end.
    const bool mayBeBackward = m_EffectiveSpeed < 0 || (!IsRepeating() && !isNear(time, 0));
    const bool isAtEnd = mayBeBackward && isNear(time, m_Range.end);
    JumpTo(goesOn ? m_StoppedAt : isAtEnd ? m_Range.end : std::abs(time) <= longestStep ? 0 : time);
    m_HasJumped = !goesOn;
    SetEnabled(true);
}

// A remote call may have started the clip here as well, a moment before the reports tell of it. It may even
// have ended.
bool AnimationState::IsAheadOfReports(double wayBack, double sinceStart, double step) const {
    constexpr double kMoment = 0.5;  // seconds
    const bool isOwnPlay =
        m_FollowsUntil == 0 && GetTimeManager().GetCurrentTime() - m_LastUpdateTime < kMoment;
    const bool hasEnded =
        !m_IsEnabled && !IsRepeating() && m_StoppedAt >= m_Range.end && wayBack < sinceStart;
    return isOwnPlay && (m_IsEnabled || hasEnded) && wayBack > 0 && wayBack <= step;
}

void AnimationState::Follow(const PlaybackReport& report, double interval, Animation& animation) {
    constexpr double kPatience = 3;       // seconds without a report, after which the state plays by itself
    constexpr double kLongestStep = 0.5;  // seconds of the clip. Longer ones are jumps.

    if (!report.isEnabled && m_FollowsUntil == 0) {
        if (m_IsEnabled && IsAtEnd()) return;
        // This player may have started it himself.
        Stop();
        m_StoppedAt = report.time;
        m_Weight = report.weight;
        return;
    }

    const double time = IsRepeating() ? report.time : WrapTime(report.time, m_Range, m_WrapMode);
    const double speed = std::max(std::abs(m_EffectiveSpeed), 1.0f);
    const double step = interval * speed, longestStep = kLongestStep * speed;
    const double direction = std::copysign(1.0, m_EffectiveSpeed);
    const double start = direction < 0 ? m_Range.end : 0;
    const double last = m_IsEnabled ? m_SentUpTo : m_StoppedAt;
    const double sinceStart = (time - start) * direction, wayBack = (last - time) * direction;
    if (IsAheadOfReports(wayBack, sinceStart, step)) {
        m_Weight = report.weight;
        return;
    }
    const auto isFarFrom = [=](double other) { return std::abs(time - other) > longestStep; };
    if (!m_IsEnabled) {
        StartWhereReported(time, step, longestStep);
    } else if (wayBack > 0 && sinceStart >= 0 &&
               sinceStart <= std::max(step, std::min(wayBack, longestStep))) {
        // Until it was rewound it went on, often to an event of its own that has rewound it.
        PassTo(m_SentUpTo + std::max(step - sinceStart, 0.0) * direction, animation);
        if (!IsOwned()) return;
        JumpTo(start);
    } else if (isFarFrom(m_SentUpTo) && isFarFrom(GetEventPosition())) {
        JumpTo(time);
    }
    PassTo(report.time, animation);
    if (!IsOwned()) return;

    m_FollowsUntil = report.isEnabled ? GetTimeManager().GetCurrentTime() + kPatience : 0;
    if (!report.isEnabled && IsAtEnd()) return;
    if (!report.isEnabled) Stop();
    m_Weight = report.weight;
}
