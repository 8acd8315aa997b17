#pragma once

#include "Runtime/Curves/WrapMode.h"

class AnimationClip;
namespace Orvel {
class GameObject;
}

// Gives the game object and those below it the pose that the clip has at a time, without an animation.
void SampleAnimation(Orvel::GameObject& gameObject, const AnimationClip& clip, float time, WrapMode wrapMode);
