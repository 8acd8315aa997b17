#include "Runtime/Animation/BlendWeights.h"
#include "Runtime/Animation/SampleAnimation.h"
#include "Runtime/Camera/Light.h"
#include "Tests/Animation/AnimationFixture.h"

using Animated = AnimatedTest;

TEST(BlendWeightsTest, HigherLayersTakeTheirShareFirst) {
    const struct {
        std::vector<LayerWeight> states;
        std::vector<float> shares;
    } cases[] = {
        {{{0, 0.5f}, {0, 0.5f}}, {0.5f, 0.5f}},
        {{{0, 0.2f}}, {1}},
        {{{0, 1}, {0, 3}}, {0.25f, 0.75f}},
        {{{1, 1}, {0, 1}, {0, 1}}, {1, 0, 0}},
        {{{1, 0.5f}, {0, 1}, {0, 1}}, {0.5f, 0.25f, 0.25f}},
        {{{2, 0.5f}, {1, 0.5f}, {0, 1}}, {0.5f, 0.25f, 0.25f}},
        {{{0, 0}}, {0}},
        {{}, {}},
    };
    for (const auto& c : cases) {
        std::vector<LayerWeight> states = c.states;
        ComputeBlendWeights(states);
        for (size_t i = 0; i < states.size(); ++i)
            EXPECT_NEAR(states[i].weight, c.shares[i], 1e-6f) << i << " of " << states.size();
    }
}

TEST_F(Animated, FollowTheirWrapMode) {
    // Where the arm is after 0.5, 1.5, 2.5 and 3.5 s of a clip that takes it from 0 to 2 in two seconds.
    const struct {
        WrapMode wrapMode;
        std::vector<float> places;
        bool isPlaying;
    } cases[] = {
        {kWrapDefault, {0.5f, 1.5f, 2, 2}, false},     {kWrapOnce, {0.5f, 1.5f, 2, 2}, false},
        {kWrapLoop, {0.5f, 1.5f, 0.5f, 1.5f}, true},   {kWrapPingPong, {0.5f, 1.5f, 1.5f, 0.5f}, true},
        {kWrapClampForever, {0.5f, 1.5f, 2, 2}, true},
    };
    AnimationState& state = AddClip("walk", 0, 2, 2);
    for (const auto& c : cases) {
        state.SetWrapMode(c.wrapMode);
        state.SetTime(0);
        m_Animation->Play("walk", kStopSameLayer);
        for (size_t i = 0; i < c.places.size(); ++i)
            EXPECT_NEAR(Advance(i == 0 ? 0.5 : 1), c.places[i], 1e-5f) << c.wrapMode << ", " << i;
        EXPECT_EQ(m_Animation->IsPlaying(), c.isPlaying) << c.wrapMode;
    }
    // Backwards, and after a pause that does not count.
    state.SetSpeed(-1);
    state.SetTime(2);
    state.SetEnabled(false);
    Advance(5);
    state.SetEnabled(true);
    EXPECT_NEAR(Advance(0.5), 1.5f, 1e-5f);
}

TEST_F(Animated, KeepTheirPrecisionThroughHoursOfLooping) {
    AnimationState& state = AddClip("walk", 0, 1);
    state.SetWrapMode(kWrapLoop);
    m_Animation->Play("walk", kStopAll);
    state.SetTime(1e6);
    EXPECT_NEAR(Advance(0.25), 0.25f, 1e-5f);
}

