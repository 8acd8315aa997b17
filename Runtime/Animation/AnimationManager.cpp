#include "Runtime/Animation/AnimationManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(AnimationManager)

AnimationManager& GetAnimationManager() {
    return static_cast<AnimationManager&>(*GetManagerBySlot(kAnimationManagerSlot));
}

// Event receivers may start, stop and destroy animations. Newly started ones are updated too, but none twice.
void AnimationManager::Update() {
    const TimeManager& time = GetTimeManager();
    IntrusiveList<Animation>& waiting = time.IsUsingFixedTime() ? m_FixedStepAnimations : m_FrameAnimations;
    IntrusiveList<Animation> done;
    ++m_UpdateCount;
    while (!waiting.IsEmpty()) {
        Animation& animation = *waiting.First().GetOwner();
        done.Append(waiting.First());
        if (animation.EnterManagerUpdate(m_UpdateCount)) animation.UpdateAnimation(time.GetCurrentTime());
    }
    while (!done.IsEmpty()) waiting.Append(done.First());
}

template <class Context>
void AnimationManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(AnimationManager)
