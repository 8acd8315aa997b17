#include "Runtime/Curves/AnimationCurve.h"

#include <algorithm>

static_assert(sizeof(Keyframe<float>) == 16 && sizeof(Keyframe<Vector3f>) == 40 &&
                  sizeof(Keyframe<Quaternionf>) == 52,
              "data files and scripts have keys of these sizes");

// The slope that turns a segment into a step. Negative infinity has no such meaning.
static constexpr float kStep = std::numeric_limits<float>::infinity();

// In seconds: the duration that a cubic is divided by at least, and how far back the constant before the
// first key is cached.
static constexpr float kShortestCachedSegment = 0.0001f;
static constexpr float kCachedLeadIn = 1000;

static bool IsStep(float outSlope, float inSlope) {
    return outSlope == kStep || inSlope == kStep;
}

// An infinite out slope steps to the right key's value at once; an infinite in slope holds the left key's.
static float GetStepValue(float left, float outSlope, float right) {
    return outSlope == kStep ? right : left;
}

static float InterpolateSegment(float u, float duration, float left, float outSlope, float inSlope,
                                float right) {
    if (IsStep(outSlope, inSlope)) return GetStepValue(left, outSlope, right);
    return HermiteInterpolate(u, left, duration * outSlope, duration * inSlope, right);
}

template <class T>
auto AnimationCurve<T>::MakeCubic(float duration, float left, float outSlope, float inSlope, float right)
    -> Cubic {
    if (IsStep(outSlope, inSlope)) return {0, 0, 0, GetStepValue(left, outSlope, right)};
    const float difference = right - left;
    const float m1 = duration * outSlope, m2 = duration * inSlope;
    return {.a = (m1 + m2 - 2 * difference) / (duration * duration * duration),
            .b = (3 * difference - 2 * m1 - m2) / (duration * duration),
            .c = outSlope,
            .d = left};
}

template <class T>
void AnimationCurve<T>::CacheSegment(int32_t index, float offset) const {
    const Key& left = GetKey(index);
    const Key& right = GetKey(index + 1);
    m_Cache.index = index;
    m_Cache.time = offset + left.time;
    m_Cache.timeEnd = offset + right.time;
    const float duration = std::max(right.time - left.time, kShortestCachedSegment);
    for (size_t i = 0; i < m_Cache.cubics.size(); ++i) {
        const auto component = [i](const T& value) { return std::bit_cast<Components<T>>(value)[i]; };
        m_Cache.cubics[i] = MakeCubic(duration, component(left.value), component(left.outSlope),
                                      component(right.inSlope), component(right.value));
    }
}

template <class T>
void AnimationCurve<T>::CacheConstant(float start, float end, const T& value) const {
    m_Cache.time = start;
    m_Cache.timeEnd = end;
    for (size_t i = 0; i < m_Cache.cubics.size(); ++i)
        m_Cache.cubics[i] = {0, 0, 0, std::bit_cast<Components<T>>(value)[i]};
}

template <class T>
T AnimationCurve<T>::EvaluateAndCache(float time) const {
    if (m_Curve.size() < 2) return EvaluateWithoutCache(time);
    const float first = m_Curve.front().time, last = m_Curve.back().time;
    if (time >= first && time <= last) {
        CacheSegment(FindIndexForSampling(m_Cache.index, time), 0);
        return m_Cache.Evaluate(time);
    }

    const bool isAfter = time > last;
    switch (isAfter ? m_PostInfinity : m_PreInfinity) {
        case kClamp:
            if (isAfter) {
                CacheConstant(last, std::numeric_limits<float>::infinity(), EvaluateWithoutCache(last));
            } else {
                // The start must be finite, because the cache evaluates relative to it.
                CacheConstant(time - kCachedLeadIn, first, EvaluateWithoutCache(first));
            }
            return m_Cache.Evaluate(time);
        case kRepeat: {
            const float wrapped = first + Repeat(time - first, last - first);
            CacheSegment(FindIndexForSampling(m_Cache.index, wrapped), time - wrapped);
            return m_Cache.Evaluate(time);
        }
        default:
            return EvaluateWithoutCache(time);
    }
}

