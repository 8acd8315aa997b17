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

// A value at a time in seconds, and the slopes (value per second) with which the curve comes and goes. An
// infinite slope makes a step.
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
    static constexpr uint32_t kNodeFlags = 0;
    static constexpr bool kIsPlain = true;
    static const char* GetTypeName() { return Keyframe<T>::kTypeName; }
    template <class Context>
    static void Transfer(Keyframe<T>& key, Context& transfer) {
        key.Transfer(transfer);
    }
};

// A key between two others that does not change the curve between them. Beyond them it is a flat copy of the
// nearer one.
template <class T>
Keyframe<T> InterpolateKeyframe(const Keyframe<T>& left, const Keyframe<T>& right, float time);

// From the first moment to the last; nothing yet when newly made.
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
// The cubic that was used last is kept, so that a curve which is asked for steadily increasing times seldom
// searches. A curve without keys gives zero, one with a single key that key's value.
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

    // The keys, in the order of their times.
    int32_t GetKeyCount() const { return static_cast<int32_t>(m_Curve.size()); }
    const Key& GetKey(int32_t index) const { return m_Curve[static_cast<size_t>(index)]; }
    const std::vector<Key>& GetKeys() const { return m_Curve; }
    // Sorts them. Keys at no finite time are left out.
    void SetKeys(std::vector<Key> keys);
    // The new key's index; -1, and nothing changes, when there is a key at that time.
    int32_t AddKey(const Key& key);
    // Also gives the new key and its neighbours smooth slopes.
    int32_t AddKey(float time, float value) requires std::is_same_v<T, float>;
    // Replaces a key and gives its new index. A key that would come too close to another one keeps its time.
    int32_t MoveKey(int32_t index, Key key);
    // Up to the last one, which stays.
    void RemoveKeys(int32_t first, int32_t last);

    // Makes the slopes on both sides of a key equal; a weight of 1 leans on the key before it, -1 on the one
    // after.
    void SmoothTangents(int32_t index, float weight);
    // The same for a curve that ends as it begins: the first key follows the last but one.
    void SmoothTangentsLooped(int32_t index, float weight);
    // Negates keys where that lets the rotation go the shorter way, and smooths all slopes.
    void EnsureQuaternionContinuity() requires std::is_same_v<T, Quaternionf>;

    WrapMode GetPreInfinity() const { return ToWrapMode(m_PreInfinity); }
    WrapMode GetPostInfinity() const { return ToWrapMode(m_PostInfinity); }
    void SetPreInfinity(WrapMode mode);
    void SetPostInfinity(WrapMode mode);

    // From the first key to the last.
    TimeRange GetRange() const;
    // Beyond it the value is constant.
    TimeRange GetAnimatedRange() const;

    // The key on the left of a time strictly between the first key and the last; -1 for other times.
    int32_t FindIndex(float time) const;
    // The key on the left of the segment to be used for a time. Looks around the hint first, which is the
    // index of some key. There must be two keys.
    int32_t FindIndexForSampling(int32_t hint, float time) const;
    // A key that can be added without changing the curve. There must be two keys.
    Key InterpolateKeyAtTime(float time) const;

    // The frame of a key is its time, rounded to a whole frame; -1 when there is no such key.
    int32_t FindFirstKeyAtOrAfterFrame(int32_t frame, float sampleRate) const;
    int32_t FindLastKeyAtOrBeforeFrame(int32_t frame, float sampleRate) const;

 private:
    // How data files store the curve's ends.
    enum InternalWrapMode : int32_t { kPingPong = 0, kRepeat = 1, kClamp = 2 };

    struct Cubic {
        float a = 0, b = 0, c = 0, d = 0;
    };

    struct AnimationCurveCache {
        // Strictly within: at a key the next call moves on to the next segment.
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

    static WrapMode ToWrapMode(int32_t internalMode);
    static int32_t ToInternalWrapMode(WrapMode mode);
    static Cubic MakeCubic(float duration, float left, float outSlope, float inSlope, float right);

    T EvaluateAndCache(float time) const;
    // The segment behind the key, shifted by an offset into the repetition that is being played.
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
    int32_t m_PreInfinity = kClamp;
    int32_t m_PostInfinity = kClamp;
};

extern template class AnimationCurve<float>;
extern template class AnimationCurve<Vector3f>;
extern template class AnimationCurve<Quaternionf>;
