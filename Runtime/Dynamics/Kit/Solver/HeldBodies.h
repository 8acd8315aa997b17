#pragma once

#include <span>

namespace PhysicsKit {

struct SolverBody;

// Takes the bodies of an island before its first small step. What scripts hold in the air would rise if its
// weight acted evenly, and their push at the beginning. So both act at the beginning where they are about
// equal. What falls would lose energy whenever it touches something.
void HoldInTheAir(std::span<SolverBody> bodies, float deltaTime, float smallStep);

}  // namespace PhysicsKit