TEST_F(Animated, CrossFade) {
    AddClip("left", -1, -1);
    AddClip("right", 1, 1);
    m_Animation->SetWrapMode(kWrapLoop);
    m_Animation->Play("left", kStopSameLayer);
    EXPECT_EQ(Advance(0.1), -1);
    m_Animation->CrossFade("right", 1, kStopSameLayer);
    EXPECT_NEAR(Advance(0.25), -0.5f, 1e-5f);
    EXPECT_NEAR(Advance(0.5), 0.5f, 1e-5f);
    // A second, slower fade to the same weight does not delay the first.
    m_Animation->CrossFade("right", 9, kStopSameLayer);
    EXPECT_EQ(Advance(0.3), 1);
    EXPECT_FALSE(m_Animation->IsPlaying("left"));
    EXPECT_TRUE(m_Animation->IsPlaying("right"));

    // A script may enable a state by hand: no cross-fade from before stops it.
    AnimationState& left = *m_Animation->GetState("left");
    left.SetEnabled(true);
    left.SetWeight(1);
    for (int i = 0; i < 2; ++i) EXPECT_NEAR(Advance(0.1), 0, 1e-5f);
    left.Stop();

    m_Animation->Blend("left", 1, 0);
    EXPECT_NEAR(Advance(0.1), 0, 1e-5f);
    m_Animation->Stop();
    m_Animation->GetState("right")->SetLayer(1);
    for (const char* name : {"left", "right"}) m_Animation->Play(name, kStopSameLayer);
    EXPECT_EQ(Advance(0.1), 1);
    EXPECT_TRUE(m_Animation->IsPlaying("left"));
    m_Animation->Play("left", kStopAll);
    EXPECT_EQ(Advance(0.1), -1);
}

TEST_F(Animated, ShowAClipThatIsShorterThanItsFades) {
    AddClip("walk", 0, 0).SetWrapMode(kWrapLoop);
    AddClip("punch", 10, 10, 0.25f);
    m_Animation->Play("walk", kStopSameLayer);
    Advance(0.1);
    m_Animation->CrossFade("punch", 0.3f, kStopSameLayer);
    EXPECT_GT(Advance(0.1), 3);
    for (int i = 0; i < 3; ++i) Advance(0.1);
    EXPECT_FALSE(m_Animation->IsPlaying());
}

TEST_F(Animated, EndInTheLastPoseAtAnySpeedAndFrameRate) {
    AnimationState& state = AddClip("open", 0, 0.5f, 0.5f);
    // The clip gets its full length after its state was created.
    const AnimationCurve<float> line = Line(0, 0, 1, 1);
    state.GetClip()->SetCurve("Arm", Transform::kClassID, {}, "localPosition.x", &line);
    for (const WrapMode wrapMode : {kWrapDefault, kWrapOnce}) {
        for (const float fadeLength : {0.0f, 0.3f}) {
            for (const float speed : {-0.5f, -1.0f, -3.0f, 0.5f, 1.0f, 3.0f}) {
                for (const float frame : {0.07f, 1 / 30.0f}) {
                    SCOPED_TRACE(testing::Message()
                                 << "wrap mode " << wrapMode << ", faded over " << fadeLength << " s, speed "
                                 << speed << ", frames of " << frame << " s");
                    state.SetWrapMode(wrapMode);
                    state.SetSpeed(speed);
                    state.SetTime(speed < 0 ? 1 : 0);
                    m_Animation->CrossFade("open", fadeLength, kStopSameLayer);
                    int stepCount = 0;
                    while (m_Animation->IsPlaying() && ++stepCount < 100) Advance(frame);
                    EXPECT_EQ(m_Arm->GetLocalPosition().x, speed < 0 ? 0 : 1);
                    EXPECT_TRUE(speed > 0 || std::abs(stepCount + 1 / speed / frame) < 1.01f) << stepCount;
                }
            }
        }
    }
}

TEST_F(Animated, EndInTheLastPoseBesideOthers) {
    AddClip("open", 0, 1);
    AnimationState& turn = AddClip("turn", 0, 1, 1, "Arm/Hand");
    turn.SetLayer(1);
    for (const WrapMode wrapMode : {kWrapLoop, kWrapOnce}) {
        turn.SetWrapMode(wrapMode);
        for (const char* name : {"open", "turn"}) m_Animation->Play(name, kStopSameLayer);
        for (int i = 0; i < 15; ++i) Advance(0.07);
        EXPECT_EQ(m_Arm->GetLocalPosition().x, 1) << wrapMode;
    }

    // Two that end together keep their shares.
    AddClip("lean", 0, 4);
    AddClip("crouch", 0, 8);
    m_Animation->Blend("lean", 0.25f, 0);
    m_Animation->Blend("crouch", 0.75f, 0);
    for (int i = 0; i < 15; ++i) Advance(0.07);
    EXPECT_FLOAT_EQ(m_Arm->GetLocalPosition().x, 7);
}

