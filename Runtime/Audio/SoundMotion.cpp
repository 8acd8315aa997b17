#include "Runtime/Audio/SoundMotion.h"

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"

// In units per second. Anything faster is taken to be a teleport.
static constexpr float kHighestSpeed = 1000;

void SoundMotion::PlaceAt(const Transform& transform) {
    position = ToOpenAL(transform.GetPosition());
}

void SoundMotion::Update(const Transform& transform) {
    const Vector3f before = position;
    PlaceAt(transform);
    velocity = (position - before) * GetTimeManager().GetInverseDeltaTime();
    if (SqrMagnitude(velocity) > kHighestSpeed * kHighestSpeed) velocity = Vector3f::zero;
}
