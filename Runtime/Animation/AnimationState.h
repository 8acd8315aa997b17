#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "Runtime/Animation/BlendWeights.h"
#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Mono/RefCounted.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Animation;
class AnimationClip;
class AnimationState;
class Transform;

enum AnimationBlendMode : int32_t { kBlend = 0, kAdditive = 1 };

// Shorter fades happen at once. In seconds.
constexpr float kShortestFade = 0.001f;

// What a network view tells other players of a state.
struct PlaybackReport {
    AnimationState* state;
    bool isEnabled;
    float weight;
    float time;  // where the state is or, once it has stopped, how far it came
};

// Weights and times that have changed by less since the last report are not reported.
constexpr float kReportPrecision = 0.01f;

// The playback state of one clip in one animation: time, speed, weight and fades. Times are in seconds.
class AnimationState : public RefCounted {
 public:
    AnimationState(const std::string& name, AnimationClip* clip, double now, WrapMode wrapMode);

    const std::string& GetName() const { return m_Name; }
    void SetName(const std::string& name) { m_Name = name; }
    // Null after the clip was destroyed.
    AnimationClip* GetClip() const { return m_Clip; }

    bool IsEnabled() const { return m_IsEnabled; }
    void SetEnabled(bool enabled);
    // Rewinds and disables the state. The weight is unchanged.
    void Stop();

    // Not wrapped: it keeps growing while the clip repeats.
    double GetTime() const { return m_Time; }
    void SetTime(double time);
    // Whatever lies between is not played. The events at the new time are still to come.
    void JumpTo(double time);
    // The time within the clip.
    float GetWrappedTime() const { return m_WrappedTime; }
    WrapMode GetWrapMode() const { return m_WrapMode; }
    void SetWrapMode(WrapMode mode);
    float GetLength() const { return m_Range.end; }

    float GetSpeed() const { return m_Speed; }
    void SetSpeed(float speed) { m_Speed = m_EffectiveSpeed = speed; }
    // Normalised times and speeds are measured in clip lengths.
    double GetNormalizedTime() const { return m_Time / GetLength(); }
    void SetNormalizedTime(double time) { SetTime(time * GetLength()); }
    float GetNormalizedSpeed() const { return m_Speed / GetLength(); }
    void SetNormalizedSpeed(float speed) { SetSpeed(speed * GetLength()); }
    // Brings the state in step with its layer. GetSpeed is unaffected.
    void Synchronize(double time, float effectiveSpeed);

    // See PlaybackReport::time.
    double GetReportedTime() const;
    // Plays on as another player does. While his reports come, they alone say which events are passed, and
    // when the clip ends. Event receivers may release the state.
    void Follow(const PlaybackReport& report, Animation& animation);

    // Higher layers take their share of the pose first.
    int32_t GetLayer() const { return m_Layer; }
    void SetLayer(int32_t layer) { m_Layer = layer; }
    AnimationBlendMode GetBlendMode() const { return m_BlendMode; }
    void SetBlendMode(AnimationBlendMode mode) { m_BlendMode = mode; }

    float GetWeight() const { return m_Weight; }
    // A running fade continues from the new weight.
    void SetWeight(float weight) { m_Weight = weight; }
    void SetWeightImmediate(float weight);
    // Fades to the target over `length` seconds. Of two fades to the same target the faster one wins.
    void SetWeightTarget(float target, float length, bool stopWhenDone);
    // The length of the fade-out at the end of a clip that does not repeat.
    void SetFadeOutLength(float length) { m_FadeOutLength = length; }

    // Restricts the state to the added transforms, and with `recursive` to their descendants too. Null
    // matches no transform. A state without mixing transforms animates all.
    void AddMixingTransform(const Transform* transform, bool recursive);
    bool ShouldMixTransform(const Transform& transform) const;

    // Time that passed before this call does not count.
    void RestartClock();
    // Whether the state advances before each physics step in place of once a frame.
    void SetUsesFixedSteps(bool usesFixedSteps) { m_UsesFixedSteps = usesFixedSteps; }
    // Advances to `now` and sends the events on the way. Returns true if the state has faded out and stopped.
    // Event receivers may release the state: check IsOwned afterwards.
    bool UpdateTime(double now, Animation& animation);
    bool ShouldSample() const { return m_Clip && m_IsEnabled && m_Weight > kNegligibleWeight; }
    bool IsLastSample() const { return m_IsLastSample; }