template <class T>
T AnimationCurve<T>::EvaluateWithoutCache(float time) const {
    if (m_Curve.size() < 2) return m_Curve.empty() ? T() : m_Curve.front().value;
    const float wrapped = WrapTime(time);
    const int32_t index = FindIndexForSampling(m_Cache.index, wrapped);
    const Key& left = GetKey(index);
    const Key& right = GetKey(index + 1);
    const float duration = right.time - left.time;
    const float u = duration > 0 ? (wrapped - left.time) / duration : 0;
    const auto interpolate = [=](float p0, float outSlope, float inSlope, float p1) {
        return InterpolateSegment(u, duration, p0, outSlope, inSlope, p1);
    };
    return MapComponents(interpolate, left.value, left.outSlope, right.inSlope, right.value);
}

template <class T>
float AnimationCurve<T>::WrapTime(float time) const {
    const float first = m_Curve.front().time, last = m_Curve.back().time;
    if (!(time < first) && !(time > last)) return time;
    const InternalWrapMode mode = time < first ? m_PreInfinity : m_PostInfinity;
    if (mode == kClamp) return time < first ? first : last;
    if (mode == kPingPong) return first + PingPong(time - first, last - first);
    return first + Repeat(time - first, last - first);
}

template <class T>
size_t AnimationCurve<T>::FindFirstKeyAtOrAfter(float time) const {
    const auto found = std::lower_bound(m_Curve.begin(), m_Curve.end(), time,
                                        [](const Key& key, float t) { return key.time < t; });
    return static_cast<size_t>(found - m_Curve.begin());
}

template <class T>
int32_t AnimationCurve<T>::FindIndexForSampling(int32_t hint, float time) const {
    const int32_t count = GetKeyCount();
    constexpr int32_t reach = 3;
    if (time > GetKey(hint).time) {
        if (hint + reach < count)
            for (int32_t i = hint + 1; i <= hint + reach; ++i)
                if (time < GetKey(i).time) return i - 1;
    } else if (hint >= reach) {
        for (int32_t i = hint - 1; i >= hint - reach; --i)
            if (time > GetKey(i).time) return i;
    }
    const int32_t onTheRight = static_cast<int32_t>(FindFirstKeyAtOrAfter(time));
    return std::clamp(onTheRight - 1, 0, count - 2);
}

template <class T>
int32_t AnimationCurve<T>::FindIndex(float time) const {
    const TimeRange range = GetRange();
    if (!(time > range.start && time < range.end)) return -1;
    return FindIndexForSampling(0, time);
}

// Interpolation and the searches need ascending times.
template <class T>
void AnimationCurve<T>::RepairKeys() {
    std::erase_if(m_Curve, [](const Key& key) { return !std::isfinite(key.time); });
    const auto isEarlier = [](const Key& a, const Key& b) { return a.time < b.time; };
    if (!std::is_sorted(m_Curve.begin(), m_Curve.end(), isEarlier))
        std::stable_sort(m_Curve.begin(), m_Curve.end(), isEarlier);
}

template <class T>
void AnimationCurve<T>::SetKeys(std::vector<Key> keys) {
    m_Curve = std::move(keys);
    RepairKeys();
    InvalidateCache();
}

template <class T>
int32_t AnimationCurve<T>::AddKey(const Key& key) {
    const size_t index = FindFirstKeyAtOrAfter(key.time);
    const bool isTaken = index < m_Curve.size() && m_Curve[index].time == key.time;
    if (isTaken || !std::isfinite(key.time)) return -1;
    m_Curve.insert(m_Curve.begin() + static_cast<ptrdiff_t>(index), key);
    InvalidateCache();
    return static_cast<int32_t>(index);
}

template <class T>
int32_t AnimationCurve<T>::AddKey(float time, float value) requires std::is_same_v<T, float> {
    const int32_t index = AddKey(Key{.time = time, .value = value});
    if (index == -1) return -1;
    const int32_t last = GetKeyCount() - 1;
    for (int32_t i = std::max(index - 1, 0); i <= std::min(index + 1, last); ++i) SmoothTangents(i, 0);
    return index;
}

