#pragma once

#include <limits>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Curves/WrapMode.h"
#include "Runtime/Utilities/IntrusiveList.h"

class AnimationClip;
class AnimationState;
class Transform;
class WrittenObjects;
enum class BindingKind;
enum TransformChange : int32_t;
struct AdditiveMotion;
struct AnimationBinding;
struct PlaybackReport;

enum PlayMode : int32_t {
    kStopSameLayer = 0,
    kQueueBehindOthers = 1,  // only for Play
    kStopAll = 4,
};

enum QueueMode : int32_t { kCompleteOthers = 0, kPlayNow = 1 };

// Plays clips on its game object and its descendants. Each clip has a state; any number of states may play at
// once, blended by weight and layer.
//
// States are created on first use. The animation manager updates an animation while it is enabled, has states
// and is not culled by its renderers.
class Animation : public Behaviour {
    ENGINE_CLASS(Animation, Behaviour, 111)
    ENGINE_FIELDS

    explicit Animation(ObjectCreationMode mode);
    ~Animation() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;
    // Restarts the states' clocks: time that passed while the component was disabled does not count.
    void AddToManager() override;
    void RemoveFromManager() override { m_ManagerNode.Unlink(); }

    // The default clip.
    PPtr<AnimationClip> GetClip() const { return m_Animation; }
    void SetClip(PPtr<AnimationClip> clip);
    WrapMode GetWrapMode() const { return m_WrapMode; }
    void SetWrapMode(WrapMode mode);
    bool GetPlayAutomatically() const { return m_PlayAutomatically; }
    void SetPlayAutomatically(bool playAutomatically);
    // Whether the pose is updated in fixed steps, so that it can push rigid bodies.
    bool GetAnimatePhysics() const { return m_AnimatePhysics; }
    void SetAnimatePhysics(bool animatePhysics);

    int32_t GetClipCount() const { return static_cast<int32_t>(m_Animations.size()); }
    // Adds the clip under a name, replacing any clip of that name. A new name, a frame range or a loop frame
    // makes the animation use its own copy of the clip.
    static constexpr int32_t kFirstFrame = std::numeric_limits<int32_t>::min();
    static constexpr int32_t kLastFrame = std::numeric_limits<int32_t>::max();
    void AddClip(AnimationClip& clip, const std::string& newName, int32_t firstFrame = kFirstFrame,
                 int32_t lastFrame = kLastFrame, bool addLoopFrame = false);
    void RemoveClip(const AnimationClip& clip);
    void RemoveClip(const std::string& name);

    void CreateStatesFromClips();
    // Does not create the states.
    const std::vector<AnimationState*>& GetStates() const { return m_States; }
    // Both return null if there is no such state.
    AnimationState* GetState(const std::string& name);
    AnimationState* FindStateWithClip(const AnimationClip& clip);
    bool IsPlaying() const;
    bool IsPlaying(const std::string& name);
    bool IsLayerPlaying(int32_t layer) const;

    // An unknown name is reported as an error. Play stops other states at once; CrossFade fades them out over
    // fadeLength seconds.
    void Play(const std::string& name, PlayMode playMode);
    void CrossFade(const std::string& name, float fadeLength, PlayMode playMode);
    void Blend(const std::string& name, float targetWeight, float fadeLength);
    // Plays a copy of the state, now or when the others have finished. Returns the copy, or null if there is
    // no such state.
    AnimationState* CrossFadeQueued(const std::string& name, float fadeLength, QueueMode queueMode,
                                    PlayMode playMode);
    // Returns false if there is no default clip or no state for it.
    bool PlayDefaultAnimation(PlayMode playMode);
    void Stop();
    void StopByName(const std::string& name);
    void Rewind();
    void RewindByName(const std::string& name);

    // Keeps the layer's states at the same normalised time and speed.
    void SyncLayer(int32_t layer) { m_SyncedLayers.insert(layer); }

    // UpdateAnimation advances the states and applies the pose; Sample only applies it. Both call scripts,
    // which may destroy the animation.
    void UpdateAnimation(double time);
    void Sample();

    // Plays on as another player does; see AnimationState::Follow.
    void Follow(const std::vector<PlaybackReport>& reports);

    // Called by skinned renderers: a culled animation is not updated while none of them is visible.
    void EnableVisibilityCulling();
    void RendererVisibilityChanged(bool visible);

    // Returns false if the animation was already updated in this update of the manager.
    bool EnterManagerUpdate(uint32_t number) { return std::exchange(m_LastManagerUpdate, number) != number; }

 private:
    static constexpr int32_t kNotCulled = -1;

    struct QueuedAnimation {
        PlayMode playMode;
        float fadeLength;
        AnimationState* state;
    };

    // Joins the manager's list if the animation should be updated, or leaves it.
    void UpdateMembership();
    AnimationState& AddState(const std::string& name, AnimationClip* clip, WrapMode wrapMode);
    void RemoveState(AnimationState& state);
    void ReleaseAllStates();
    AnimationState* FindState(const std::string& name) const;
    template <class ClipCondition, class StateCondition>
    void RemoveClips(ClipCondition isRemovedClip, StateCondition isRemovedState);

    // AnimationPlaying.cpp
    AnimationState* GetStateOrReport(const std::string& name);
    void Play(AnimationState& state, PlayMode playMode);
    void CrossFade(AnimationState& played, float fadeLength, PlayMode playMode);
    AnimationState& CrossFadeQueued(const AnimationState& state, float fadeLength, QueueMode queueMode,
                                    PlayMode playMode);
    void SyncLayerTime(int32_t layer);
    bool StartQueuedAnimations();

    // AnimationSampling.cpp
    WrittenObjects SamplePose();
    void RebuildBindings();
    void WatchBoundObjects();
    void ClearBindings();
    static void HandleDestroyedComponent(Object* component, Object& animation);

    PPtr<AnimationClip> m_Animation;
    std::vector<PPtr<AnimationClip>> m_Animations;
    WrapMode m_WrapMode = kWrapDefault;
    bool m_PlayAutomatically = true;
    bool m_AnimatePhysics = false;

    int32_t m_VisibleRendererCount = kNotCulled;
    uint32_t m_LastManagerUpdate = 0;
    IntrusiveListNode<Animation> m_ManagerNode;

    // Through a level load the states stay, and with them what plays.
    bool m_KeepsStates = false;
    // Whether the objects have taken their first pose since the animation was switched on.
    bool m_HasMoved = false;

    // The animation owns a reference to each state. Includes the queued copies.
    std::vector<AnimationState*> m_States;
    std::vector<QueuedAnimation> m_Queue;
    std::set<int32_t> m_SyncedLayers;

    bool m_AreBindingsStale = true;
    // Of the animated hierarchy when its objects were bound.
    uint32_t m_HierarchyVersion = 0;
    std::vector<AnimationBinding> m_Bindings;
    // Of the transforms that are bound again after a change, or when the game object is active again.
    std::map<std::pair<InstanceID, BindingKind>, AdditiveMotion> m_UnboundMotions;
    // The topmost animated transforms, and the changes to notify them of.
    std::vector<Transform*> m_BoundTransforms;
    TransformChange m_TransformChanges = {};
};
