#pragma once

#include "Runtime/Animation/Animation.h"
#include "Runtime/BaseClasses/GameManager.h"

// Updates all animations that play: once per frame, or once per fixed step those that move bodies.
class AnimationManager : public GlobalGameManager {
    ENGINE_CLASS(AnimationManager, GlobalGameManager, 71)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    // In the order in which they were added. An animation leaves by itself.
    void AddAnimation(IntrusiveListNode<Animation>& animation, bool isFixedStep) {
        (isFixedStep ? m_FixedStepAnimations : m_FrameAnimations).Append(animation);
    }

    // In every fixed step and in every frame.
    void Update();

 private:
    IntrusiveList<Animation> m_FrameAnimations;
    IntrusiveList<Animation> m_FixedStepAnimations;
    uint32_t m_UpdateCount = 0;
};

AnimationManager& GetAnimationManager();