template <class T>
int32_t AnimationCurve<T>::MoveKey(int32_t index, Key key) {
    const float oldTime = GetKey(index).time;
    RemoveKeys(index, index + 1);
    const int32_t last = GetKeyCount() - 1;
    const auto isClose = [&](int32_t other) {
        return std::abs(GetKey(std::clamp(other, 0, last)).time - key.time) < kCurveEpsilon;
    };
    const int32_t left = FindIndex(key.time);
    const bool isTooClose =
        last >= 0 && (isClose(left - 1) || isClose(left) || isClose(left + 1) || isClose(last));
    if (isTooClose || !std::isfinite(key.time)) key.time = oldTime;
    return AddKey(key);
}

template <class T>
void AnimationCurve<T>::RemoveKeys(int32_t first, int32_t last) {
    m_Curve.erase(m_Curve.begin() + first, m_Curve.begin() + last);
    InvalidateCache();
}

template <class T>
void AnimationCurve<T>::SmoothTangents(int32_t index, float weight) {
    const int32_t last = GetKeyCount() - 1;
    if (last < 1) return;
    if (index > 0 && index < last) return SmoothTangentsBetween(index - 1, index, index + 1, weight);
    const Key& left = GetKey(index == 0 ? 0 : last - 1);
    const Key& right = GetKey(index == 0 ? 1 : last);
    const float duration = right.time - left.time;
    const auto getSlope = [duration](float from, float to) {
        return duration > 0 ? (to - from) / duration : 0;
    };
    Key& key = m_Curve[static_cast<size_t>(index)];
    key.inSlope = key.outSlope = MapComponents(getSlope, left.value, right.value);
    InvalidateCache();
}

template <class T>
void AnimationCurve<T>::SmoothTangentsLooped(int32_t index, float weight) {
    const int32_t last = GetKeyCount() - 1;
    if (last < 1) return;
    SmoothTangentsBetween(index == 0 ? last - 1 : index - 1, index, index == last ? 1 : index + 1, weight);
}

template <class T>
void AnimationCurve<T>::SmoothTangentsBetween(int32_t previous, int32_t index, int32_t next, float weight) {
    const Key& left = GetKey(previous);
    const Key& right = GetKey(next);
    Key& key = m_Curve[static_cast<size_t>(index)];
    const auto getSlope = [&](float before, float at, float after) {
        return SafeDeltaDivide(after - at, right.time - key.time) * (1 - weight) * 0.5f +
               SafeDeltaDivide(at - before, key.time - left.time) * (0.5f + weight * 0.5f);
    };
    key.inSlope = key.outSlope = MapComponents(getSlope, left.value, key.value, right.value);
    InvalidateCache();
}

template <class T>
void AnimationCurve<T>::EnsureQuaternionContinuity() requires std::is_same_v<T, Quaternionf> {
    if (m_Curve.size() < 2) return;
    Quaternionf previous = m_Curve.back().value;
    for (Key& key : m_Curve) {
        if (Dot(previous, key.value) < 0) key.value = -key.value;
        previous = key.value;
    }
    for (int32_t i = 0; i < GetKeyCount(); ++i) SmoothTangents(i, 0);
}

template <class T>
WrapMode AnimationCurve<T>::ToWrapMode(InternalWrapMode internalMode) {
    if (internalMode == kRepeat) return kWrapLoop;
    return internalMode == kPingPong ? kWrapPingPong : kWrapClampForever;
}

template <class T>
auto AnimationCurve<T>::ToInternalWrapMode(WrapMode mode) -> InternalWrapMode {
    if (mode == kWrapLoop) return kRepeat;
    return mode == kWrapPingPong ? kPingPong : kClamp;
}

template <class T>
void AnimationCurve<T>::SetPreInfinity(WrapMode mode) {
    m_PreInfinity = ToInternalWrapMode(mode);
    InvalidateCache();
}

template <class T>
void AnimationCurve<T>::SetPostInfinity(WrapMode mode) {
    m_PostInfinity = ToInternalWrapMode(mode);
    InvalidateCache();
}

