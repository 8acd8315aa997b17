#include "Runtime/Dynamics/Kit/Constraint.h"

#include <algorithm>

namespace PhysicsKit {

// Stands in for an infinite stiffness or damping.
constexpr float kLargestCoefficient = 1e18f;

Jacobian BodyPair::GetLinearJacobian(const Vector3f& point, const Vector3f& direction) const {
    return {direction, Vector3f::Cross(direction, point - first->pose.position),
            Vector3f::Cross(point - second->pose.position, direction)};
}

float BodyPair::GetVelocity(const Jacobian& jacobian) const {
    return Dot(jacobian.linear, second->velocity - first->velocity) +
           Dot(jacobian.firstAngular, first->angularVelocity) +
           Dot(jacobian.secondAngular, second->angularVelocity);
}

float BodyPair::GetSolvedVelocity(const Jacobian& jacobian) const {
    return Dot(jacobian.linear, GetLinear(second->motion) - GetLinear(first->motion)) +
           Dot(jacobian.firstAngular, GetAngular(first->motion)) +
           Dot(jacobian.secondAngular, GetAngular(second->motion));
}

float BodyPair::GetInverseMass(const Jacobian& jacobian) const {
    double sum = (first->inverseMass + second->inverseMass) * SqrMagnitude(jacobian.linear);
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            sum += first->inverseInertia[i][j] * jacobian.firstAngular[i] * jacobian.firstAngular[j];
            sum += second->inverseInertia[i][j] * jacobian.secondAngular[i] * jacobian.secondAngular[j];
        }
    }
    return static_cast<float>(sum);
}

// A spring that the step can resolve is integrated by Newmark's average acceleration method, which loses no
// energy. That method would let a stiffer spring ring from step to step, so it fades into implicit Euler.
Row MakeSpringRow(const BodyPair& bodies, const Jacobian& jacobian, const Spring& spring, float deltaTime) {
    const auto sanitize = [](float value) { return value > 0 ? std::min(value, kLargestCoefficient) : 0; };
    const float stiffness = sanitize(spring.stiffness), damping = sanitize(spring.damping);
    const float squaredPhase = stiffness * deltaTime * deltaTime * bodies.GetInverseMass(jacobian);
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
