#include <utility>

#include "Runtime/Animation/Animation.h"
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/Animation/SampleAnimation.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Export/AnimationCurveRecord.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Utilities/Report.h"

using NumberCurve = AnimationCurve<float>;
using NumberKey = Keyframe<float>;

// Adds an Animation component and the clip if they are missing.
static void PlayClip(GameObject& gameObject, AnimationClip& clip) {
    Animation* animation = FindComponent<Animation>(gameObject);
    if (!animation)
        animation = static_cast<Animation*>(AddComponent(gameObject, Animation::kClassID, nullptr, nullptr));
    if (!animation->FindStateWithClip(clip)) animation->AddClip(clip, clip.GetName());
    if (const AnimationState* state = animation->FindStateWithClip(clip))
        animation->Play(state->GetName(), kStopSameLayer);
}

static const InternalCalls s_AnimationCalls([] {
    BindProperty<"OrvelEngine.Animation", "clip", &Animation::GetClip, &Animation::SetClip>();
    BindProperty<"OrvelEngine.Animation", "playAutomatically", &Animation::GetPlayAutomatically,
                 &Animation::SetPlayAutomatically>();
    BindProperty<"OrvelEngine.Animation", "wrapMode", &Animation::GetWrapMode, &Animation::SetWrapMode>();
    BindProperty<"OrvelEngine.Animation", "animatePhysics", &Animation::GetAnimatePhysics,
                 &Animation::SetAnimatePhysics>();
    Bind<"OrvelEngine.Animation::get_isPlaying",
         [](const Animation& animation) { return animation.IsPlaying(); }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_IsPlaying",
         [](Animation& animation, const std::string& name) { return animation.IsPlaying(name); }>();

    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Play",
         [](Animation& animation, const std::string& name, PlayMode mode) {
             animation.Play(name, mode);
             return true;
         }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_PlayDefaultAnimation", &Animation::PlayDefaultAnimation>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_CrossFade",
         [](Animation& animation, const std::string& name, float fadeLength, PlayMode mode) {
             animation.CrossFade(name, fadeLength, mode);
         }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Blend", &Animation::Blend>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_CrossFadeQueued",
         [](Animation& animation, const std::string& name, float fadeLength, QueueMode queue, PlayMode mode) {
             return animation.CrossFadeQueued(name, fadeLength, queue, mode);
         }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_PlayQueued",
         [](Animation& animation, const std::string& name, QueueMode queue, PlayMode mode) {
             return animation.CrossFadeQueued(name, 0, queue, mode);
         }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Stop", &Animation::Stop>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Internal_StopByName", &Animation::StopByName>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Rewind", &Animation::Rewind>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Internal_RewindByName", &Animation::RewindByName>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_Sample", &Animation::Sample>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_SyncLayer", &Animation::SyncLayer>();

    Bind<"OrvelEngine.Animation::INTERNAL_CALL_AddClip", &Animation::AddClip>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_RemoveClip",
         [](Animation& animation, const AnimationClip& clip) { animation.RemoveClip(clip); }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_RemoveClip2",
         [](Animation& animation, const std::string& name) { animation.RemoveClip(name); }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_GetClipCount", &Animation::GetClipCount>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_GetState", &Animation::GetState>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_GetStateCount", [](Animation& animation) {
        animation.CreateStatesFromClips();
        return static_cast<int32_t>(animation.GetStates().size());
    }>();
    Bind<"OrvelEngine.Animation::INTERNAL_CALL_GetStateAtIndex", [](Animation& animation, int32_t index) {
        animation.CreateStatesFromClips();
        if (index < 0 || index >= static_cast<int32_t>(animation.GetStates().size()))
            RaiseOrvelException("Animation State out of bounds!");
        return animation.GetStates()[static_cast<size_t>(index)];
    }>();

    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_SampleAnimation",
         [](GameObject& gameObject, const AnimationClip& clip, float time) {
             SampleAnimation(gameObject, clip, time, kWrapOnce);
         }>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_PlayAnimation", &PlayClip>();
    Bind<"OrvelEngine.GameObject::INTERNAL_CALL_StopAnimation", [](GameObject& gameObject) {
        if (Animation* animation = FindComponent<Animation>(gameObject)) animation->Stop();
    }>();
});

