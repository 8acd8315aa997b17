#include <gtest/gtest.h>

#include <limits>

#include "Runtime/Animation/CurveBuilding.h"
#include "Runtime/Math/Random.h"

namespace {

using NumberCurve = AnimationCurve<float>;
using NumberKeys = std::vector<Keyframe<float>>;

constexpr float kStep = std::numeric_limits<float>::infinity();

NumberCurve MakeCurve(NumberKeys keys, WrapMode wrapMode = kWrapClampForever) {
    NumberCurve curve;
    curve.SetKeys(std::move(keys));
    curve.SetPreInfinity(wrapMode);
    curve.SetPostInfinity(wrapMode);
    return curve;
}

// From 0 to 1 within two seconds, straight.
const NumberKeys kSlope = {{0, 0, 0.5f, 0.5f}, {2, 1, 0.5f, 0.5f}};

std::vector<float> GetTimes(const NumberCurve& curve) {
    std::vector<float> times;
    for (const Keyframe<float>& key : curve.GetKeys()) times.push_back(key.time);
    return times;
}

}  // namespace

TEST(Curve, FollowsItsWrapModesBeyondItsKeys) {
    const struct {
        WrapMode wrapMode;
        float time, value;
    } cases[] = {
        {kWrapClampForever, 1, 0.5f},
        {kWrapClampForever, 3, 1},
        {kWrapClampForever, -1, 0},
        {kWrapClampForever, -2000, 0},
        {kWrapOnce, 5, 1},
        {kWrapLoop, 5, 0.5f},
        {kWrapLoop, 5.5f, 0.75f},
        {kWrapLoop, -0.5f, 0.75f},
        {kWrapPingPong, 3, 0.5f},
        {kWrapPingPong, 5, 0.5f},
        {kWrapPingPong, 3.5f, 0.25f},
        {kWrapPingPong, 4, 0},
        {kWrapPingPong, -0.5f, 0.25f},
        {kWrapClampForever, 2, 1},
        {kWrapLoop, 0, 0},
        {kWrapLoop, 1e6f + 1, 0.5f},
    };
    // All cases of a mode share one curve, to catch a stale cache.
    for (const WrapMode wrapMode : {kWrapClampForever, kWrapOnce, kWrapLoop, kWrapPingPong}) {
        const NumberCurve curve = MakeCurve(kSlope, wrapMode);
        for (const auto& c : cases) {
            if (c.wrapMode != wrapMode) continue;
            EXPECT_NEAR(curve.Evaluate(c.time), c.value, 1e-5f) << wrapMode << " at " << c.time;
            EXPECT_NEAR(curve.EvaluateWithoutCache(c.time), c.value, 1e-5f) << wrapMode << " at " << c.time;
        }
    }
}

TEST(Curve, EvaluatesTheSameInAnyOrder) {
    Rand rand{7};
    const auto between = [&](float from, float to) { return RandomRange(rand, from, to); };
    for (const WrapMode wrapMode : {kWrapClampForever, kWrapLoop, kWrapPingPong}) {
        for (int keyCount = 2; keyCount < 12; ++keyCount) {
            std::vector<Keyframe<Vector3f>> keys;
            for (int i = 0; i < keyCount; ++i) {
                const auto vector = [&] { return Vector3f{between(-1, 1), between(-1, 1), between(-1, 1)}; };
                keys.push_back({static_cast<float>(i) + between(0, 0.9f), vector(), vector(), vector()});
            }
            AnimationCurve<Vector3f> curve;
            curve.SetKeys(keys);
            curve.SetPreInfinity(wrapMode);
            curve.SetPostInfinity(wrapMode);
            for (int i = 0; i < 200; ++i) {
                const float time = between(-15, 25);
                AnimationCurve<Vector3f> fresh = curve;
                fresh.SetKeys(keys);
                const Vector3f difference = curve.Evaluate(time) - fresh.EvaluateWithoutCache(time);
                ASSERT_LT(Magnitude(difference), 1e-3f)
                    << keyCount << " keys, " << wrapMode << " at " << time;
            }
        }
    }
}

TEST(Curve, StepsAtInfiniteSlopes) {
    const struct {
        float outSlope, inSlope, value;
    } cases[] = {{kStep, 0, 7}, {0, kStep, 3}, {kStep, kStep, 7}};
    for (const auto& c : cases) {
        for (const WrapMode wrapMode : {kWrapClampForever, kWrapPingPong}) {
            NumberCurve curve = MakeCurve({{0, 3, 0, c.outSlope}, {1, 7, c.inSlope, 0}}, wrapMode);
            EXPECT_EQ(curve.Evaluate(0.5f), c.value);
            EXPECT_EQ(curve.EvaluateWithoutCache(0.25f), c.value);
            // A key within the step leaves it as it is.
            curve.AddKey(curve.InterpolateKeyAtTime(0.5f));
            for (const float time : {0.25f, 0.5f, 0.75f})
                EXPECT_EQ(curve.EvaluateWithoutCache(time), c.value);
        }
    }
}

