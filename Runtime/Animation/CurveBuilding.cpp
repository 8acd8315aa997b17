#include "Runtime/Animation/CurveBuilding.h"

#include <algorithm>

// Keys closer than this are treated as one. In seconds.
static constexpr float kSameTime = 0.002f;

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

// Infinite after the last key.
template <class T>
static float GetTime(const std::vector<Keyframe<T>>& keys, size_t index) {
    return index < keys.size() ? keys[index].time : std::numeric_limits<float>::infinity();
}

// Whether keys of two curves count as one: they are close together, and neither is closer to the other's
// successor. So two keys that make a jump stay two.
template <class A, class B>
static bool AreSame(const std::vector<Keyframe<A>>& a, size_t i, const std::vector<Keyframe<B>>& b,
                    size_t j) {
    const float distance = std::abs(GetTime(a, i) - GetTime(b, j));
    return distance < kSameTime && distance <= std::abs(GetTime(a, i + 1) - GetTime(b, j)) &&
           distance <= std::abs(GetTime(a, i) - GetTime(b, j + 1));
}

// A key before the one at `next` that leaves the curve as it is. Beyond its ends the curve stands still.
template <class T>
static Keyframe<T> MakeKeyBefore(const std::vector<Keyframe<T>>& keys, size_t next, float time) {
    if (next == 0) return {.time = time, .value = keys.empty() ? T() : keys.front().value};
    const Keyframe<T>& left = keys[next - 1];
    // Of two keys that the other curve has at one time, the first may be the same as `left`, slightly later.
    time = std::max(time, left.time);
    if (next == keys.size()) return {.time = time, .value = left.value};
    return InterpolateKeyframe(left, keys[next], time);
}

// The curve's keys, and one more for each key that only the other curve has. The same call for the other
// curve returns the counterpart of each.
template <class T, class Other>
static std::vector<Keyframe<T>> AddKeysOf(const std::vector<Keyframe<Other>>& others,
                                          const std::vector<Keyframe<T>>& keys) {
    std::vector<Keyframe<T>> result;
    for (size_t i = 0, j = 0; i < keys.size() || j < others.size();) {
        const bool areSame = AreSame(keys, i, others, j);
        if (areSame || GetTime(keys, i) < GetTime(others, j)) {
            result.push_back(keys[i]);
            // The outer slopes had no effect, and would now move the curve beyond its ends.
            if (i == 0 && result.size() > 1) result.back().inSlope = {};
            ++i;
            if (areSame) ++j;
        } else {
            if (i > 0 && i == keys.size()) result.back().outSlope = {};
            result.push_back(MakeKeyBefore(keys, i, others[j].time));
            ++j;
        }
    }
    return result;
}

template <class T>
void CombineCurve(const AnimationCurve<float>& source, size_t component, AnimationCurve<T>& target) {
    if (source.GetKeyCount() == 0) return;
    std::vector<Keyframe<T>> keys = AddKeysOf(source.GetKeys(), target.GetKeys());
    const std::vector<Keyframe<float>> sourceKeys = AddKeysOf(target.GetKeys(), source.GetKeys());
    for (size_t i = 0; i < keys.size(); ++i) SetComponent(keys[i], component, sourceKeys[i]);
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
