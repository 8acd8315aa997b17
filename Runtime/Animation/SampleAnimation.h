#pragma once

#include "Runtime/Curves/WrapMode.h"

class AnimationClip;
namespace Orvel {
class GameObject;
}

// Applies the clip's pose at a time to the game object and its descendants, without an Animation component.
void SampleAnimation(Orvel::GameObject& gameObject, const AnimationClip& clip, float time, WrapMode wrapMode);
