#include "Runtime/Animation/AnimationClip.h"

#include <algorithm>

#include "Runtime/Animation/CurveBuilding.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/MonoScript.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(AnimationClip)

AnimationClip::ClipChangedCallback AnimationClip::s_ClipChangedCallback = nullptr;

void AnimationClip::Withdraw() {
    NotifyUsers(nullptr);
    Super::Withdraw();
}

void AnimationClip::OnDataReady(DataReadyMode) {
    NotifyUsers(this);
}

void AnimationClip::NotifyUsers(AnimationClip* clip) {
    if (s_ClipChangedCallback) s_ClipChangedCallback(clip, m_UserList);
}

void AnimationClip::DidChange() {
    NotifyUsers(this);
    MarkChanged();
}

// Rotation, position or scale, with the names that scripts use for it.
struct AnimationClip::TransformChannel {
    const char* name;
    const char* shortName;
    const char* description;  // for error messages

    bool IsNamedBy(const std::string& propertyName) const {
        return StartsWith(propertyName, name) || StartsWith(propertyName, shortName);
    }
};

template <class T>
bool AnimationClip::SetTransformCurve(std::vector<TransformCurve<T>>& curves, const TransformChannel& channel,
                                      const std::string& path, const std::string& propertyName,
                                      const AnimationCurve<float>* curve) {
    auto found = std::find_if(curves.begin(), curves.end(),
                              [&](const TransformCurve<T>& candidate) { return candidate.path == path; });
    if (!curve) {
        if (propertyName != channel.name && propertyName != channel.shortName) {
            ReportError(std::string("Can't remove individual ") + channel.description + " curve " +
                            propertyName + " you must remove the entire animation curve with " +
                            channel.name + ".",
                        this);
            return false;
        }
        if (found == curves.end()) return false;
        curves.erase(found);
        return true;
    }

    if (found == curves.end()) {
        found = curves.insert(curves.end(), TransformCurve<T>{.path = path, .curve = {}});
        found->curve.SetPreInfinity(curve->GetPreInfinity());
        found->curve.SetPostInfinity(curve->GetPostInfinity());
    }
    const size_t component = std::string_view("xyzw").find(propertyName.back());
    if (component < Components<T>().size()) {
        CombineCurve(*curve, component, found->curve);
    } else {
        ReportError("Can't assign curve because " + propertyName + " is not a valid Transform property.",
                    this);
    }
    return true;
}

bool AnimationClip::SetFloatCurve(const FloatCurve& property, const AnimationCurve<float>* curve) {
    auto found = std::find_if(m_FloatCurves.begin(), m_FloatCurves.end(), [&](const FloatCurve& candidate) {
        return candidate.classID == property.classID && candidate.path == property.path &&
               candidate.attribute == property.attribute && candidate.script == property.script;
    });
    if (!curve) {
        if (found == m_FloatCurves.end()) return false;
        m_FloatCurves.erase(found);
        return true;
    }
    if (found == m_FloatCurves.end()) found = m_FloatCurves.insert(m_FloatCurves.end(), property);
    found->curve = *curve;
    return true;
}

void AnimationClip::SetCurve(const std::string& relativePath, ClassID classID, PPtr<MonoScript> script,
                             const std::string& propertyName, const AnimationCurve<float>* curve) {
    static constexpr TransformChannel rotation = {"m_LocalRotation", "localRotation", "animation rotation"};
    static constexpr TransformChannel position = {"m_LocalPosition", "localPosition", "position animation"};
    static constexpr TransformChannel scale = {"m_LocalScale", "localScale", "scale animation"};

    const bool isTransform = classID == Transform::kClassID;
    bool hasChanged;
    if (isTransform && rotation.IsNamedBy(propertyName)) {
        hasChanged = SetTransformCurve(m_RotationCurves, rotation, relativePath, propertyName, curve);
    } else if (isTransform && position.IsNamedBy(propertyName)) {
        hasChanged = SetTransformCurve(m_PositionCurves, position, relativePath, propertyName, curve);
    } else if (isTransform && scale.IsNamedBy(propertyName)) {
        hasChanged = SetTransformCurve(m_ScaleCurves, scale, relativePath, propertyName, curve);
    } else {
        hasChanged = SetFloatCurve({relativePath, propertyName, classID, script, {}}, curve);
    }
    if (hasChanged) DidChange();
}

void AnimationClip::ClearCurves() {
    m_RotationCurves.clear();
    m_PositionCurves.clear();
    m_ScaleCurves.clear();
    m_FloatCurves.clear();
    DidChange();
}

void AnimationClip::EnsureQuaternionContinuity() {
    for (QuaternionCurve& rotation : m_RotationCurves) rotation.curve.EnsureQuaternionContinuity();
    DidChange();
}

