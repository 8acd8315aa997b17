#pragma once

class btCollisionDispatcher;
class btDispatcher;

namespace PhysicsKit {

// Makes solids, triangle meshes, height fields and their compounds collide with each other.
void RegisterPairAlgorithm(btCollisionDispatcher& dispatcher);

// Called when all pairs of a step are known, with its duration in seconds.
void FindContacts(float timeStep);

// Called when all pairs of a step have found their contacts, so that these can be corrected together.
void KeepContacts(btDispatcher& dispatcher);

// Called when the step has moved everything: a trigger also sees what has gone through it within the step.
void FindTriggerTouches();

}  // namespace PhysicsKit