    // A queued copy is removed once it has played and stopped.
    void BecomeQueuedCopyOf(const AnimationState& state);
    bool IsQueuedCopy() const { return m_IsQueuedCopy; }
    // Other players know what a queued copy plays as its original's.
    void TakeOverReport(const AnimationState& copy) { m_ReportedTime = copy.m_ReportedTime; }
    bool ShouldBeRemoved() const { return m_ShouldBeRemoved; }

    // While this exists, a state that has just stopped is sampled once more, as it was when it stopped.
    class LastSample {
     public:
        explicit LastSample(AnimationState& state);
        ~LastSample();
        LastSample(const LastSample&) = delete;

     private:
        AnimationState& m_State;
        float m_WrappedTime;
        float m_Weight;
    };

    // The clip's curve for each of the animation's bindings; null for bindings that the state does not drive.
    using CurveSlots = std::vector<const void*>;
    void SetCurveSlots(std::shared_ptr<const CurveSlots> slots) { m_CurveSlots = std::move(slots); }
    bool DrivesBinding(size_t binding) const { return (*m_CurveSlots)[binding] != nullptr; }
    template <class T>
    const AnimationCurve<T>* GetCurve(size_t binding) const {
        return static_cast<const AnimationCurve<T>*>((*m_CurveSlots)[binding]);
    }

    // Whether the curves or mixing transforms have changed since the last call.
    bool TakeBindingsChanged() { return std::exchange(m_HaveBindingsChanged, false); }

    // Called by AnimationClip; see SetClipChangedCallback.
    static void OnClipChanged(AnimationClip* clip, IntrusiveList<AnimationState>& users);

    static float WrapTime(double time, const TimeRange& range, WrapMode mode);

 private:
    void OnReleased() override;
    void ReadClipRanges();

    bool IsRepeating() const;
    // The time by which events are sent: m_Time if the clip repeats. Where it is clamped it may be turned
    // round at its end, long after m_Time has passed that.
    double GetEventPosition() const { return IsRepeating() ? m_Time : m_WrappedTime; }
    // Sends the events between m_SentUpTo and the current position, once for each time that the clip passes
    // them.
    void SendPassedEvents(Animation& animation);
    void SendRepeatedEvents(double from, double to, bool includesFrom, Animation& animation);
    // Takes times within the clip. Returns false if a receiver has set the state's time or released the
    // state.
    bool SendEvents(double from, double to, bool includesFrom, Animation& animation);
    // AnimationFollowing.cpp
    int GetDirection() const;
    double GetStart() const;
    double FindBeginning(double stoppedAt, double time) const;
    void PassTo(double time, Animation& animation);
    bool PassToStop(double time, Animation& animation);
    // The time during which the state plays, on the scale of m_Time. It ends by itself when it leaves it.
    TimeRange GetPlayedRange() const;
    // Starts the fade-out by which a state ends, and sends its last events when that is over.
    void EndByItself(float elapsed, Animation& animation);
    bool IsFadeOverAfter(float elapsed) const;
    bool UpdateFade(float elapsed);

    std::string m_Name;
    AnimationClip* m_Clip;
    IntrusiveListNode<AnimationState> m_ClipUserNode;
    TimeRange m_Range;
    TimeRange m_AnimatedRange;

    bool m_IsEnabled = false;
    bool m_UsesFixedSteps = false;
    bool m_IsLastSample = false;
    bool m_IsQueuedCopy = false;
    bool m_ShouldBeRemoved = false;
    bool m_HaveBindingsChanged = true;

    double m_Time = 0;
    double m_LastUpdateTime;
    float m_WrappedTime = 0;
    float m_StopSampleTime = 0;
    float m_StopSampleWeight = 0;
    float m_Speed = 1;
    float m_EffectiveSpeed = 1;
    WrapMode m_WrapMode;
    float m_LastAdvance = 0;  // by which the last update has moved the state

    double m_SentUpTo;        // the position up to which events have been sent
    bool m_HasJumped = true;  // to that position: its own events are still to come

    double m_FollowsUntil = 0;  // 0 while no other player tells what the state plays
    double m_ReportedTime = 0;  // by his last report or, once the state has stopped, how far it came

    int32_t m_Layer = 0;
    AnimationBlendMode m_BlendMode = kBlend;

    float m_Weight = 0;
    float m_WeightTarget = 0;
    float m_FadeSpeed = 0;  // weight per second
    float m_FadeOutLength = 0;
    bool m_IsFading = false;
    bool m_StopWhenFaded = false;
    bool m_IsFadingOut = false;     // the automatic fade at the clip's end
    bool m_WasInterrupted = false;  // another state was replacing this one when that fade began

    std::map<InstanceID, bool> m_MixingTransforms;  // the value says whether it is recursive
    std::shared_ptr<const CurveSlots> m_CurveSlots;
};