TEST_F(Animated, StartQueuedStatesInOrder) {
    AddClip("first", 0, 1);
    AddClip("second", 5, 6);
    m_Animation->Play("first", kStopSameLayer);
    AnimationState* second = m_Animation->CrossFadeQueued("second", 0, kCompleteOthers, kStopSameLayer);
    m_Animation->Play("first", kQueueBehindOthers);
    EXPECT_EQ(second->GetName(), "second - Queued Clone");
    EXPECT_EQ(m_Animation->GetStates().size(), 4);
    EXPECT_NEAR(Advance(0.9), 0.9f, 1e-5f);
    // It starts in the update in which the first one ends.
    EXPECT_NEAR(Advance(0.2), 5, 1e-5f);
    EXPECT_NEAR(Advance(0.5), 5.5f, 1e-5f);
    EXPECT_NEAR(Advance(0.6), 0, 1e-5f);
    EXPECT_EQ(m_Animation->GetStates().size(), 3);
    EXPECT_NEAR(Advance(0.5), 0.5f, 1e-5f);

    // Removing a clip removes its queued copies.
    m_Animation->CrossFadeQueued("second", 0, kCompleteOthers, kStopSameLayer);
    m_Animation->RemoveClip(*m_Animation->GetState("second")->GetClip());
    Advance(2);
    Advance(2);
    EXPECT_FALSE(m_Animation->IsPlaying());
    EXPECT_EQ(m_Animation->GetStates().size(), 1);

    testing::internal::CaptureStdout();
    EXPECT_EQ(m_Animation->CrossFadeQueued("third", 0, kPlayNow, kStopAll), nullptr);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("The animation state third could not be played"),
              std::string::npos);
}

TEST_F(Animated, KeepPlayingAQueuedCopyOfARemovedClip) {
    AddClip("idle", 0, 0);
    m_Animation->Play("idle", kStopSameLayer);
    Advance(0.1);
    AddClip("wave", 2, 3);
    m_Animation->CrossFadeQueued("wave", 0, kPlayNow, kStopSameLayer);
    m_Animation->RemoveClip("wave");
    EXPECT_NEAR(Advance(0.5), 2.5f, 1e-5f);
}

TEST_F(Animated, StayInStepInASyncedLayer) {
    AnimationState& walk = AddClip("walk", 0, 1, 1);
    AnimationState& run = AddClip("run", 0, 2, 2);
    m_Animation->SetWrapMode(kWrapLoop);
    m_Animation->SyncLayer(0);
    for (const char* name : {"walk", "run"}) m_Animation->Blend(name, 1, 0);
    Advance(0.1);
    Advance(0.1);
    const double start = walk.GetNormalizedTime();
    Advance(1);
    EXPECT_NEAR(walk.GetNormalizedTime() - start, 0.75, 1e-4);
    EXPECT_NEAR(run.GetNormalizedTime() - start, 0.75, 1e-4);
    EXPECT_EQ(run.GetSpeed(), 1);
}