void AnimationClip::AddEvent(const AnimationEvent& event) {
    if (!std::isfinite(event.time)) {
        ReportError("The event " + event.functionName + " cannot be added to the clip " + GetName() +
                        ": its time is " + FormatString("%g", event.time) + ".",
                    this);
        return;
    }
    const auto isEarlier = [](const AnimationEvent& other, float time) { return other.time < time; };
    const auto place = std::lower_bound(m_Events.begin(), m_Events.end(), event.time, isEarlier);
    m_Events.insert(place, event);
    NotifyUsers(this);
}

void AnimationClip::CropEvents(int32_t firstFrame, int32_t lastFrame, float start) {
    const auto isOutside = [=, this](const AnimationEvent& event) {
        const int32_t frame = RoundfToInt(event.time * m_SampleRate);
        return frame < firstFrame || frame > lastFrame;
    };
    const float end = static_cast<float>(lastFrame) / m_SampleRate;
    std::erase_if(m_Events, isOutside);
    for (AnimationEvent& event : m_Events) event.time = std::min(std::max(event.time, start), end) - start;
}

void AnimationClip::ClipAnimation(int32_t firstFrame, int32_t lastFrame, bool addLoopFrame) {
    const auto [first, last] = std::minmax(firstFrame, lastFrame);
    int64_t frameCount = int64_t{last} - first + 1;
    if (frameCount > std::numeric_limits<int32_t>::max()) {
        // The whole clip, however long it is.
        const TimeRange range = GetRange();
        frameCount =
            int64_t{RoundfToInt(range.end * m_SampleRate)} - RoundfToInt(range.start * m_SampleRate) + 1;
    }
    // The range may begin before the clip does.
    const float start = std::max(static_cast<float>(first) / m_SampleRate, GetRange().start);
    CropEvents(first, last, start);
    const auto clipCurve = [&, first = first, last = last](auto& curve) {
        CropCurve(curve, first, last, m_SampleRate, start);
        curve.SetPreInfinity(kWrapClampForever);
        curve.SetPostInfinity(kWrapClampForever);
        if (addLoopFrame) AddLoopFrame(curve, frameCount, m_SampleRate);
    };
    for (QuaternionCurve& rotation : m_RotationCurves) {
        clipCurve(rotation.curve);
        if (addLoopFrame) FixLoopQuaternionSign(rotation.curve);
    }
    for (Vector3Curve& position : m_PositionCurves) clipCurve(position.curve);
    for (Vector3Curve& scale : m_ScaleCurves) clipCurve(scale.curve);
    for (FloatCurve& property : m_FloatCurves) clipCurve(property.curve);
}

template <class GetCurveRange>
TimeRange AnimationClip::UniteRanges(GetCurveRange getCurveRange) const {
    TimeRange range;
    for (const QuaternionCurve& rotation : m_RotationCurves) range.Include(getCurveRange(rotation.curve));
    for (const Vector3Curve& position : m_PositionCurves) range.Include(getCurveRange(position.curve));
    for (const Vector3Curve& scale : m_ScaleCurves) range.Include(getCurveRange(scale.curve));
    for (const FloatCurve& property : m_FloatCurves) range.Include(getCurveRange(property.curve));
    if (!m_Events.empty()) range.Include({m_Events.front().time, m_Events.back().time});
    return range.start <= range.end ? range : TimeRange{0, 0};
}

TimeRange AnimationClip::GetRange() const {
    return UniteRanges([](const auto& curve) { return curve.GetRange(); });
}

TimeRange AnimationClip::GetAnimatedRange() const {
    return UniteRanges([](const auto& curve) { return curve.GetAnimatedRange(); });
}

// Also frees spare capacity, because clips are numerous and long-lived.
void AnimationClip::RepairData() {
    if (!(m_SampleRate > 0)) m_SampleRate = kDefaultSampleRate;
    std::erase_if(m_Events, [](const AnimationEvent& event) { return !std::isfinite(event.time); });
    std::stable_sort(m_Events.begin(), m_Events.end(),
                     [](const AnimationEvent& a, const AnimationEvent& b) { return a.time < b.time; });
    m_RotationCurves.shrink_to_fit();
    m_PositionCurves.shrink_to_fit();
    m_ScaleCurves.shrink_to_fit();
    m_FloatCurves.shrink_to_fit();
    m_Events.shrink_to_fit();
}

template <class Context>
void AnimationClip::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_RotationCurves, "m_RotationCurves", kMetaInternal);
    transfer.Transfer(m_PositionCurves, "m_PositionCurves", kMetaInternal);
    transfer.Transfer(m_ScaleCurves, "m_ScaleCurves", kMetaInternal);
    transfer.Transfer(m_FloatCurves, "m_FloatCurves", kMetaInternal);
    transfer.Transfer(m_SampleRate, "m_SampleRate");
    transfer.Transfer(m_Events, "m_Events", kMetaInternal);
    if constexpr (Context::kIsReading) RepairData();
}
IMPLEMENT_ENGINE_FIELDS(AnimationClip)
