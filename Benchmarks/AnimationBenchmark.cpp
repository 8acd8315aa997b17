#include <benchmark/benchmark.h>

#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/AnimationManager.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Mono/AddComponent.h"
#include "Tests/BaseClasses/EngineFixture.h"

// One frame of 100 characters of 30 bones, each playing a clip that rotates and moves every bone. The
// baseline only evaluates their curves.

namespace {

constexpr int kCharacterCount = 100;
constexpr int kBoneCount = 30;
constexpr int kKeyCount = 40;
constexpr float kClipLength = 2;
constexpr double kFrame = 1.0 / 30;

class Engine : public EngineTest {
 public:
    static void Start() {
        SetUpTestSuite();
        if (PeekManagerBySlot(kAnimationManagerSlot)) return;
        AccessManagerContext().m_Managers[kAnimationManagerSlot] = NewObject<AnimationManager>();
        Animation::InitializeClass();
    }
    void TestBody() override {}
};

// Four chains that begin at the hips.
std::string GetBonePath(int bone) {
    std::string path = "Bone0";
    for (int i = 1 + (bone - 1) % 4; bone > 0 && i <= bone; i += 4) path += "/Bone" + std::to_string(i);
    return path;
}

AnimationClip& MakeClip() {
    AnimationClip& clip = *NewObject<AnimationClip>();
    const auto setCurve = [&](int bone, const char* property, float start) {
        AnimationCurve<float> curve;
        for (int i = 0; i < kKeyCount; ++i)
            curve.AddKey(kClipLength * static_cast<float>(i) / (kKeyCount - 1),
                         start + 0.1f * static_cast<float>((i * 7 + bone) % 10));
        clip.SetCurve(GetBonePath(bone), Transform::kClassID, {}, property, &curve);
    };
    for (int bone = 0; bone < kBoneCount; ++bone) {
        setCurve(bone, "localRotation.x", 0);
        setCurve(bone, "localRotation.w", 1);
        setCurve(bone, "localPosition.y", 0);
    }
    return clip;
}

// No two characters are in the same phase.
float GetPhase(int character) {
    return kClipLength * static_cast<float>(character * 37 % kCharacterCount) / kCharacterCount;
}

Animation& MakeCharacter(AnimationClip& clip, float phase) {
    GameObject* character = CreateGameObject("Character", {"Transform", "Animation"});
    for (int bone = 0; bone < kBoneCount; ++bone) {
        const std::string path = GetBonePath(bone);
        const size_t slash = path.rfind('/');
        Transform* root = FindComponent<Transform>(*character);
        Transform* parent = slash == std::string::npos ? root : root->FindChildByPath(path.substr(0, slash));
        GameObject* gameObject = CreateGameObject("Bone" + std::to_string(bone), {"Transform"});
        FindComponent<Transform>(*gameObject)->SetParent(parent, false);
    }
    Animation& animation = *FindComponent<Animation>(*character);
    animation.SetWrapMode(kWrapLoop);
    animation.AddClip(clip, "walk");
    animation.Play("walk", kStopAll);
    animation.GetState("walk")->SetTime(phase);
    return animation;
}

}  // namespace

static void AnimateCharacters(benchmark::State& state) {
    Engine::Start();
    AnimationClip& clip = MakeClip();
    std::vector<Animation*> characters;
    for (int i = 0; i < kCharacterCount; ++i) characters.push_back(&MakeCharacter(clip, GetPhase(i)));
    for (auto _ : state) {
        GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + kFrame);
        GetAnimationManager().Update();
    }
    for (Animation* character : characters) DestroyObjectNow(character->GetGameObject());
    DestroyObjectNow(&clip);
}
BENCHMARK(AnimateCharacters)->Unit(benchmark::kMicrosecond);

static void EvaluateCurves(benchmark::State& state) {
    Engine::Start();
    AnimationClip& clip = MakeClip();
    float time = 0;
    for (auto _ : state) {
        time += static_cast<float>(kFrame);
        for (int i = 0; i < kCharacterCount; ++i) {
            const float place = Repeat(time + GetPhase(i), kClipLength);
            for (const QuaternionCurve& rotation : clip.GetRotationCurves())
                benchmark::DoNotOptimize(rotation.curve.Evaluate(place));
            for (const Vector3Curve& position : clip.GetPositionCurves())
                benchmark::DoNotOptimize(position.curve.Evaluate(place));
        }
    }
    DestroyObjectNow(&clip);
}
BENCHMARK(EvaluateCurves)->Unit(benchmark::kMicrosecond);