TEST_F(Animated, MixAndAddStates) {
    // One for the whole body, one for the hand only, and one on top.
    const AnimationCurve<float> line = Line(0, 3, 1, 3);
    AnimationState& body = AddClip("body", 1, 1);
    body.GetClip()->SetCurve("Arm/Hand", Transform::kClassID, {}, "localPosition.x", &line);
    AnimationState& wave = AddClip("wave", 7, 7);
    wave.GetClip()->SetCurve("Arm/Hand", Transform::kClassID, {}, "localPosition.x", &line);
    wave.GetClip()->SetCurve("Arm/Hand", Transform::kClassID, {}, "localScale.x", &line);
    wave.SetLayer(1);
    AnimationState& breath = AddClip("breath", 10, 12);
    breath.SetBlendMode(kAdditive);
    breath.SetLayer(2);
    m_Animation->SetWrapMode(kWrapClampForever);
    for (const char* name : {"body", "wave"}) m_Animation->Play(name, kStopSameLayer);
    EXPECT_EQ(Advance(0.1), 7);
    wave.AddMixingTransform(m_Hand, true);
    // A queued copy animates the same transforms.
    m_Animation->CrossFadeQueued("wave", 0, kPlayNow, kStopSameLayer);
    EXPECT_EQ(Advance(0.1), 1);
    EXPECT_EQ(m_Hand->GetLocalScale().x, 3);
    m_Animation->Blend("breath", 0.5f, 0);
    Advance(0);
    EXPECT_NEAR(Advance(0.5), 1.5f, 1e-5f);
    // With nothing below it, it still adds the same in every frame; a script may move what it adds to.
    m_Animation->StopByName("body");
    EXPECT_NEAR(Advance(0.25), 1.75f, 1e-5f);
    EXPECT_NEAR(Advance(0), 1.75f, 1e-5f);
    m_Arm->SetLocalPosition({5, 0, 0});
    EXPECT_NEAR(Advance(0), 5.75f, 1e-5f);
    // Moved along another axis, it does not start from where the animation has put it.
    for (int i = 0; i < 3; ++i) {
        m_Arm->SetLocalPosition(m_Arm->GetLocalPosition() + Vector3f::yAxis);
        EXPECT_NEAR(Advance(0), 5.75f, 1e-5f);
    }
    EXPECT_EQ(m_Arm->GetLocalPosition().y, 3);
    // Nor when it is taken off and put back, another animated object is destroyed, or its game object is used
    // again.
    for (Transform* parent : {static_cast<Transform*>(nullptr), FindComponent<Transform>(*m_Body)}) {
        m_Arm->SetParent(parent, false);
        EXPECT_NEAR(Advance(0), 5.75f, 1e-5f);
    }
    DestroyObjectNow(m_Hand->GetGameObject());
    EXPECT_NEAR(Advance(0), 5.75f, 1e-5f);
    m_Body->BecomeInactive(kDeactivate);
    m_Body->BecomeActive();
    m_Animation->GetState("breath")->SetBlendMode(kAdditive);
    m_Animation->Blend("breath", 0.5f, 0);
    Advance(0);
    EXPECT_NEAR(Advance(0.5), 5.5f, 1e-5f);
}

TEST_F(Animated, BlendRotationsAlongTheShorterArc) {
    // The same rotation twice, once by the negative quaternion.
    for (const float sign : {1.0f, -1.0f}) {
        AnimationClip* clip = NewObject<AnimationClip>();
        const AnimationCurve<float> y = Line(0, 0.6f * sign, 1, 0.6f * sign),
                                    w = Line(0, 0.8f * sign, 1, 0.8f * sign);
        clip->SetCurve("Arm", Transform::kClassID, {}, "localRotation.y", &y);
        clip->SetCurve("Arm", Transform::kClassID, {}, "localRotation.w", &w);
        const std::string name = sign > 0 ? "a" : "b";
        m_Animation->AddClip(*clip, name);
        m_Animation->Blend(name, 1, 0);
    }
    Advance(0.1);
    EXPECT_NEAR(std::abs(Dot(m_Arm->GetLocalRotation(), {0, 0.6f, 0, 0.8f})), 1, 1e-5f);
}

TEST_F(Animated, DoNotCapsizeWhenTheyRockAndAreSteered) {
    // Additive, from upright to a lean of 0.4 radians and back.
    AnimationState& rock = AddClip("rock", 0, 0);
    const AnimationCurve<float> z = Line(0, 0, 1, std::sin(0.2f)), w = Line(0, 1, 1, std::cos(0.2f));
    rock.GetClip()->SetCurve("Arm", Transform::kClassID, {}, "localRotation.z", &z);
    rock.GetClip()->SetCurve("Arm", Transform::kClassID, {}, "localRotation.w", &w);
    rock.SetBlendMode(kAdditive);
    rock.SetWrapMode(kWrapPingPong);
    const Quaternionf step = QuaternionFromAxisAngle(Vector3f::yAxis, 0.02f);
    const auto getLean = [this] {
        return std::acos(
            Dot(QuaternionRotateVector(m_Arm->GetLocalRotation(), Vector3f::yAxis), Vector3f::yAxis));
    };
    // A script may turn them further, about their own axis or their parent's, or set the whole rotation.
    enum { kOwnAxis, kParentAxis, kWholeRotation, kWayCount };
    for (int way = 0; way < kWayCount; ++way) {
        m_Arm->SetLocalRotation(Quaternionf::identity);
        m_Animation->Play("rock", kStopAll);
        rock.SetTime(0);
        Advance(0);
        Quaternionf course = Quaternionf::identity;
        float greatestLean = 0;
        for (int frame = 0; frame < 300; ++frame) {
            const Quaternionf now = m_Arm->GetLocalRotation();
            course = course * step;
            m_Arm->SetLocalRotation(way == kOwnAxis ? now * step : way == kParentAxis ? step * now : course);
            Advance(1 / 30.0);
            greatestLean = std::max(greatestLean, getLean());
        }
        EXPECT_GT(greatestLean, 0.35f) << way;
        EXPECT_LT(greatestLean, 0.5f) << way;
    }
}