static const InternalCalls s_AnimationStateCalls([] {
    BindProperty<"OrvelEngine.AnimationState", "enabled", &AnimationState::IsEnabled,
                 &AnimationState::SetEnabled>();
    BindProperty<"OrvelEngine.AnimationState", "weight", &AnimationState::GetWeight,
                 &AnimationState::SetWeight>();
    BindProperty<"OrvelEngine.AnimationState", "wrapMode", &AnimationState::GetWrapMode,
                 &AnimationState::SetWrapMode>();
    BindProperty<"OrvelEngine.AnimationState", "time",
                 [](const AnimationState& state) { return static_cast<float>(state.GetTime()); },
                 [](AnimationState& state, float time) { state.SetTime(time); }>();
    BindProperty<"OrvelEngine.AnimationState", "normalizedTime",
                 [](const AnimationState& state) { return static_cast<float>(state.GetNormalizedTime()); },
                 [](AnimationState& state, float time) { state.SetNormalizedTime(time); }>();
    BindProperty<"OrvelEngine.AnimationState", "speed", &AnimationState::GetSpeed,
                 &AnimationState::SetSpeed>();
    BindProperty<"OrvelEngine.AnimationState", "normalizedSpeed", &AnimationState::GetNormalizedSpeed,
                 &AnimationState::SetNormalizedSpeed>();
    Bind<"OrvelEngine.AnimationState::get_length", &AnimationState::GetLength>();
    BindProperty<"OrvelEngine.AnimationState", "layer", &AnimationState::GetLayer,
                 &AnimationState::SetLayer>();
    Bind<"OrvelEngine.AnimationState::get_clip", &AnimationState::GetClip>();
    BindProperty<"OrvelEngine.AnimationState", "name", &AnimationState::GetName, &AnimationState::SetName>();
    BindProperty<"OrvelEngine.AnimationState", "blendMode", &AnimationState::GetBlendMode,
                 &AnimationState::SetBlendMode>();
    Bind<"OrvelEngine.AnimationState::INTERNAL_CALL_AddMixingTransform",
         &AnimationState::AddMixingTransform>();
});

// The fields of a managed AnimationEvent. It owns its event, or borrows a clip's event while that is being
// sent.
struct ScriptAnimationEvent {
    AnimationEvent* event;
    int32_t isOwned;
};

static AnimationEvent& GetEvent(MonoObject* object) {
    if (!object) RaiseNullReferenceException();
    AnimationEvent* event = GetFirstScriptField<ScriptAnimationEvent>(object).event;
    if (!event) RaiseNullReferenceExceptionMessage("Animation Event is out of scope");
    return *event;
}

static AnimationEvent& GetOwnEvent(MonoObject* object) {
    AnimationEvent& event = GetEvent(object);
    if (!GetFirstScriptField<ScriptAnimationEvent>(object).isOwned)
        RaiseOrvelException(
            "AnimationEvents sent by an Animation Event callback may not modify the AnimationEvent data");
    return event;
}

template <ManagedName kProperty, auto kField>
static void BindEventField() {
    using Value = std::remove_cvref_t<decltype(std::declval<AnimationEvent>().*kField)>;
    constexpr ManagedName className = "OrvelEngine.AnimationEvent";
    Bind<className + "::get_" + kProperty.text,
         [](MonoObject* event) -> Value { return GetEvent(event).*kField; }>();
    Bind<className + "::set_" + kProperty.text,
         [](MonoObject* event, const Value& value) { GetOwnEvent(event).*kField = value; }>();
}

static const InternalCalls s_AnimationEventCalls([] {
    Bind<"OrvelEngine.AnimationEvent::.ctor", [](MonoObject* object) {
        GetFirstScriptField<ScriptAnimationEvent>(object) = {new AnimationEvent, 1};
    }>();
    BindRelease<"OrvelEngine.AnimationEvent::INTERNAL_CALL_Destroy", [](MonoObject* object) {
        delete std::exchange(GetFirstScriptField<ScriptAnimationEvent>(object).event, nullptr);
    }>();
    BindEventField<"time", &AnimationEvent::time>();
    BindEventField<"functionName", &AnimationEvent::functionName>();
    BindEventField<"data", &AnimationEvent::data>();
    BindEventField<"messageOptions", &AnimationEvent::messageOptions>();
    Bind<"OrvelEngine.AnimationEvent::get_animationState",
         [](MonoObject* event) { return GetEvent(event).stateSender; }>();
});

