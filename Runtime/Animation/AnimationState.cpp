#include "Runtime/Animation/AnimationState.h"

#include <algorithm>

#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"

AnimationState::AnimationState(const std::string& name, AnimationClip* clip, double now, WrapMode wrapMode)
    : m_Name(name),
      m_Clip(clip),
      m_ClipUserNode(this),
      m_Range{0, 0},
      m_AnimatedRange{0, 0},
      m_LastUpdateTime(now),
      m_WrapMode(wrapMode) {
    if (clip) {
        clip->GetUserList().Append(m_ClipUserNode);
        ReadClipRanges();
    }
    m_WrappedTime = WrapTime(0, m_Range, m_WrapMode);
    m_SentUpTo = GetEventPosition();
}

void AnimationState::OnReleased() {
    m_Clip = nullptr;
    m_ClipUserNode.Unlink();
    m_MixingTransforms.clear();
    m_Name.clear();
    m_CurveSlots.reset();
}

void AnimationState::ReadClipRanges() {
    m_Range = m_Clip->GetRange();
    m_AnimatedRange = m_Clip->GetAnimatedRange();
}

void AnimationState::OnClipChanged(AnimationClip* clip, IntrusiveList<AnimationState>& users) {
    for (AnimationState& state : users) {
        state.m_HaveBindingsChanged = true;
        if (clip) {
            state.ReadClipRanges();
        } else {
            state.m_Clip = nullptr;
            state.m_ClipUserNode.Unlink();
        }
    }
}

void AnimationState::RestartClock() {
    // The frame's time lies after the fixed steps that are still to come in it.
    const TimeManager& time = GetTimeManager();
    m_LastUpdateTime = m_UsesFixedSteps ? time.GetFixedTime() : time.GetCurrentTime();
}

void AnimationState::SetEnabled(bool enabled) {
    if (enabled && !m_IsEnabled) RestartClock();
    if (!enabled && m_IsEnabled) m_ReportedTime = GetEventPosition();
    m_IsEnabled = enabled;
}

void AnimationState::Stop() {
    if (m_IsEnabled && m_IsQueuedCopy) m_ShouldBeRemoved = true;
    SetEnabled(false);
    JumpTo(0);
    m_IsFading = m_StopWhenFaded = m_IsFadingOut = false;
}

// In double precision: a state may have repeated its clip for hours.
float AnimationState::WrapTime(double time, const TimeRange& range, WrapMode mode) {
    const double start = range.start, length = range.end - start;
    double wrapped = time;
    if (time < range.start || time > range.end) {
        if (mode == kWrapLoop) wrapped = start + Repeat(time - start, length);
        if (mode == kWrapPingPong) wrapped = start + PingPong(time - start, length);
        if (mode == kWrapOnce || mode == kWrapClampForever) wrapped = time > range.end ? range.end : start;
    }
    return static_cast<float>(wrapped);
}

void AnimationState::SetTime(double time) {
    // A script that sets the time in each frame, to that of a slider or a clock, only takes back what the
    // state has advanced by itself. Those events have been sent.
    const bool isTakenBack = std::abs(time - m_Time) <= m_LastAdvance + kCurveEpsilon;
    if (!m_IsEnabled || !isTakenBack) return JumpTo(time);
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
}

void AnimationState::JumpTo(double time) {
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
    m_SentUpTo = GetEventPosition();
    m_HasJumped = true;
    m_FollowsUntil = 0;
}

void AnimationState::SetWrapMode(WrapMode mode) {
    const double lead = m_SentUpTo - GetEventPosition();
    m_WrapMode = mode;
    m_SentUpTo = GetEventPosition() + lead;
}

void AnimationState::Synchronize(double time, float effectiveSpeed) {
    m_EffectiveSpeed = effectiveSpeed;
    SetTime(time);
}

bool AnimationState::IsRepeating() const {
    return (m_WrapMode == kWrapLoop || m_WrapMode == kWrapPingPong) && m_Range.end > m_Range.start;
}

void AnimationState::BecomeQueuedCopyOf(const AnimationState& state) {
    m_IsQueuedCopy = true;
    m_Layer = state.m_Layer;
    m_MixingTransforms = state.m_MixingTransforms;
    m_CurveSlots = state.m_CurveSlots;
    // The shared slots may be missing or stale, and the original may be removed before they are rebuilt.
    m_HaveBindingsChanged = state.m_HaveBindingsChanged;
}

