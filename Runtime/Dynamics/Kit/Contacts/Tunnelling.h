#pragma once

namespace PhysicsKit {

class Body;
struct Pose;

// Takes a body that has passed the surface of something fixed within the step back to that surface, where the
// next step finds the contact. A body that was struck within the step is stopped by loose things, too.
void PreventTunnelling(Body& body, const Pose& poseBeforeStep, float deltaTime);

}  // namespace PhysicsKit