TEST(Curve, HandlesFewOrDegenerateKeys) {
    EXPECT_EQ(NumberCurve().Evaluate(3), 0);
    EXPECT_EQ(MakeCurve({{1, 5}}, kWrapLoop).Evaluate(3), 5);

    const float nowhere = std::numeric_limits<float>::quiet_NaN();
    const NumberCurve sorted = MakeCurve({{2, 1}, {nowhere, 9}, {0, 3}, {kStep, 8}, {2, 4}});
    EXPECT_EQ(GetTimes(sorted), (std::vector<float>{0, 2, 2}));
    EXPECT_EQ(sorted.Evaluate(0), 3);
    // All keys at one time: there is nothing to repeat.
    for (const WrapMode wrapMode : {kWrapClampForever, kWrapLoop, kWrapPingPong}) {
        const NumberCurve moment = MakeCurve({{1, 5}, {1, 6}}, wrapMode);
        for (const float time : {0.0f, 1.0f, 9.0f}) EXPECT_EQ(moment.Evaluate(time), 5);
    }
}

TEST(Curve, KeepsItsKeysApartAndInOrder) {
    NumberCurve curve = MakeCurve(kSlope);
    EXPECT_EQ(curve.AddKey({2, 5}), -1);
    EXPECT_EQ(curve.AddKey({std::numeric_limits<float>::quiet_NaN(), 5}), -1);
    EXPECT_EQ(curve.AddKey(1, 3), 1);
    // The slopes follow: up at first, then down, and their mean between.
    EXPECT_EQ(curve.GetKey(0).outSlope, 3);
    EXPECT_EQ(curve.GetKey(1).outSlope, 0.5f);
    EXPECT_EQ(curve.GetKey(2).inSlope, -2);

    EXPECT_EQ(curve.MoveKey(0, {2.000001f, 4}), 0);
    EXPECT_EQ(GetTimes(curve), (std::vector<float>{0, 1, 2}));
    EXPECT_EQ(curve.MoveKey(0, {1.5f, 4}), 1);
    EXPECT_EQ(GetTimes(curve), (std::vector<float>{1, 1.5f, 2}));
    curve.RemoveKeys(0, 2);
    EXPECT_EQ(curve.MoveKey(0, {7, 4}), 0);
    EXPECT_EQ(curve.Evaluate(0), 4);
}

TEST(Curve, TakesItsWrapModesFromScripts) {
    const std::pair<WrapMode, WrapMode> cases[] = {{kWrapDefault, kWrapClampForever},
                                                   {kWrapOnce, kWrapClampForever},
                                                   {kWrapLoop, kWrapLoop},
                                                   {kWrapPingPong, kWrapPingPong}};
    for (const auto& [set, got] : cases) {
        const NumberCurve curve = MakeCurve(kSlope, set);
        EXPECT_EQ(curve.GetPreInfinity(), got);
        EXPECT_EQ(curve.GetPostInfinity(), got);
        EXPECT_EQ(curve.GetAnimatedRange().end == 2, got == kWrapClampForever);
    }
}

TEST(CurveBuilding, InterpolatesKeys) {
    const Keyframe<float> key = InterpolateKeyframe<float>({0, 0}, {2, 2}, 1);
    EXPECT_EQ(key.value, 1);
    EXPECT_EQ(key.inSlope, 1.5f);
    EXPECT_EQ(key.outSlope, 1.5f);
    const Keyframe<float> beyond = InterpolateKeyframe<float>({0, 0, 1, 1}, {2, 2, 1, 1}, 3);
    EXPECT_EQ(beyond.time, 3);
    EXPECT_EQ(beyond.value, 2);
    EXPECT_EQ(beyond.outSlope, 0);
}

TEST(CurveBuilding, CombinesVectorComponents) {
    AnimationCurve<Quaternionf> rotation;
    CombineCurve(MakeCurve({{0, 0}, {0.5f, 1}}), 3, rotation);
    CombineCurve(MakeCurve({{0, 2, 4, 4}, {1, 6, 4, 4}}), 1, rotation);
    ASSERT_EQ(rotation.GetKeyCount(), 3);
    EXPECT_EQ(rotation.GetKey(1).value, (Quaternionf{0, 4, 0, 1}));
    EXPECT_EQ(rotation.GetKey(2).time, 1);
    EXPECT_EQ(rotation.GetKey(2).value, (Quaternionf{0, 6, 0, 1}));

    // Times that are almost the same are the same.
    CombineCurve(MakeCurve({{0.001f, 5}, {0.5f, 5}, {1.001f, 5}}), 0, rotation);
    EXPECT_EQ(rotation.GetKeyCount(), 3);
    EXPECT_EQ(rotation.GetKey(2).value.x, 5);
    CombineCurve(NumberCurve(), 0, rotation);
    EXPECT_EQ(rotation.GetKey(2).value.x, 5);
}

