#include "Tests/Animation/AnimationFixture.h"

using Clip = AnimatedTest;

TEST_F(Clip, SortsItsCurvesByWhatTheyAnimate) {
    AnimationClip& clip = MakeClip("clip", 0, 1);
    const AnimationCurve<float> line = Line(1, 2, 3, 4);
    const auto set = [&](const char* property, const AnimationCurve<float>* curve) {
        testing::internal::CaptureStdout();
        clip.SetCurve("Arm", Transform::kClassID, {}, property, curve);
        const std::string printed = testing::internal::GetCapturedStdout();
        return printed.substr(0, printed.find(" (Filename"));
    };

    EXPECT_EQ(set("localPosition.y", &line), "");
    ASSERT_EQ(clip.GetPositionCurves().size(), 1);
    EXPECT_EQ(clip.GetPositionCurves()[0].curve.Evaluate(3), (Vector3f{1, 4, 0}));
    EXPECT_EQ(clip.GetLength(), 3);

    EXPECT_EQ(set("m_LocalRotation.q", &line),
              "Can't assign curve because m_LocalRotation.q is not a valid Transform property.");
    EXPECT_EQ(set("m_LocalScale.z", &line), "");
    EXPECT_EQ(
        set("m_LocalScale.x", nullptr),
        "Can't remove individual scale animation curve m_LocalScale.x you must remove the entire animation "
        "curve with m_LocalScale.");
    EXPECT_EQ(clip.GetScaleCurves().size(), 1);
    EXPECT_EQ(set("localScale", nullptr), "");
    EXPECT_EQ(clip.GetScaleCurves().size(), 0);

    for (int i = 0; i < 2; ++i) EXPECT_EQ(set("m_Rotation.x", &line), "");
    ASSERT_EQ(clip.GetFloatCurves().size(), 1);
    EXPECT_EQ(clip.GetFloatCurves()[0].attribute, "m_Rotation.x");
    EXPECT_EQ(set("m_Rotation.x", nullptr), "");
    EXPECT_EQ(clip.GetFloatCurves().size(), 0);

    clip.ClearCurves();
    EXPECT_EQ(clip.GetLength(), 0);
}

TEST_F(Clip, KeepsEventsInOrder) {
    AnimationClip& clip = MakeClip("clip", 0, 1);
    const std::pair<float, const char*> events[] = {{2, "a"}, {1, "b"}, {2, "c"}, {0, "d"}};
    for (const auto& [time, name] : events) clip.AddEvent({.time = time, .functionName = name, .data = {}});
    testing::internal::CaptureStdout();
    clip.AddEvent({.time = std::numeric_limits<float>::quiet_NaN(), .functionName = "e", .data = {}});
    EXPECT_NE(testing::internal::GetCapturedStdout(), "");

    std::string names;
    for (const AnimationEvent& event : clip.GetEvents()) names += event.functionName;
    EXPECT_EQ(names, "dbca");
    EXPECT_EQ(clip.GetLength(), 2);
}

TEST_F(Clip, IsAddedAsItIsOrAsACopy) {
    AnimationClip& clip = MakeClip("clip", 0, 6, 2);
    for (const float time : {0.25f, 0.75f, 2.0f})
        clip.AddEvent({.time = time, .functionName = "OnStep", .data = {}});
    m_Animation->AddClip(clip, "clip");
    EXPECT_EQ(m_Animation->GetState("clip")->GetClip(), &clip);

    // Frames 30 to 60 at 60 frames per second, plus a loop frame.
    m_Animation->AddClip(clip, "part", 60, 30, true);
    const AnimationClip& part = *m_Animation->GetState("part")->GetClip();
    EXPECT_EQ(clip.GetLength(), 2);
    EXPECT_NEAR(part.GetLength(), 31 / 60.0f, 1e-5f);
    const AnimationCurve<Vector3f>& curve = part.GetPositionCurves()[0].curve;
    EXPECT_NEAR(curve.GetKey(0).value.x, 1.5f, 1e-5f);
    EXPECT_NEAR(curve.GetKey(1).value.x, 3, 1e-5f);
    EXPECT_NEAR(curve.GetKey(2).value.x, 1.5f, 1e-5f);
    ASSERT_EQ(part.GetEvents().size(), 1);
    EXPECT_NEAR(part.GetEvents()[0].time, 0.25f, 1e-5f);

    m_Animation->AddClip(clip, "loop", Animation::kFirstFrame, Animation::kLastFrame, true);
    EXPECT_NEAR(m_Animation->GetState("loop")->GetLength(), 2 + 1 / 60.0f, 1e-5f);
    EXPECT_EQ(m_Animation->GetState("loop")->GetClip()->GetEvents().size(), 3);

    // A clip of the same name replaces the old one.
    m_Animation->AddClip(clip, "part");
    EXPECT_EQ(m_Animation->GetClipCount(), 3);
    EXPECT_EQ(m_Animation->GetStates().size(), 3);
    EXPECT_EQ(m_Animation->GetState("part")->GetLength(), 2);
    m_Animation->RemoveClip("part");
    EXPECT_EQ(m_Animation->GetState("part"), nullptr);
    EXPECT_EQ(m_Animation->GetClipCount(), 2);
}

TEST_F(Clip, KeepsItsLimbsInStepWhenItIsCropped) {
    AnimationClip& clip = MakeClip("clip", 0, 6, 2);
    const AnimationCurve<float> line = Line(1, 0, 2, 1);
    clip.SetCurve("Arm/Hand", Transform::kClassID, {}, "localPosition.x", &line);
    m_Animation->AddClip(clip, "part", 30, 90);
    const AnimationClip& part = *m_Animation->GetState("part")->GetClip();
    ASSERT_EQ(part.GetPositionCurves().size(), 2);
    EXPECT_NEAR(part.GetPositionCurves()[0].curve.GetKey(0).time, 0, 1e-5f);
    EXPECT_NEAR(part.GetPositionCurves()[1].curve.GetKey(0).time, 0.5f, 1e-5f);
}