TEST_F(Animated, SetFieldsOfComponents) {
    Light* light =
        static_cast<Light*>(AddComponent(*m_Arm->GetGameObject(), Light::kClassID, nullptr, nullptr));
    AnimationState& state = AddClip("glow", 0, 0);
    const AnimationCurve<float> up = Line(0, 0, 1, 4), down = Line(0, 1, 1, 0);
    const auto set = [&](const char* property, const AnimationCurve<float>& curve) {
        state.GetClip()->SetCurve("Arm", Light::kClassID, {}, property, &curve);
    };
    set("m_Intensity", up);
    set("m_Color.g", up);
    set("m_Enabled", down);
    // A field that is no float, and one that does not exist, are ignored.
    set("m_Type", up);
    set("m_Warmth", up);
    m_Animation->Play("glow", kStopAll);
    Advance(0.25);
    EXPECT_EQ(light->GetIntensity(), 1);
    EXPECT_EQ(light->GetColor().g, 1);
    EXPECT_TRUE(light->IsAddedToManager());
    Advance(0.75);
    EXPECT_FALSE(light->IsAddedToManager());
    EXPECT_EQ(light->GetType(), kLightPoint);

    SampleAnimation(*m_Body, *state.GetClip(), 0.5f, kWrapOnce);
    EXPECT_EQ(light->GetIntensity(), 2);
    EXPECT_TRUE(light->IsAddedToManager());
}

TEST_F(Animated, SurviveTheDestructionOfAnimatedObjects) {
    AnimationClip& clip = MakeClip("walk", 1, 1);
    // Two animations move the same hand.
    Animation* second =
        static_cast<Animation*>(AddComponent(*m_Arm->GetGameObject(), Animation::kClassID, nullptr, nullptr));
    AddClip("body", 1, 1, 1, "Arm/Hand").SetWrapMode(kWrapLoop);
    second->AddClip(MakeClip("arm", 2, 2, 1, "Hand"), "arm");
    second->SetWrapMode(kWrapLoop);
    m_Animation->Play("body", kStopAll);
    second->Play("arm", kStopAll);
    Advance(0.1);
    EXPECT_EQ(m_Hand->GetLocalPosition().x, 2);
    DestroyObjectNow(m_Hand->GetGameObject());
    Advance(0.1);
    // A new object of the same name is animated instead.
    m_Hand = MakeChild("Hand", *m_Arm->GetGameObject());
    m_Animation->AddClip(clip, "walk");
    m_Animation->Play("walk", kStopAll);
    EXPECT_EQ(Advance(0.1), 1);

    DestroyObjectNow(&clip);
    m_Arm->SetLocalPosition({5, 0, 0});
    EXPECT_EQ(Advance(0.1), 5);
    EXPECT_EQ(m_Animation->GetState("walk")->GetClip(), nullptr);
}

TEST_F(Animated, LetGoOfPartsThatLeaveTheHierarchy) {
    AddClip("swing", 2, 2, 1, "Arm/Hand").SetWrapMode(kWrapLoop);
    m_Animation->Play("swing", kStopAll);
    const auto getHandAfterMoveTo = [&](Transform* parent) {
        m_Hand->SetParent(parent, false);
        m_Hand->SetLocalPosition({7, 0, 0});
        Advance(0.1);
        return m_Hand->GetLocalPosition().x;
    };
    EXPECT_EQ(getHandAfterMoveTo(m_Arm), 2);
    EXPECT_EQ(getHandAfterMoveTo(nullptr), 7);
    EXPECT_EQ(getHandAfterMoveTo(m_Arm), 2);
    EXPECT_EQ(getHandAfterMoveTo(FindComponent<Transform>(*m_Body)), 7);
    EXPECT_EQ(getHandAfterMoveTo(m_Arm), 2);
}

