#pragma once

#include <limits>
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
struct AnimationBinding;

enum PlayMode : int32_t {
    kStopSameLayer = 0,
    kQueueBehindOthers = 1,  // only for Play
    kStopAll = 4,
};

enum QueueMode : int32_t { kCompleteOthers = 0, kPlayNow = 1 };

// Plays clips on its game object and those below it. There is a state for each clip, and any number of them
// may play at once: weights and layers tell what comes of it.
//
// The states are made when they are first asked for. An animation is updated by the animation manager while
// it is on, has states, and is seen, as far as renderers tell it.
class Animation : public Behaviour {
    ENGINE_CLASS(Animation, Behaviour, 111)
    ENGINE_FIELDS

    explicit Animation(ObjectCreationMode mode);
    ~Animation() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(int32_t mode) override;
    void AddToManager() override;
    void RemoveFromManager() override { m_ManagerNode.Unlink(); }

    // The clip that plays when no other is named.
    PPtr<AnimationClip> GetClip() const { return m_Animation; }
    void SetClip(PPtr<AnimationClip> clip);
    WrapMode GetWrapMode() const { return m_WrapMode; }
    void SetWrapMode(WrapMode mode);
    bool GetPlayAutomatically() const { return m_PlayAutomatically; }
    void SetPlayAutomatically(bool playAutomatically);
    // Whether the pose changes in fixed steps, so that it moves bodies.
    bool GetAnimatePhysics() const { return m_AnimatePhysics; }
    void SetAnimatePhysics(bool animatePhysics);

    int32_t GetClipCount() const { return static_cast<int32_t>(m_Animations.size()); }
    // Adds the clip under a name, in place of the one that has it. For another name, a range of frames or a
    // loop frame the animation gets a copy of its own.
    static constexpr int32_t kFirstFrame = std::numeric_limits<int32_t>::min();
    static constexpr int32_t kLastFrame = std::numeric_limits<int32_t>::max();
    void AddClip(AnimationClip& clip, const std::string& newName, int32_t firstFrame = kFirstFrame,
                 int32_t lastFrame = kLastFrame, bool addLoopFrame = false);
    void RemoveClip(const AnimationClip& clip);
    void RemoveClip(const std::string& name);

    void CreateStatesFromClips();
    // Those that exist by now.
    const std::vector<AnimationState*>& GetStates() const { return m_States; }
    // Null when there is none.
    AnimationState* GetState(const std::string& name);
    AnimationState* FindStateWithClip(const AnimationClip& clip);
    bool IsPlaying() const;
    bool IsPlaying(const std::string& name);
    bool IsLayerPlaying(int32_t layer) const;

    // A name without a state is reported. Play stops others at once, CrossFade does it within some seconds.
    void Play(const std::string& name, PlayMode playMode);
    void CrossFade(const std::string& name, float fadeLength, PlayMode playMode);
    void Blend(const std::string& name, float targetWeight, float fadeLength);
    // Plays a copy of the state, which is returned, once the others have ended, or now. Null when there is no
    // such state.
    AnimationState* CrossFadeQueued(const std::string& name, float fadeLength, QueueMode queueMode,
                                    PlayMode playMode);
    // False when there is no default clip, or no state for it.
    bool PlayDefaultAnimation(PlayMode playMode);
    void Stop();
    void StopByName(const std::string& name);
    void Rewind();
    void RewindByName(const std::string& name);

    // The states of the layer go on in step with each other.
    void SyncLayer(int32_t layer) { m_SyncedLayers.insert(layer); }

    // Advances to the time and takes on the pose. Both call scripts, which may have destroyed the animation
    // when it returns.
    void UpdateAnimation(double time);
    void Sample();

    // Renderers that care call these: the animation then rests while none of them is visible.
    void EnableVisibilityCulling();
    void RendererVisibilityChanged(bool visible);

    // False when the animation has its part in this update of the animation manager's behind it.
    bool EnterManagerUpdate(uint32_t number) { return std::exchange(m_LastManagerUpdate, number) != number; }

 private:
    static constexpr int32_t kNotCulled = -1;

    struct QueuedAnimation {
        PlayMode playMode;
        float fadeLength;
        AnimationState* state;
    };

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

    // The animation owns a reference to each. Queued copies are among them.
    std::vector<AnimationState*> m_States;
    std::vector<QueuedAnimation> m_Queue;
    std::set<int32_t> m_SyncedLayers;

    bool m_AreBindingsStale = true;
    std::vector<AnimationBinding> m_Bindings;
    // Of the transforms that are animated, those with none above them; and what changes in them.
    std::vector<Transform*> m_BoundTransforms;
    int32_t m_TransformChanges = 0;
};
