#pragma once

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Curves/WrapMode.h"

class AnimationClip;
// Applies the clip's pose at a time to the game object and its descendants, without an Animation component.
void SampleAnimation(GameObject& gameObject, const AnimationClip& clip, float time, WrapMode wrapMode);
