#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

#include <algorithm>

namespace PhysicsKit {

// Stands in for an infinite stiffness or damping.
constexpr float kLargestCoefficient = 1e18f;

// A spring that the step can resolve is integrated by Newmark's average acceleration method, which loses no
// energy. That method would let a stiffer spring ring from step to step, so it fades into implicit Euler.
Row MakeSpringRow(const BodyPair& bodies, const Jacobian& jacobian, const Spring& spring, float deltaTime) {
    const auto sanitize = [](float value) { return value > 0 ? std::min(value, kLargestCoefficient) : 0; };
    const float stiffness = sanitize(spring.stiffness), damping = sanitize(spring.damping);
    const float inverseMass = stiffness > 0 ? ImpulseLine(jacobian, bodies).GetInverseMass(bodies) : 0;
    const float squaredPhase = stiffness * deltaTime * deltaTime * inverseMass;
    const float unresolved = squaredPhase / (1 + squaredPhase);
    const float implicitShare = unresolved * unresolved;
    const float oldVelocityShare = (1 - implicitShare) / 4;
    const float resistance = stiffness * deltaTime * (implicitShare + oldVelocityShare) + damping;
    if (!(resistance > 0)) return {.jacobian = jacobian, .minimumImpulse = 0, .maximumImpulse = 0};

    const float stretch = spring.stretch - oldVelocityShare * deltaTime * bodies.GetVelocity(jacobian);
    return {.jacobian = jacobian,
            .target = (damping * spring.targetVelocity - stiffness * stretch) / resistance,
            .softness = 1 / (resistance * deltaTime)};
}

}  // namespace PhysicsKit
