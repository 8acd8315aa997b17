#include "Runtime/Animation/CurveBuilding.h"

#include <algorithm>

// Keys closer than this are treated as one. In seconds.
static constexpr float kSameTime = 0.002f;

static bool IsSameTime(float a, float b) {
    return std::abs(a - b) < kSameTime;
}

template <class T>
static void SetComponent(T& value, size_t component, float number) {
    Components<T> components = std::bit_cast<Components<T>>(value);
    components[component] = number;
    value = std::bit_cast<T>(components);
}

template <class T>
static void SetComponent(Keyframe<T>& key, size_t component, const Keyframe<float>& source) {
    SetComponent(key.value, component, source.value);
    SetComponent(key.inSlope, component, source.inSlope);
    SetComponent(key.outSlope, component, source.outSlope);
}

// The curve's value and slopes at a time. `hint` is the left key of the segment used last.
template <class T>
static Keyframe<T> GetKeyAtTime(const AnimationCurve<T>& curve, float time, int32_t& hint) {
    if (curve.GetKeyCount() == 1) return curve.GetKey(0);
    hint = curve.FindIndexForSampling(hint, time);
    const Keyframe<T>& left = curve.GetKey(hint);
    const Keyframe<T>& right = curve.GetKey(hint + 1);
    if (IsSameTime(time, left.time)) return left;
    if (IsSameTime(time, right.time)) return right;
    return InterpolateKeyframe(left, right, time);
}

// Adds a key to the target wherever only the source has one.
template <class T>
static void AddKeysAtTimesOf(const AnimationCurve<float>& source, AnimationCurve<T>& target) {
    int32_t hint = 0;
    for (const Keyframe<float>& sourceKey : source.GetKeys()) {
        Keyframe<T> key = GetKeyAtTime(target, sourceKey.time, hint);
        const bool isThereAlready = target.GetKeyCount() > 1 && key.time != sourceKey.time;
        key.time = sourceKey.time;
        if (!isThereAlready && target.AddKey(key) != -1) hint = 0;
    }
}

template <class T>
void CombineCurve(const AnimationCurve<float>& source, size_t component, AnimationCurve<T>& target) {
    if (source.GetKeyCount() == 0) return;
    std::vector<Keyframe<T>> keys;
    if (target.GetKeyCount() == 0) {
        for (const Keyframe<float>& sourceKey : source.GetKeys())
            SetComponent(keys.emplace_back(Keyframe<T>{.time = sourceKey.time}), component, sourceKey);
    } else {
        AddKeysAtTimesOf(source, target);
        keys = target.GetKeys();
        int32_t hint = 0;
        for (Keyframe<T>& key : keys) SetComponent(key, component, GetKeyAtTime(source, key.time, hint));
    }
    target.SetKeys(std::move(keys));
}

template <class T>
static std::vector<Keyframe<T>> GetKeysOfFrames(const AnimationCurve<T>& curve, int32_t first, int32_t last,
                                                float sampleRate) {
    const auto isAtFrame = [&](int32_t index, int32_t frame) {
        return RoundfToInt(curve.GetKey(index).time * sampleRate) == frame;
    };
    const auto interpolateAt = [&](int32_t frame) {
        return curve.InterpolateKeyAtTime(static_cast<float>(frame) / sampleRate);
    };
    // Beyond 2^24 a float cannot hold every frame number, and the search by frame may find nothing.
    const auto findKeyBefore = [&](int32_t frame) {
        return curve.FindIndexForSampling(0, static_cast<float>(frame) / sampleRate);
    };
    int32_t firstKey = curve.FindFirstKeyAtOrAfterFrame(first, sampleRate);
    if (firstKey < 0) firstKey = findKeyBefore(first) + 1;
    int32_t lastKey = curve.FindLastKeyAtOrBeforeFrame(last, sampleRate);
    if (lastKey < 0) lastKey = findKeyBefore(last);
    std::vector<Keyframe<T>> keys;
    if (!isAtFrame(firstKey, first)) keys.push_back(interpolateAt(first));
    for (int32_t i = firstKey; i <= lastKey; ++i) keys.push_back(curve.GetKey(i));
    if (!isAtFrame(lastKey, last)) keys.push_back(interpolateAt(last));
    return keys;
}

template <class T>
void CropCurve(AnimationCurve<T>& curve, int32_t firstFrame, int32_t lastFrame, float sampleRate,
               float start) {
    std::vector<Keyframe<T>> keys;
    if (curve.GetKeyCount() >= 2) {
        const TimeRange range = curve.GetRange();
        const int32_t curveStart = RoundfToInt(range.start * sampleRate);
        const int32_t curveEnd = RoundfToInt(range.end * sampleRate);
        const int32_t first = std::clamp(firstFrame, curveStart, curveEnd);
        const int32_t last = std::clamp(lastFrame, curveStart, curveEnd);
        if (first != last) keys = GetKeysOfFrames(curve, first, last, sampleRate);
        for (Keyframe<T>& key : keys) key.time -= start;
    }
    curve.SetKeys(std::move(keys));
}

template <class T>
void AddLoopFrame(AnimationCurve<T>& curve, int64_t frameCount, float sampleRate) {
    if (curve.GetKeyCount() < 2) return;
    const Keyframe<T>& first = curve.GetKey(0);
    curve.AddKey({.time = static_cast<float>(frameCount) / sampleRate,
                  .value = first.value,
                  .inSlope = first.outSlope,
                  .outSlope = first.outSlope});
    curve.SmoothTangentsLooped(0, 0);
    curve.SmoothTangentsLooped(curve.GetKeyCount() - 1, 0);
}

void FixLoopQuaternionSign(AnimationCurve<Quaternionf>& curve) {
    const int32_t last = curve.GetKeyCount() - 1;
    if (last < 1) return;
    if (Dot(curve.GetKey(last).value, curve.GetKey(last - 1).value) < 0) {
        std::vector<Keyframe<Quaternionf>> keys = curve.GetKeys();
        keys.back().value = -keys.back().value;
        curve.SetKeys(std::move(keys));
    }
    curve.SmoothTangentsLooped(last, 0);
}

template void CombineCurve(const AnimationCurve<float>&, size_t, AnimationCurve<Vector3f>&);
template void CombineCurve(const AnimationCurve<float>&, size_t, AnimationCurve<Quaternionf>&);
template void CropCurve(AnimationCurve<float>&, int32_t, int32_t, float, float);
template void CropCurve(AnimationCurve<Vector3f>&, int32_t, int32_t, float, float);
template void CropCurve(AnimationCurve<Quaternionf>&, int32_t, int32_t, float, float);
template void AddLoopFrame(AnimationCurve<float>&, int64_t, float);
template void AddLoopFrame(AnimationCurve<Vector3f>&, int64_t, float);
template void AddLoopFrame(AnimationCurve<Quaternionf>&, int64_t, float);
