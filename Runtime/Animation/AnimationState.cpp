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
    if (enabled && !m_IsEnabled) {
        RestartClock();
        // What a trigger or a physics step starts has passed its first event by the next update.
        LocateEventCursor();
    }
    m_IsEnabled = enabled;
}

void AnimationState::Stop() {
    if (m_IsEnabled && m_IsQueuedCopy) m_ShouldBeRemoved = true;
    m_IsEnabled = false;
    SetTime(0);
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
    m_Time = time;
    m_WrappedTime = WrapTime(time, m_Range, m_WrapMode);
    ForgetEventCursor();
}

void AnimationState::SetSpeed(float speed) {
    // Standing still counts as forward here as everywhere, so that a pause loses no event.
    if ((speed >= 0) != (m_EffectiveSpeed >= 0)) ForgetEventCursor();
    m_Speed = m_EffectiveSpeed = speed;
}

void AnimationState::Synchronize(double time, float effectiveSpeed) {
    // States that are in step differ by rounding errors only. Correcting those could move a state across the
    // end of its loop without sending the events on the way.
    constexpr double kInStepTolerance = 0.001;  // seconds
    const bool isInStep = std::abs(time - m_Time) < kInStepTolerance;
    const bool reverses = (effectiveSpeed >= 0) != (m_EffectiveSpeed >= 0);
    m_EffectiveSpeed = effectiveSpeed;
    if (isInStep && !reverses) return;
    SetTime(time);
    LocateEventCursor();
}

void AnimationState::ForgetEventCursor() {
    m_EventCursor = kCursorUnknown;
    ++m_JumpCount;
}

void AnimationState::LocateEventCursor() {
    if (m_Clip && m_EventCursor == kCursorUnknown)
        m_EventCursor = FindEvent(m_WrappedTime, IsMovingForward());
}

double AnimationState::GetPingPongLeg(double time) const {
    const double start = m_Range.start, length = m_Range.end - start;
    return length > 0 ? std::floor((time - start) / length) : 0;
}

bool AnimationState::IsMovingForward() const {
    const bool isOnReturnLeg = m_WrapMode == kWrapPingPong && std::fmod(GetPingPongLeg(m_Time), 2) != 0;
    return (m_EffectiveSpeed >= 0) != isOnReturnLeg;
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
    const double oldTime = m_Time;
    m_Time += advance;

    // The time is updated before events are sent, because their receivers may set it.
    const float newTime = m_WrappedTime + advance;
    if (m_WrapMode == kWrapPingPong) {
        AdvancePingPong(oldTime, animation);
    } else if (newTime < m_Range.start || newTime > m_Range.end) {
        AdvanceBeyondClip(newTime, animation);
    } else {
        m_WrappedTime = newTime;
        FireEvents(newTime, m_EffectiveSpeed >= 0, animation);
    }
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
        FireEvents(m_WrappedTime, isForward, animation);
    }
}

void AnimationState::AdvancePingPong(double oldTime, Animation& animation) {
    m_WrappedTime = WrapTime(m_Time, m_Range, m_WrapMode);
    if (!(m_Range.end > m_Range.start)) return;
    const bool isForward = IsMovingForward();
    if (GetPingPongLeg(m_Time) == GetPingPongLeg(oldTime)) {
        FireEvents(m_WrappedTime, isForward, animation);
    } else {
        FireEventsAround(!isForward, isForward, animation);
    }
}

void AnimationState::AdvanceBeyondClip(float newTime, Animation& animation) {
    const bool isAtEnd = newTime > m_Range.end;
    const float length = m_Range.end - m_Range.start;
    m_WrappedTime = WrapTime(newTime, m_Range, m_WrapMode);
    if (m_WrapMode == kWrapLoop && length > 0) {
        // Correct the rounding drift, unless the exact time has not wrapped yet: all events would be sent
        // again.
        const float exactTime = WrapTime(m_Time, m_Range, m_WrapMode);
        if (std::abs(exactTime - m_WrappedTime) < length / 2) m_WrappedTime = exactTime;
        FireEventsAround(isAtEnd, isAtEnd, animation);
        return;
    }
    if (FireEvents(isAtEnd ? m_Range.end : m_Range.start, isAtEnd, animation)) m_EventCursor = kNoEventsLeft;
}

void AnimationState::FireEventsAround(bool isAtEnd, bool continuesForward, Animation& animation) {
    if (!FireEvents(isAtEnd ? m_Range.end : m_Range.start, isAtEnd, animation)) return;
    m_EventCursor = continuesForward ? 0 : GetEventCount() - 1;
    FireEvents(m_WrappedTime, continuesForward, animation);
}

int32_t AnimationState::GetEventCount() const {
    return m_Clip ? static_cast<int32_t>(m_Clip->GetEvents().size()) : 0;
}

// The first event at or after the time, or backwards the last one at or before it.
int32_t AnimationState::FindEvent(float time, bool isForward) const {
    const std::vector<AnimationEvent>& events = m_Clip->GetEvents();
    const auto isNotYet = [=](const AnimationEvent& event) {
        return isForward ? event.time < time : event.time <= time;
    };
    const auto border = std::partition_point(events.begin(), events.end(), isNotYet);
    if (isForward && border != events.end()) return static_cast<int32_t>(border - events.begin());
    if (!isForward && border != events.begin()) return static_cast<int32_t>(border - events.begin()) - 1;
    return kNoEventsLeft;
}

bool AnimationState::FireEvents(float time, bool isForward, Animation& animation) {
    if (GetEventCount() == 0) return true;
    if (m_EventCursor == kCursorUnknown) m_EventCursor = FindEvent(time, isForward);
    while (m_EventCursor >= 0 && m_EventCursor < GetEventCount()) {
        const AnimationEvent& event = m_Clip->GetEvents()[static_cast<size_t>(m_EventCursor)];
        if (isForward ? event.time > time : event.time < time) break;
        m_EventCursor += isForward ? 1 : -1;
        if (m_EventCursor < 0) m_EventCursor = kNoEventsLeft;
        const uint32_t jumpCount = m_JumpCount;
        InvokeAnimationEvent(event, *this, animation);
        // A receiver that stops the clip and plays it again has also located the cursor anew.
        if (!m_Clip || m_JumpCount != jumpCount) return false;
    }
    return true;
}

// The cursor stays on its event, unless the new one comes before that and has not been passed yet.
void AnimationState::DidInsertEvent(int32_t index) {
    const bool isPassed = m_Clip->GetEvents()[static_cast<size_t>(index)].time <= m_WrappedTime;
    if (index < m_EventCursor || (index == m_EventCursor && isPassed)) ++m_EventCursor;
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
