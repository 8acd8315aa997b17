#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "Runtime/Animation/AnimationEvent.h"
#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Utilities/IntrusiveList.h"

class MonoScript;

// The rotation, position or scale of the transform at a path below the animated one.
template <class T>
struct TransformCurve {
    static constexpr const char* kTypeName =
        std::is_same_v<T, Quaternionf> ? "QuaternionCurve" : "Vector3Curve";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(curve, "curve");
        transfer.Transfer(path, "path");
    }

    std::string path;
    AnimationCurve<T> curve;
};
using QuaternionCurve = TransformCurve<Quaternionf>;
using Vector3Curve = TransformCurve<Vector3f>;

// Animates a float or bool field of the component of that class at the path.
struct FloatCurve {
    static constexpr const char* kTypeName = "FloatCurve";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(curve, "curve");
        transfer.Transfer(attribute, "attribute");
        transfer.Transfer(path, "path");
        transfer.Transfer(classID, "classID");
        transfer.Transfer(script, "script");
    }

    std::string path;
    std::string attribute;
    ClassID classID = 0;
    PPtr<MonoScript> script;  // for components that are scripts
    AnimationCurve<float> curve;
};

// Curves for the properties of a game object and its descendants, and events. Any number of animation states
// may play a clip.
class AnimationClip : public NamedObject {
    ENGINE_CLASS(AnimationClip, NamedObject, 74)
    ENGINE_FIELDS

    using NamedObject::NamedObject;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;

    // Sets a property's curve; null removes it. Transform rotations, positions and scales are set one
    // component at a time ("m_LocalPosition.x") and removed as a whole ("m_LocalPosition").
    void SetCurve(const std::string& relativePath, ClassID classID, PPtr<MonoScript> script,
                  const std::string& propertyName, const AnimationCurve<float>* curve);
    void ClearCurves();
    void EnsureQuaternionContinuity();
    // Inserts the event before any others with the same time.
    void AddEvent(const AnimationEvent& event);
    // Crops all curves and events to a range of frames and shifts it to time 0. A loop frame repeats the
    // first frame at the end.
    void ClipAnimation(int32_t firstFrame, int32_t lastFrame, bool addLoopFrame);

    // From the first key or event to the last. Both ranges are [0, 0] for an empty clip.
    TimeRange GetRange() const;
    // The range outside of which no value changes; infinite where a curve repeats.
    TimeRange GetAnimatedRange() const;
    float GetLength() const { return GetRange().end; }
    // The frame rate at which the clip was authored.
    float GetSampleRate() const { return m_SampleRate; }

    const std::vector<QuaternionCurve>& GetRotationCurves() const { return m_RotationCurves; }
    const std::vector<Vector3Curve>& GetPositionCurves() const { return m_PositionCurves; }
    const std::vector<Vector3Curve>& GetScaleCurves() const { return m_ScaleCurves; }
    const std::vector<FloatCurve>& GetFloatCurves() const { return m_FloatCurves; }
    // Sorted by time.
    const std::vector<AnimationEvent>& GetEvents() const { return m_Events; }

    // The callback notifies the states that play this clip of changes, and with a null clip of its
    // destruction.
    using UserList = IntrusiveList<AnimationState>;
    using ClipChangedCallback = void (*)(AnimationClip* clip, UserList& users);
    static void SetClipChangedCallback(ClipChangedCallback callback) { s_ClipChangedCallback = callback; }
    UserList& GetUserList() { return m_UserList; }

 private:
    static constexpr float kDefaultSampleRate = 60;

    struct TransformChannel;
    template <class T>
    bool SetTransformCurve(std::vector<TransformCurve<T>>& curves, const TransformChannel& channel,
                           const std::string& path, const std::string& propertyName,
                           const AnimationCurve<float>* curve);
    bool SetFloatCurve(const FloatCurve& property, const AnimationCurve<float>* curve);
    template <class GetCurveRange>
    TimeRange UniteRanges(GetCurveRange getCurveRange) const;
    void CropEvents(int32_t firstFrame, int32_t lastFrame, float start);
    void RepairData();
    void NotifyUsers(AnimationClip* clip);
    void DidChange();

    static ClipChangedCallback s_ClipChangedCallback;

    UserList m_UserList;
    float m_SampleRate = kDefaultSampleRate;
    std::vector<QuaternionCurve> m_RotationCurves;
    std::vector<Vector3Curve> m_PositionCurves;
    std::vector<Vector3Curve> m_ScaleCurves;
    std::vector<FloatCurve> m_FloatCurves;
    std::vector<AnimationEvent> m_Events;
};
