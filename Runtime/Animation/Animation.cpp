#include "Runtime/Animation/Animation.h"

#include <algorithm>
#include <utility>

#include "Runtime/Animation/AnimationBinding.h"
#include "Runtime/Animation/AnimationManager.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Serialize/TypeConversion.h"

IMPLEMENT_ENGINE_CLASS(Animation, &Animation::InitializeClass)

void Animation::InitializeClass() {
    AnimationClip::SetClipChangedCallback(&AnimationState::OnClipChanged);
    RegisterFieldRename("Animation", "m_PlayFixedFrameRate", "m_AnimatePhysics");
}

Animation::Animation(ObjectCreationMode mode) : Behaviour(mode), m_ManagerNode(this) {}

Animation::~Animation() = default;

void Animation::Withdraw() {
    Super::Withdraw();
    ReleaseAllStates();
    ClearBindings();
}

void Animation::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    if (m_PlayAutomatically && mode == kDataReadyFromFile && IsGameObjectActive())
        PlayDefaultAnimation(kStopAll);
}

void Animation::OnGameObjectActivated() {
    Super::OnGameObjectActivated();
    // A state may have been started while the game object was inactive.
    AddToManager();
    const bool playsOn = std::exchange(m_KeepsStates, false);
    if (m_PlayAutomatically && !playsOn) PlayDefaultAnimation(kStopAll);
}

// The base class is not notified: without states there is nothing to update.
void Animation::OnGameObjectDeactivated(DeactivationMode mode) {
    m_KeepsStates = mode == kDeactivateForLevelLoad;
    if (m_KeepsStates) return;
    ReleaseAllStates();
    ClearBindings();
}

void Animation::AddToManager() {
    m_HasMoved = false;
    for (AnimationState* state : m_States) state->RestartClock();
    UpdateMembership();
}

void Animation::UpdateMembership() {
    m_ManagerNode.Unlink();
    if (GetEnabled() && m_VisibleRendererCount != 0 && IsGameObjectActive() && !m_States.empty())
        GetAnimationManager().AddAnimation(m_ManagerNode, m_AnimatePhysics);
}

void Animation::EnableVisibilityCulling() {
    if (m_VisibleRendererCount != kNotCulled) return;
    m_VisibleRendererCount = 0;
    m_ManagerNode.Unlink();
}

void Animation::RendererVisibilityChanged(bool visible) {
    if (m_VisibleRendererCount == kNotCulled) return;
    m_VisibleRendererCount = std::max(m_VisibleRendererCount + (visible ? 1 : -1), 0);
    const bool wasUpdated = m_ManagerNode.IsLinked();
    UpdateMembership();
    // Catch up now, so that the first visible frame does not show the old pose.
    if (!wasUpdated && m_ManagerNode.IsLinked()) UpdateAnimation(GetTimeManager().GetCurrentTime());
}

void Animation::SetClip(PPtr<AnimationClip> clip) {
    m_Animation = clip;
    MarkChanged();
}

void Animation::SetWrapMode(WrapMode mode) {
    m_WrapMode = mode;
    for (AnimationState* state : m_States) state->SetWrapMode(mode);
    MarkChanged();
}

void Animation::SetPlayAutomatically(bool playAutomatically) {
    m_PlayAutomatically = playAutomatically;
    MarkChanged();
}

void Animation::SetAnimatePhysics(bool animatePhysics) {
    m_AnimatePhysics = animatePhysics;
    for (AnimationState* state : m_States) state->SetUsesFixedSteps(animatePhysics);
    MarkChanged();
    if (m_ManagerNode.IsLinked()) UpdateMembership();
}