static void SetClipCurve(AnimationClip& clip, const std::string& relativePath, MonoClass* type,
                         const std::string& propertyName, const NumberCurve* curve) {
    if (!type) RaiseNullReferenceException();
    const ClassID classID = ScriptClassToClassID(type);
    const MonoScript* script = nullptr;
    if (classID == MonoBehaviour::kClassID) {
        script = MonoManager::FindScriptByClass(type);
        if (!script) return ReportError("The script class couldn't be found", &clip);
    }
    clip.SetCurve(relativePath, classID, script, propertyName, curve);
}

static const InternalCalls s_AnimationClipCalls([] {
    Bind<"OrvelEngine.AnimationClip::.ctor",
         [](MonoObject* wrapper) { AttachManagedWrapper(*NewObject<AnimationClip>(), wrapper); }>();
    Bind<"OrvelEngine.AnimationClip::get_length", &AnimationClip::GetLength>();
    Bind<"OrvelEngine.AnimationClip::get_frameRate", &AnimationClip::GetSampleRate>();
    Bind<"OrvelEngine.AnimationClip::INTERNAL_CALL_SetCurve", &SetClipCurve>();
    Bind<"OrvelEngine.AnimationClip::INTERNAL_CALL_EnsureQuaternionContinuity",
         &AnimationClip::EnsureQuaternionContinuity>();
    Bind<"OrvelEngine.AnimationClip::INTERNAL_CALL_ClearCurves", &AnimationClip::ClearCurves>();
    Bind<"OrvelEngine.AnimationClip::INTERNAL_CALL_AddEvent",
         [](AnimationClip& clip, MonoObject* event) { clip.AddEvent(GetEvent(event)); }>();
});

static int32_t CheckIndex(const NumberCurve& curve, int32_t index) {
    if (index < 0 || index >= curve.GetKeyCount()) RaiseIndexOutOfRangeException("");
    return index;
}

static const InternalCalls s_AnimationCurveCalls([] {
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_Init",
         [](MonoObject* wrapper, std::optional<std::vector<NumberKey>> keys) {
             NumberCurve* curve = new NumberCurve;
             GetFirstScriptField<NumberCurve*>(wrapper) = curve;
             if (keys) curve->SetKeys(std::move(*keys));
         }>();
    BindRelease<"OrvelEngine.AnimationCurve::INTERNAL_CALL_Cleanup", [](MonoObject* wrapper) {
        delete std::exchange(GetFirstScriptField<NumberCurve*>(wrapper), nullptr);
    }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_Evaluate", &NumberCurve::Evaluate>();
    Bind<"OrvelEngine.AnimationCurve::get_length", &NumberCurve::GetKeyCount>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_GetKeys", &NumberCurve::GetKeys>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_SetKeys", &NumberCurve::SetKeys>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_GetKey_Internal",
         [](const NumberCurve& curve, int32_t index) { return curve.GetKey(CheckIndex(curve, index)); }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_AddKey",
         [](NumberCurve& curve, float time, float value) { return curve.AddKey(time, value); }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_AddKey_Internal",
         [](NumberCurve& curve, const NumberKey& key) { return curve.AddKey(key); }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_MoveKey",
         [](NumberCurve& curve, int32_t index, const NumberKey& key) {
             return curve.MoveKey(CheckIndex(curve, index), key);
         }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_RemoveKey", [](NumberCurve& curve, int32_t index) {
        const int32_t key = CheckIndex(curve, index);
        curve.RemoveKeys(key, key + 1);
    }>();
    Bind<"OrvelEngine.AnimationCurve::INTERNAL_CALL_SmoothTangents",
         [](NumberCurve& curve, int32_t index, float weight) {
             curve.SmoothTangents(CheckIndex(curve, index), weight);
         }>();
    BindProperty<"OrvelEngine.AnimationCurve", "preWrapMode", &NumberCurve::GetPreInfinity,
                 &NumberCurve::SetPreInfinity>();
    BindProperty<"OrvelEngine.AnimationCurve", "postWrapMode", &NumberCurve::GetPostInfinity,
                 &NumberCurve::SetPostInfinity>();
});
