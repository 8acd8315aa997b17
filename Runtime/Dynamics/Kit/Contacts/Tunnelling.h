#pragma once

namespace PhysicsKit {

class Body;
struct Pose;

// Contacts are looked for only where the bodies are after each step. This takes a body that has passed the
// surface of something fixed in between back to that surface, where the next step finds the contact.
void PreventTunnelling(Body& body, const Pose& poseBeforeStep);

}  // namespace PhysicsKit
