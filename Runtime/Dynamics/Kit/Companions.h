#pragma once

namespace PhysicsKit {

class Actor;

// Whether an actor is below another one in the engine's hierarchy, or the same.
bool IsPartOf(const Actor& part, const Actor& whole);
// Whether an actor that no force moves goes along with a dynamic one.
bool GoesAlong(const Actor& passenger, const Actor& carrier);
// Whether one of the two goes along with the other. They touch, but don't push each other.
bool AreCompanions(const Actor& a, const Actor& b);

}  // namespace PhysicsKit
