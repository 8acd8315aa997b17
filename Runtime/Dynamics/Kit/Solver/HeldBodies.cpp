#include "Runtime/Dynamics/Kit/Solver/HeldBodies.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Solver/SolverBody.h"

namespace PhysicsKit {

namespace {

// Of a whole island, within a step.
struct Impulses {
    bool IsSmall(const Vector3f& impulse) const {
        constexpr float kSmallShare = 0.1f;
        return std::abs(Dot(impulse, weight)) < kSmallShare * Dot(weight, weight);
    }
    // Whether a push is about equal to the weight, and opposite.
    bool IsUndone(const Vector3f& push) const { return IsSmall(weight + push); }

    Vector3f weight;
    // By scripts: forces, and changes of the velocity.
    Vector3f force, kick;
    // At the beginning of the step.
    Vector3f momentum;
};

}  // namespace

static Impulses SumImpulses(std::span<const SolverBody> bodies, float deltaTime) {
    Impulses sum;
    for (const SolverBody& body : bodies) {
        // What is woken within the step has no weight in it.
        if (!body.IsMovable() || body.GetOwner().WasAsleep()) continue;
        sum.weight += body.acceleration * deltaTime / body.inverseMass;
        sum.force += body.push / body.inverseMass;
        sum.kick += body.GetOwner().GetKick() / body.inverseMass;
        sum.momentum += body.GetVelocity() / body.inverseMass;
    }
    return sum;
}

// Whether a body is not carried by the heaviest one, such as a ball that jumps on a drone.
static bool IsFalling(const SolverBody& body, const SolverBody& heaviest, float deltaTime) {
    constexpr float kFallingTime = 2;  // in steps
    const float change = std::abs(Dot(body.GetVelocity() - heaviest.GetVelocity(), body.acceleration));
    return change > kFallingTime * deltaTime * SqrMagnitude(body.acceleration) &&
           body.GetOwner().GetJoints().empty();
}

void HoldInTheAir(std::span<SolverBody> bodies, float deltaTime, float smallStep) {
    const Impulses sum = SumImpulses(bodies, deltaTime);
    const bool isBalanced = sum.IsUndone(sum.force) || sum.IsUndone(sum.force + sum.kick);
    // Who sets the velocity to 0 has taken back what the weight did in the last step.
    const bool isStopped = sum.IsSmall(sum.momentum) && sum.IsSmall(sum.force);
    const bool wasAtRest = sum.IsSmall(sum.momentum - sum.kick);
    const auto getMass = [](const SolverBody& body) { return body.IsMovable() ? 1 / body.inverseMass : 0; };
    const auto heaviest = std::ranges::max_element(bodies, {}, getMass);
    for (SolverBody& body : bodies) {
        if (!body.IsMovable()) continue;
        const bool wasHeld = body.GetOwner().IsHeld();
        const bool isHeld = isBalanced && !IsFalling(body, *heaviest, deltaTime);
        const Vector3f fall = body.acceleration * deltaTime;
        if (isHeld) {
            (isStopped ? body.latePush : body.push) += fall;
            body.acceleration = {};
        }
        if (isHeld && isStopped) continue;
        // What is woken within the step has no weight yet, which only looks as if it were held.
        body.GetOwner().SetHeld(isHeld && !body.GetOwner().WasAsleep());
        // While the weight acts evenly, the velocity is ahead of the way after a step. What swings on a
        // spring would lose energy if its way had a bend whenever that changes.
        const Vector3f lead = fall * ((1 - smallStep / deltaTime) / 2);
        if (wasHeld && !isHeld) body.velocity += ToFloat4(lead);
        if (isHeld && !wasHeld && !wasAtRest) body.velocity -= ToFloat4(lead);
    }
}

}  // namespace PhysicsKit