TEST(CurveBuilding, EachComponentFollowsItsOwnCurve) {
    Rand rand{5};
    const auto makeCurve = [&] {
        const auto random = [&] { return RandomRange(rand, -1, 1); };
        NumberKeys keys = {{RandomRange(rand, 0, 6), random(), random(), random()}};
        for (float second = 0; second < 6; ++second) {
            // None, one, or two that make a jump within a millisecond.
            for (float i = std::floor(RandomRange(rand, 0, 2.9f)); i > 0; --i)
                keys.push_back({second + 0.001f * i, random(), random(), random()});
        }
        return MakeCurve(std::move(keys));
    };
    for (int round = 0; round < 100; ++round) {
        std::array<NumberCurve, 3> curves;
        AnimationCurve<Vector3f> combined;
        // The first curve of each component is replaced.
        for (const size_t component : {0, 1, 2, 2, 0, 1}) {
            curves[component] = makeCurve();
            CombineCurve(curves[component], component, combined);
        }
        for (float time = -0.25f; time < 7; time += 0.25f)
            for (const int component : {0, 1, 2})
                EXPECT_NEAR(combined.Evaluate(time)[component], curves[component].Evaluate(time), 0.005f)
                    << "component " << component << " at " << time << " in round " << round;
    }
}

TEST(CurveBuilding, CropsToFrames) {
    const NumberKeys keys = {{0, 0, 1, 1}, {1, 1, 1, 1}, {2, 2, 1, 1}};
    const struct {
        int32_t first, last;
        NumberKeys result;
    } cases[] = {
        {5, 15, {{0, 0.5f}, {0.5f, 1}, {1, 1.5f}}},
        {-99, 10, {{0, 0}, {1, 1}}},
        {10, 99, {{0, 1}, {1, 2}}},
        {12, 14, {{0, 1.2f}, {0.2f, 1.4f}}},
        {30, 40, {}},
        {7, 7, {}},
    };
    for (const auto& c : cases) {
        NumberCurve curve = MakeCurve(keys);
        CropCurve(curve, c.first, c.last, 10, static_cast<float>(std::max(c.first, 0)) / 10);
        ASSERT_EQ(curve.GetKeys().size(), c.result.size()) << c.first << " to " << c.last;
        for (size_t i = 0; i < c.result.size(); ++i) {
            EXPECT_NEAR(curve.GetKeys()[i].time, c.result[i].time, 1e-6f) << c.first << " to " << c.last;
            EXPECT_NEAR(curve.GetKeys()[i].value, c.result[i].value, 1e-6f) << c.first << " to " << c.last;
        }
    }
}

TEST(CurveBuilding, CropsToFramesThatAFloatCannotHold) {
    for (int32_t frame = 99'599'990; frame < 99'600'010; ++frame) {
        for (const auto& [first, last] : {std::pair(frame, 100'000'000), std::pair(0, frame)}) {
            NumberCurve curve = MakeCurve({{1'659'999.88f, 7}, {3'030'000, 7}});
            CropCurve(curve, first, last, 60, 0);
            for (const Keyframe<float>& key : curve.GetKeys())
                EXPECT_FLOAT_EQ(key.value, 7) << first << " to " << last;
        }
    }
}

TEST(CurveBuilding, ClosesLoops) {
    NumberCurve curve = MakeCurve({{0, 3}, {0.5f, 5}});
    AddLoopFrame(curve, 30, 30);
    ASSERT_EQ(curve.GetKeyCount(), 3);
    EXPECT_EQ(curve.GetKey(2).time, 1);
    EXPECT_EQ(curve.GetKey(2).value, 3);
    AddLoopFrame(curve, 30, 30);
    EXPECT_EQ(curve.GetKeyCount(), 3);
}

TEST(CurveBuilding, RotatesAlongTheShorterArc) {
    const Quaternionf q{0, 0.6f, 0, 0.8f};
    AnimationCurve<Quaternionf> curve;
    curve.SetKeys({{0, q}, {1, -q}, {2, q}});
    curve.EnsureQuaternionContinuity();
    for (const Keyframe<Quaternionf>& key : curve.GetKeys()) EXPECT_EQ(key.value, q);

    curve.SetKeys({{0, q}, {1, q}, {2, -q}});
    FixLoopQuaternionSign(curve);
    EXPECT_EQ(curve.GetKey(2).value, q);
}
