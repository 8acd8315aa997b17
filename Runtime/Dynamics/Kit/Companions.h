#pragma once

namespace PhysicsKit {

class Actor;
class Shape;

// Whether an actor is below another one in the engine's hierarchy, or the same.
bool IsPartOf(const Actor& part, const Actor& whole);
// Whether an actor that no force moves goes along with a dynamic one.
bool GoesAlong(const Actor& passenger, const Actor& carrier);
// Whether one of the two goes along with the other. They touch, but don't push each other.
bool AreCompanions(const Actor& a, const Actor& b);
// Whether a joint ties a dynamic actor to a character, or to what is below him.
bool IsTiedTo(const Actor& load, const Actor& character);
// Whether a character wears a shape of the body that carries him.
bool IsWorn(const Shape& shape, const Actor& character);

}  // namespace PhysicsKit
