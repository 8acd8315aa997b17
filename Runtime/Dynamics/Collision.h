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
    // Away from the second collider.
    Vector3f normal;
};

// What scripts are told when something runs into their game object. Side 0 and side 1 both hear of it, with
// the other one as what they met. By references, for scripts may destroy either while the message goes round.
struct Collision {
    PhysicsKit::ContactEvent event = PhysicsKit::kNoContactEvents;
    // The side that is being told.
    int32_t receiver = 0;
    // Null for what no body moves.
    PPtr<Rigidbody> rigidbodies[2];
    PPtr<Collider> colliders[2];
    // Of side 0 against side 1, before they touched.
    Vector3f relativeVelocity;
    std::vector<CollisionContact> contacts;
};
