#pragma once

#include "Runtime/Animation/Animation.h"
#include "Runtime/BaseClasses/GameManager.h"

// Updates each playing animation once per frame, or once per fixed step if it animates physics.
class AnimationManager : public GlobalGameManager {
    ENGINE_CLASS(AnimationManager, GlobalGameManager, 71)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    // Animations are updated in the order of these calls. An animation leaves by unlinking its node.
    void AddAnimation(IntrusiveListNode<Animation>& animation, bool isFixedStep) {
        (isFixedStep ? m_FixedStepAnimations : m_FrameAnimations).Append(animation);
    }

    // Called in every fixed step and every frame.
    void Update();

 private:
    IntrusiveList<Animation> m_FrameAnimations;
    IntrusiveList<Animation> m_FixedStepAnimations;
    uint32_t m_UpdateCount = 0;
};

AnimationManager& GetAnimationManager();
