#pragma once

#include <string>

#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/AnimationManager.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Mono/AddComponent.h"
#include "Tests/BaseClasses/EngineFixture.h"

// An animated "Body" with an "Arm" and its "Hand", and clips that move them.
class AnimatedTest : public EngineTest {
 protected:
    void SetUp() override {
        Animation::InitializeClass();
        GetTimeManager().SetTime(0);
        AccessManagerContext().m_Managers[kAnimationManagerSlot] = NewObject<AnimationManager>();
        AccessManagerContext().m_Managers[kRenderSettingsSlot] = NewObject<RenderSettings>();
        m_Body = CreateGameObject("Body", {"Transform", "Animation"});
        m_Arm = MakeChild("Arm", *m_Body);
        m_Hand = MakeChild("Hand", *m_Arm->GetGameObject());
        m_Animation = FindComponent<Animation>(*m_Body);
    }
    void TearDown() override {
        DestroyObjectNow(m_Body);
        for (const int slot : {kAnimationManagerSlot, kRenderSettingsSlot})
            DestroyObjectNow(PeekManagerBySlot(slot));
    }

    static Transform* MakeChild(const std::string& name, GameObject& parent) {
        Transform* transform = FindComponent<Transform>(*CreateGameObject(name, {"Transform"}));
        transform->SetParent(FindComponent<Transform>(parent), false);
        return transform;
    }

    static AnimationCurve<float> Line(float start, float from, float end, float to) {
        const float slope = (to - from) / (end - start);
        AnimationCurve<float> curve;
        curve.SetKeys({{start, from, slope, slope}, {end, to, slope, slope}});
        return curve;
    }

    // Moves a transform along x, in a straight line.
    static AnimationClip& MakeClip(const std::string& name, float from, float to, float length = 1,
                                   const std::string& path = "Arm") {
        AnimationClip* clip = NewObject<AnimationClip>();
        clip->SetName(name);
        const AnimationCurve<float> line = Line(0, from, length, to);
        clip->SetCurve(path, Transform::kClassID, {}, "localPosition.x", &line);
        return *clip;
    }
    AnimationState& AddClip(const std::string& name, float from, float to, float length = 1,
                            const std::string& path = "Arm") {
        m_Animation->AddClip(MakeClip(name, from, to, length, path), name);
        return *m_Animation->GetState(name);
    }

    // Runs one frame and returns the arm's x position.
    float Advance(double seconds) {
        GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + seconds);
        GetAnimationManager().Update();
        return m_Arm->GetLocalPosition().x;
    }

    GameObject* m_Body = nullptr;
    Transform* m_Arm = nullptr;
    Transform* m_Hand = nullptr;
    Animation* m_Animation = nullptr;
};