void Animation::AddClip(AnimationClip& clip, const std::string& newName, int32_t firstFrame,
                        int32_t lastFrame, bool addLoopFrame) {
    const bool isWholeClip = firstFrame == kFirstFrame && lastFrame == kLastFrame && !addLoopFrame;
    AnimationClip* added = &clip;
    if (!isWholeClip || clip.GetName() != newName) {
        added = NewObject<AnimationClip>();
        CopySerializedState(clip, *added);
        added->SetName(newName);
        if (!isWholeClip) added->ClipAnimation(firstFrame, lastFrame, addLoopFrame);
    }

    const auto hasName = [&](const PPtr<AnimationClip>& other) {
        return other.Resolve() && other->GetName() == newName;
    };
    const auto sameName = std::find_if(m_Animations.begin(), m_Animations.end(), hasName);
    if (sameName != m_Animations.end()) {
        *sameName = added;
    } else {
        m_Animations.push_back(added);
    }

    if (m_States.empty()) return;
    if (AnimationState* replaced = FindState(newName)) RemoveState(*replaced);
    AddState(newName, added, m_WrapMode);
}

template <class ClipCondition, class StateCondition>
void Animation::RemoveClips(ClipCondition isRemovedClip, StateCondition isRemovedState) {
    const auto isRemoved = [&](const PPtr<AnimationClip>& reference) {
        const AnimationClip* clip = reference.Resolve();
        return clip && isRemovedClip(*clip);
    };
    if (std::erase_if(m_Animations, isRemoved) == 0) return;
    m_AreBindingsStale = true;
    for (size_t i = m_States.size(); i-- > 0;)
        if (isRemovedState(*m_States[i])) RemoveState(*m_States[i]);
}

void Animation::RemoveClip(const AnimationClip& clip) {
    RemoveClips([&](const AnimationClip& other) { return &other == &clip; },
                [&](const AnimationState& state) { return state.GetClip() == &clip; });
}

void Animation::RemoveClip(const std::string& name) {
    RemoveClips([&](const AnimationClip& clip) { return clip.GetName() == name; },
                [&](const AnimationState& state) { return state.GetName() == name; });
}

void Animation::CreateStatesFromClips() {
    if (!m_States.empty() || m_Animations.empty()) return;
    for (AnimationClip* clip : m_Animations)
        if (clip) AddState(clip->GetName(), clip, m_WrapMode);
    UpdateMembership();
}

AnimationState& Animation::AddState(const std::string& name, AnimationClip* clip, WrapMode wrapMode) {
    const double now = GetTimeManager().GetCurrentTime();
    AnimationState& state = *m_States.emplace_back(new AnimationState(name, clip, now, wrapMode));
    state.SetUsesFixedSteps(m_AnimatePhysics);
    return state;
}

void Animation::RemoveState(AnimationState& state) {
    std::erase(m_States, &state);
    std::erase_if(m_Queue, [&](const QueuedAnimation& queued) { return queued.state == &state; });
    state.Release();
}

void Animation::ReleaseAllStates() {
    while (!m_States.empty()) RemoveState(*m_States.back());
}

AnimationState* Animation::FindState(const std::string& name) const {
    const auto found = std::find_if(m_States.begin(), m_States.end(),
                                    [&](const AnimationState* state) { return state->GetName() == name; });
    return found != m_States.end() ? *found : nullptr;
}

AnimationState* Animation::GetState(const std::string& name) {
    CreateStatesFromClips();
    return FindState(name);
}

AnimationState* Animation::FindStateWithClip(const AnimationClip& clip) {
    CreateStatesFromClips();
    const auto found = std::find_if(m_States.begin(), m_States.end(),
                                    [&](const AnimationState* state) { return state->GetClip() == &clip; });
    return found != m_States.end() ? *found : nullptr;
}

template <class Context>
void Animation::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Animation, "m_Animation", kMetaSetting);
    transfer.Transfer(m_Animations, "m_Animations", kMetaSetting);
    transfer.Transfer(m_WrapMode, "m_WrapMode", kMetaSetting);
    transfer.Transfer(m_PlayAutomatically, "m_PlayAutomatically", kMetaSetting);
    transfer.Transfer(m_AnimatePhysics, "m_AnimatePhysics");
}
IMPLEMENT_ENGINE_FIELDS(Animation)