template <class T>
TimeRange AnimationCurve<T>::GetRange() const {
    if (m_Curve.empty()) return {};
    return {m_Curve.front().time, m_Curve.back().time};
}

template <class T>
TimeRange AnimationCurve<T>::GetAnimatedRange() const {
    TimeRange range = GetRange();
    if (m_Curve.empty()) return range;
    if (m_PreInfinity != kClamp) range.start = -std::numeric_limits<float>::infinity();
    if (m_PostInfinity != kClamp) range.end = std::numeric_limits<float>::infinity();
    return range;
}

template <class T>
auto AnimationCurve<T>::InterpolateKeyAtTime(float time) const -> Key {
    const int32_t index = FindIndexForSampling(0, time);
    return InterpolateKeyframe(GetKey(index), GetKey(index + 1), time);
}

// A key may lie slightly before its frame's time, so the previous key is tried too.
template <class T>
int32_t AnimationCurve<T>::FindKeyNearFrame(int32_t frame, float sampleRate, bool isLater) const {
    const float time = static_cast<float>(frame) / sampleRate;
    const int32_t found = std::min(static_cast<int32_t>(FindFirstKeyAtOrAfter(time)), GetKeyCount() - 1);
    for (int32_t i = found; i >= std::max(found - 1, 0); --i) {
        const int32_t keyFrame = RoundfToInt(GetKey(i).time * sampleRate);
        if (isLater ? keyFrame >= frame : keyFrame <= frame) return i;
    }
    return -1;
}

template <class T>
int32_t AnimationCurve<T>::FindFirstKeyAtOrAfterFrame(int32_t frame, float sampleRate) const {
    return FindKeyNearFrame(frame, sampleRate, true);
}

template <class T>
int32_t AnimationCurve<T>::FindLastKeyAtOrBeforeFrame(int32_t frame, float sampleRate) const {
    return FindKeyNearFrame(frame, sampleRate, false);
}

template <class T>
Keyframe<T> InterpolateKeyframe(const Keyframe<T>& left, const Keyframe<T>& right, float time) {
    const float duration = right.time - left.time;
    const float u = duration > 0 ? (time - left.time) / duration : 0;
    if (u < -kCurveEpsilon) return {.time = time, .value = left.value};
    if (u > 1 + kCurveEpsilon) return {.time = time, .value = right.value};

    constexpr float shortestDuration = 1.7453293e-7f, steepestSlope = 5729578;
    const auto getValue = [=](float p0, float outSlope, float inSlope, float p1) {
        return InterpolateSegment(u, duration, p0, outSlope, inSlope, p1);
    };
    const auto getSlope = [=](float p0, float outSlope, float inSlope, float p1) {
        if (duration <= shortestDuration) return steepestSlope;
        return HermiteDerivative(u, p0, duration * outSlope, duration * inSlope, p1) / duration;
    };
    // Both halves of a split step must remain steps.
    const auto getInSlope = [=](float p0, float outSlope, float inSlope, float p1) {
        return IsStep(outSlope, inSlope) ? inSlope : getSlope(p0, outSlope, inSlope, p1);
    };
    const auto getOutSlope = [=](float p0, float outSlope, float inSlope, float p1) {
        return IsStep(outSlope, inSlope) ? outSlope : getSlope(p0, outSlope, inSlope, p1);
    };
    const auto interpolate = [&](auto operation) {
        return MapComponents(operation, left.value, left.outSlope, right.inSlope, right.value);
    };
    return {.time = time,
            .value = interpolate(getValue),
            .inSlope = interpolate(getInSlope),
            .outSlope = interpolate(getOutSlope)};
}

template class AnimationCurve<float>;
template class AnimationCurve<Vector3f>;
template class AnimationCurve<Quaternionf>;
template Keyframe<float> InterpolateKeyframe(const Keyframe<float>&, const Keyframe<float>&, float);
template Keyframe<Vector3f> InterpolateKeyframe(const Keyframe<Vector3f>&, const Keyframe<Vector3f>&, float);
template Keyframe<Quaternionf> InterpolateKeyframe(const Keyframe<Quaternionf>&, const Keyframe<Quaternionf>&,
                                                   float);
