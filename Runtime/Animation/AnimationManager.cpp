#include "Runtime/Animation/AnimationManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(AnimationManager)

AnimationManager& GetAnimationManager() {
    return static_cast<AnimationManager&>(*GetManagerBySlot(kAnimationManagerSlot));
}

static void MoveAll(IntrusiveList<Animation>& from, IntrusiveList<Animation>& to) {
    while (!from.IsEmpty()) to.Append(from.First());
}

// Event receivers may start, stop and destroy animations. Those that they start are updated in a second
// round, so that their first frame shows their pose. What the second round starts waits for the next update:
// an event at time 0 that instantiates its own prefab would otherwise never let the frame end.
void AnimationManager::Update() {
    constexpr int kRoundCount = 2;
    const TimeManager& time = GetTimeManager();
    IntrusiveList<Animation>& playing = time.IsUsingFixedTime() ? m_FixedStepAnimations : m_FrameAnimations;
    IntrusiveList<Animation> waiting, done;
    ++m_UpdateCount;
    for (int round = 0; round < kRoundCount; ++round) {
        MoveAll(playing, waiting);
        while (!waiting.IsEmpty()) {
            Animation& animation = *waiting.First().GetOwner();
            done.Append(waiting.First());
            if (animation.EnterManagerUpdate(m_UpdateCount)) animation.UpdateAnimation(time.GetCurrentTime());
        }
    }
    MoveAll(playing, done);
    MoveAll(done, playing);
}

template <class Context>
void AnimationManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(AnimationManager)