TEST_F(Animated, UpdateInFixedStepsWhenAnimatingPhysics) {
    const auto catchUp = [] {
        while (GetTimeManager().StepFixedTime()) GetAnimationManager().Update();
    };
    AddClip("walk", 0, 1).SetWrapMode(kWrapClampForever);
    catchUp();
    m_Animation->Play("walk", kStopAll);
    EXPECT_NEAR(Advance(0.25), 0.25f, 1e-5f);
    m_Animation->SetAnimatePhysics(true);
    EXPECT_NEAR(Advance(0.5), 0.25f, 1e-5f);
    catchUp();
    EXPECT_NEAR(m_Arm->GetLocalPosition().x, 0.75f, 0.02f);

    // What starts as a frame begins, like the animations of a level that has just been loaded, does not play
    // the end of its loop in the fixed steps that lead up to that frame.
    AddClip("drive", 0, 10).SetWrapMode(kWrapLoop);
    GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + 0.03);
    m_Animation->Play("drive", kStopAll);
    while (GetTimeManager().StepFixedTime()) {
        GetAnimationManager().Update();
        EXPECT_LT(m_Arm->GetLocalPosition().x, 0.5f);
    }
}

TEST_F(Animated, PlayAsAnotherPlayerReports) {
    AnimationState& state = AddClip("open", 0, 1);
    const struct {
        bool isEnabled;
        float time;
        float placeAfterwards;
    } reports[] = {
        {true, 0.5f, 0.55f},
        {true, 0.6f, 0.65f},
        // Its speed is not reported, but here it has become negative.
        {true, 0.5f, 0.45f},
        {true, 0.4f, 0.35f},
        {false, 0.35f, 0.35f},
        // Stopped on its way, and at its end.
        {true, 0.8f, 0.85f},
        {false, 0.85f, 0.85f},
        {true, 0.8f, 0.85f},
        {false, 1, 1},
        // Played again, it is a clip like any other.
        {true, 0.05f, 0.1f},
        {true, 0.15f, 0.2f},
        {true, 0.25f, 0.3f},
        // It turns near its start, and is then rewound to its end.
        {true, 0.2f, 0.15f},
        {true, 0.95f, 0.9f},
    };
    for (const auto& report : reports) {
        m_Animation->Follow({{&state, report.isEnabled, 1, report.time}});
        EXPECT_NEAR(Advance(0.05), report.placeAfterwards, 1e-5f) << report.time;
    }
    // What this player has started himself stops where it is, however far the other one's came before.
    state.Stop();
    state.SetSpeed(1);
    m_Animation->Play("open", kStopAll);
    EXPECT_NEAR(Advance(0.2), 0.2f, 1e-5f);
    m_Animation->Follow({{&state, false, 1, 1}});
    EXPECT_NEAR(Advance(0.05), 0.2f, 1e-5f);
    // Whatever time he has reported, the next one counts.
    for (const float time : {std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()}) {
        for (const bool isEnabled : {true, true, false}) {
            m_Animation->Follow({{&state, isEnabled, 1, time}});
            Advance(0.05);
        }
        m_Animation->Follow({{&state, true, 1, 0.05f}});
        EXPECT_NEAR(Advance(0.05), 0.1f, 1e-5f) << time;
    }
}

TEST_F(Animated, GoOnAfterTheyWereDisabled) {
    AddClip("walk", 0, 1).SetWrapMode(kWrapClampForever);
    m_Animation->Play("walk", kStopAll);
    EXPECT_EQ(Advance(0.25), 0.25f);
    m_Animation->SetEnabled(false);
    EXPECT_EQ(Advance(0.5), 0.25f);
    m_Animation->SetEnabled(true);
    EXPECT_EQ(Advance(0.25), 0.5f);
}

TEST_F(Animated, PauseWhileCulled) {
    AddClip("walk", 0, 1).SetWrapMode(kWrapClampForever);
    m_Animation->Play("walk", kStopAll);
    m_Animation->EnableVisibilityCulling();
    EXPECT_EQ(Advance(0.5), 0);
    m_Animation->RendererVisibilityChanged(true);
    EXPECT_EQ(m_Arm->GetLocalPosition().x, 0.5f);
    EXPECT_EQ(Advance(0.25), 0.75f);
    m_Animation->RendererVisibilityChanged(false);
    EXPECT_EQ(Advance(0.25), 0.75f);
}