void AnimationState::SetWeightImmediate(float weight) {
    m_Weight = weight;
    m_IsFading = m_StopWhenFaded = m_IsFadingOut = false;
}

void AnimationState::SetWeightTarget(float target, float length, bool stopWhenDone) {
    constexpr float kInstantSpeed = 1000;  // weight per second
    const float speed =
        length >= kShortestFade ? (target - m_Weight) / length : (target - m_Weight) * kInstantSpeed;
    const bool isUnderWay = m_IsFading && std::abs(m_WeightTarget - target) < kNegligibleWeight;
    if (!isUnderWay || std::abs(m_FadeSpeed) <= std::abs(speed)) m_FadeSpeed = speed;
    // Without a speed the fade would never end.
    if (std::abs(m_FadeSpeed) < kNegligibleWeight) m_FadeSpeed = kInstantSpeed;
    m_WeightTarget = target;
    m_IsFading = true;
    m_StopWhenFaded = stopWhenDone;
    m_IsFadingOut = false;
}

void AnimationState::AddMixingTransform(const Transform* transform, bool recursive) {
    m_MixingTransforms.emplace(transform ? transform->GetInstanceID() : 0, recursive);
    m_HaveBindingsChanged = true;
}

bool AnimationState::ShouldMixTransform(const Transform& transform) const {
    if (m_MixingTransforms.empty()) return true;
    for (const Transform* level = &transform; level; level = level->GetParent()) {
        const auto found = m_MixingTransforms.find(level->GetInstanceID());
        const bool isRecursive = found != m_MixingTransforms.end() && found->second;
        if (isRecursive || (found != m_MixingTransforms.end() && level == &transform)) return true;
    }
    return false;
}

bool AnimationState::UpdateTime(double now, Animation& animation) {
    const float elapsed = static_cast<float>(now - m_LastUpdateTime);
    m_LastUpdateTime = now;
    const float advance = elapsed * m_EffectiveSpeed;
    m_LastAdvance = std::abs(advance);
    // The time is updated before events are sent, because their receivers may set it.
    m_Time += advance;
    m_WrappedTime = WrapTime(IsRepeating() ? m_Time : m_WrappedTime + advance, m_Range, m_WrapMode);
    if (now < m_FollowsUntil) return false;  // The reports tell which events are passed.
    SendPassedEvents(animation);
    if (!IsOwned() || !m_IsEnabled) return false;

    EndByItself(elapsed, animation);
    return IsOwned() && m_IsEnabled && UpdateFade(elapsed);
}

TimeRange AnimationState::GetPlayedRange() const {
    constexpr float kForever = std::numeric_limits<float>::infinity();
    if (m_WrapMode == kWrapOnce) return m_Range;
    return m_WrapMode == kWrapDefault ? m_AnimatedRange : TimeRange{-kForever, kForever};
}

void AnimationState::EndByItself(float elapsed, Animation& animation) {
    const TimeRange played = GetPlayedRange();
    const bool isForward = m_EffectiveSpeed > 0, isBackward = m_EffectiveSpeed < 0;
    // A clip that is shorter than its fades would otherwise fade out from the start, and never show.
    const float fadeOutLength = std::min(m_FadeOutLength, GetLength() / 2);
    const bool isNearEnd = (isForward && m_Time > played.end - fadeOutLength) ||
                           (isBackward && m_Time < played.start + fadeOutLength);
    // A fade-out also goes on after a script has rewound the clip, whose end is then not due.
    if (!isNearEnd) return;
    if (!m_IsFadingOut) {
        m_WasInterrupted = m_IsFading && m_StopWhenFaded;
        // Backwards the fade-out lasts until the clip is at its start.
        const double timeToStart = (played.start - m_Time) / m_EffectiveSpeed;
        SetWeightTarget(0, isForward ? fadeOutLength : static_cast<float>(timeToStart) + elapsed, true);
        m_IsFadingOut = true;
    }
    // Forwards it does not follow the state's speed, so it may be over before the clip is. That still ends
    // with its last events and its last pose: a door must not stay ajar.
    if (!m_WasInterrupted && IsFadeOverAfter(elapsed)) {
        m_WrappedTime = isForward ? played.end : played.start;
        SendPassedEvents(animation);
    }
}

