#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Math/Vector3.h"

class Collider;
class Rigidbody;

// One point where two colliders touched.
struct CollisionContact {
    PPtr<Collider> colliders[2];
    Vector3f point;
    // Points away from the second collider.
    Vector3f normal;
};

// The argument of the collision messages, which both sides receive. It holds PPtrs because scripts may
// destroy either side in between.
struct Collision {
    PhysicsKit::ContactEvent event = PhysicsKit::kNoContactEvents;
    // The side that currently receives the message.
    int32_t receiver = 0;
    // Null for a static collider.
    PPtr<Rigidbody> rigidbodies[2];
    PPtr<Collider> colliders[2];
    // The velocity of side 0 relative to side 1 before the step.
    Vector3f relativeVelocity;
    std::vector<CollisionContact> contacts;
};
