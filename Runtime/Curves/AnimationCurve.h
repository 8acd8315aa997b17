#pragma once

#include <limits>
#include <type_traits>
#include <vector>

#include "Runtime/Curves/CurveMath.h"
#include "Runtime/Curves/WrapMode.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Serialize/FieldType.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

// A value at a time in seconds, with the incoming and outgoing slopes in value per second. An infinite slope
// makes a step.
template <class T>
struct Keyframe {
    static constexpr const char* kTypeName = "Keyframe";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(time, "time");
        transfer.Transfer(value, "value");
        transfer.Transfer(inSlope, "inSlope");
        transfer.Transfer(outSlope, "outSlope");
    }

    float time = 0;
    T value{};
    T inSlope{};
    T outSlope{};
};

// The keys of a curve are read and written as one block.
template <class T>
struct FieldType<Keyframe<T>> {
    static constexpr FieldShape kShape = FieldShape::kGroup;
    static constexpr TransferMetaFlags kNodeFlags = {};
    static constexpr bool kIsPlain = true;
    static const char* GetTypeName() { return Keyframe<T>::kTypeName; }
    template <class Context>
    static void Transfer(Keyframe<T>& key, Context& transfer) {
        key.Transfer(transfer);
    }
};

// A key between two others that leaves the curve unchanged. Outside of them it is a flat copy of the nearer
// one.
template <class T>
Keyframe<T> InterpolateKeyframe(const Keyframe<T>& left, const Keyframe<T>& right, float time);

// Empty by default.
struct TimeRange {
    float start = std::numeric_limits<float>::infinity();
    float end = -std::numeric_limits<float>::infinity();

    void Include(const TimeRange& range) {
        if (range.start < start) start = range.start;
        if (range.end > end) end = range.end;
    }
};

// A value over time: keys joined by cubics. T is float, Vector3f or Quaternionf; rotations come out as they
// are computed, not normalised.
//
// The last segment used is cached, so evaluating at increasing times seldom searches. An empty curve
// evaluates to zero, one with a single key to that key's value.
template <class T>
class AnimationCurve {
 public:
    using Key = Keyframe<T>;

    static constexpr const char* kTypeName = "AnimationCurve";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.SetVersion(2);
        transfer.TransferAs("set", m_Curve, "m_Curve", kMetaInternal);
        transfer.Transfer(m_PreInfinity, "m_PreInfinity", kMetaInternal);
        transfer.Transfer(m_PostInfinity, "m_PostInfinity", kMetaInternal);
        if constexpr (Context::kIsReading) {
            RepairKeys();
            InvalidateCache();
        }
    }

    T Evaluate(float time) const {
        return m_Cache.Holds(time) ? m_Cache.Evaluate(time) : EvaluateAndCache(time);
    }
    T EvaluateWithoutCache(float time) const;

    // Keys are sorted by time.
    int32_t GetKeyCount() const { return static_cast<int32_t>(m_Curve.size()); }
    const Key& GetKey(int32_t index) const { return m_Curve[static_cast<size_t>(index)]; }
    const std::vector<Key>& GetKeys() const { return m_Curve; }
    // Sorts the keys and drops those whose time is not finite.
    void SetKeys(std::vector<Key> keys);
    // Returns the new key's index, or -1 if there already is a key at that time.
    int32_t AddKey(const Key& key);
    // Also gives the new key and its neighbours smooth slopes.
    int32_t AddKey(float time, float value) requires std::is_same_v<T, float>;
    // Replaces a key and returns its new index. If it would come too close to another key it keeps its old
    // time.
    int32_t MoveKey(int32_t index, Key key);
    // `last` is exclusive.
    void RemoveKeys(int32_t first, int32_t last);

    // Makes a key's two slopes equal. A weight of 1 uses the slope from the previous key, -1 that to the
    // next.
    void SmoothTangents(int32_t index, float weight);
    // The same for a looping curve, whose first and last keys are the same point.
    void SmoothTangentsLooped(int32_t index, float weight);
    // Negates keys so that each segment rotates along the shorter arc, and smooths all slopes.
    void EnsureQuaternionContinuity() requires std::is_same_v<T, Quaternionf>;

    WrapMode GetPreInfinity() const { return ToWrapMode(m_PreInfinity); }
    WrapMode GetPostInfinity() const { return ToWrapMode(m_PostInfinity); }
    void SetPreInfinity(WrapMode mode);
    void SetPostInfinity(WrapMode mode);

    // From the first key to the last.
    TimeRange GetRange() const;
    // Outside of this range the value is constant.
    TimeRange GetAnimatedRange() const;

    // The key before a time strictly inside the curve's range; -1 for other times.
    int32_t FindIndex(float time) const;
    // The left key of the segment for a time, searching near the key `hint` first. Needs at least two keys.
    int32_t FindIndexForSampling(int32_t hint, float time) const;
    // A key that can be added without changing the curve. Needs at least two keys.
    Key InterpolateKeyAtTime(float time) const;

    // A key's frame is its time rounded to a whole frame. Both return -1 if there is no such key.
    int32_t FindFirstKeyAtOrAfterFrame(int32_t frame, float sampleRate) const;
    int32_t FindLastKeyAtOrBeforeFrame(int32_t frame, float sampleRate) const;

 private:
    // The wrap modes as data files store them.
    enum InternalWrapMode : int32_t { kPingPong = 0, kRepeat = 1, kClamp = 2 };

    struct Cubic {
        float a = 0, b = 0, c = 0, d = 0;
    };

    struct AnimationCurveCache {
        // Exclusive at both ends, so that a time on a key selects the segment anew.
        bool Holds(float t) const { return time < t && t < timeEnd; }
        T Evaluate(float t) const {
            const float x = t - time;
            Components<T> value;
            for (size_t i = 0; i < value.size(); ++i) {
                const Cubic& cubic = cubics[i];
                value[i] = cubic.d + x * (cubic.c + x * (cubic.b + x * cubic.a));
            }
            return std::bit_cast<T>(value);
        }

        int32_t index = 0;  // of the key on the left
        float time = std::numeric_limits<float>::infinity();
        float timeEnd = 0;
        std::array<Cubic, Components<T>().size()> cubics;
    };

    static WrapMode ToWrapMode(InternalWrapMode internalMode);
    static InternalWrapMode ToInternalWrapMode(WrapMode mode);
    static Cubic MakeCubic(float duration, float left, float outSlope, float inSlope, float right);

    T EvaluateAndCache(float time) const;
    // Caches the segment after the key, shifted by `offset` seconds into the current repetition.
    void CacheSegment(int32_t index, float offset) const;
    void CacheConstant(float start, float end, const T& value) const;
    void InvalidateCache() { m_Cache = {}; }

    float WrapTime(float time) const;
    size_t FindFirstKeyAtOrAfter(float time) const;
    int32_t FindKeyNearFrame(int32_t frame, float sampleRate, bool isLater) const;
    void SmoothTangentsBetween(int32_t previous, int32_t index, int32_t next, float weight);
    void RepairKeys();

    mutable AnimationCurveCache m_Cache;
    std::vector<Key> m_Curve;
    InternalWrapMode m_PreInfinity = kClamp;
    InternalWrapMode m_PostInfinity = kClamp;
};

extern template class AnimationCurve<float>;
extern template class AnimationCurve<Vector3f>;
extern template class AnimationCurve<Quaternionf>;