void AnimationState::SendPassedEvents(Animation& animation) {
    const bool isForward = m_EffectiveSpeed >= 0;
    const double now = GetEventPosition();
    // False for a time that is not a number.
    const bool hasAdvanced = isForward ? now >= m_SentUpTo : now <= m_SentUpTo;
    if (!m_Clip || !hasAdvanced) return;
    const double from = std::exchange(m_SentUpTo, now);
    const bool includesFrom = std::exchange(m_HasJumped, false);
    if (IsRepeating()) {
        SendRepeatedEvents(from, now, includesFrom, animation);
    } else {
        SendEvents(from, now, includesFrom, animation);
    }
}

void AnimationState::SendRepeatedEvents(double from, double to, bool includesFrom, Animation& animation) {
    constexpr int kMaxPassCount = 100;    // for clips that are next to nothing long
    constexpr double kLongestUpdate = 1;  // second
    const bool isForward = m_EffectiveSpeed >= 0;
    const double start = m_Range.start, end = m_Range.end, length = end - start;
    // Who comes into view again after a minute does not take the steps of that minute at once.
    if (std::abs(to - from) > std::max(length, kLongestUpdate * std::abs(m_EffectiveSpeed)))
        from = isForward ? to - length : to + length;
    // A time between two passes through the clip belongs to the one that it begins.
    const auto getPass = [=](double time) {
        const double passCount = (time - start) / length;
        return isForward ? std::floor(passCount) : std::ceil(passCount) - 1;
    };
    const double lastPass = getPass(to);
    double pass = getPass(from), time = from - pass * length;
    for (int i = 0; i < kMaxPassCount; ++i) {
        const bool isLast = pass == lastPass;
        const double passEnd = isForward ? end : start, until = isLast ? to - pass * length : passEnd;
        const bool isReturning = m_WrapMode == kWrapPingPong && std::fmod(pass, 2) != 0;
        const auto getClipTime = [=](double passTime) {
            return isReturning ? start + end - passTime : passTime;
        };
        if (!SendEvents(getClipTime(time), getClipTime(until), includesFrom, animation) || isLast) return;
        pass += isForward ? 1 : -1;
        time = isForward ? start : end;
        includesFrom = true;
    }
}

bool AnimationState::SendEvents(double from, double to, bool includesFrom, Animation& animation) {
    // A copy, because receivers may add events to the clip.
    std::vector<AnimationEvent> passed;
    const auto [first, last] = std::minmax(from, to);
    for (const AnimationEvent& event : m_Clip->GetEvents())
        if (event.time >= first && event.time <= last && (includesFrom || event.time != from))
            passed.push_back(event);
    if (to < from) std::ranges::reverse(passed);
    for (const AnimationEvent& event : passed) {
        InvokeAnimationEvent(event, *this, animation);
        if (!m_Clip || m_HasJumped) return false;
    }
    return true;
}

// Rounding must not leave a state one more frame with a weight that is too small to be sampled: it would then
// end without its last pose.
bool AnimationState::IsFadeOverAfter(float elapsed) const {
    const float weight = m_Weight + elapsed * m_FadeSpeed;
    return m_FadeSpeed > 0 ? weight > m_WeightTarget - kNegligibleWeight
                           : weight < m_WeightTarget + kNegligibleWeight;
}

bool AnimationState::UpdateFade(float elapsed) {
    if (!m_IsFading) return false;
    if (!IsFadeOverAfter(elapsed)) {
        m_Weight += elapsed * m_FadeSpeed;
        return false;
    }
    m_StopSampleWeight = std::exchange(m_Weight, m_WeightTarget);
    m_IsFading = m_IsFadingOut = false;
    if (!m_StopWhenFaded) return false;
    m_StopSampleTime = m_WrappedTime;
    Stop();
    return true;
}

AnimationState::LastSample::LastSample(AnimationState& state)
    : m_State(state), m_WrappedTime(state.m_WrappedTime), m_Weight(state.m_Weight) {
    state.m_WrappedTime = state.m_StopSampleTime;
    state.m_Weight = state.m_StopSampleWeight;
    state.m_IsEnabled = state.m_IsLastSample = true;
}

AnimationState::LastSample::~LastSample() {
    m_State.m_WrappedTime = m_WrappedTime;
    m_State.m_Weight = m_Weight;
    m_State.m_IsEnabled = m_State.m_IsLastSample = false;
}
