// What holds pinned bodies where they are, and what sets them free.

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintLink.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintSolver.h"
#include "Runtime/Dynamics/Kit/Wheel.h"

namespace PhysicsKit {

// In metres per second. What would make a pinned body faster than this sets it free.
constexpr float kSlowestBlow = 0.5f;
// In metres per second. So does a kinematic body that moves into it faster than this.
constexpr float kSlowestLift = 0.01f;

// Whether a body is about to push a pinned one away. The sign turns the contact's normal towards the latter.
static bool IsBlow(const btManifoldPoint& contact, const SolverBody& striker, const SolverBody& body,
                   float sign, float deltaTime) {
    // A loose pin gives way to much less.
    if (!body.isPinned || body.GetOwner().GetPin().IsLoose()) return false;
    // Owners put what they hold still against each other, such as a lift that has landed.
    const bool isKinematic = striker.rigid && striker.rigid->isKinematicObject();
    if (striker.isPinned || (isKinematic && striker.GetOwner().IsPinned())) return false;
    const Vector3f point = FromBullet(contact.getPositionWorldOnB());
    const Vector3f velocity = striker.GetVelocity() + striker.GetPlacingVelocityAt(point) +
                              Vector3f::Cross(striker.GetAngularVelocity(), point - striker.pose.position);
    const float speed = Dot(velocity, FromBullet(contact.m_normalWorldOnB)) * sign;
    // What only passes by has a contact, too.
    if (speed * deltaTime <= contact.getDistance()) return false;
    // Nothing stops a lift, which would go through the body.
    if (!striker.IsMovable()) return speed > kSlowestLift;
    return speed * body.inverseMass / (body.inverseMass + striker.inverseMass) > kSlowestBlow;
}

bool ConstraintSolver::HasPinnedBodies() const {
    return std::ranges::any_of(m_Bodies, &SolverBody::isPinned);
}

// Firmly pinned bodies are immovable for this step, unless one has been struck.
void ConstraintSolver::HoldPinnedBodies(std::span<btPersistentManifold*> manifolds, float deltaTime) {
    if (!HasPinnedBodies()) return;
    const auto hasBlow = [&](const btPersistentManifold* manifold) {
        const SolverBody &first = FindBody(*manifold->getBody1()), &second = FindBody(*manifold->getBody0());
        for (int i = 0; i < manifold->getNumContacts(); ++i) {
            const btManifoldPoint& contact = manifold->getContactPoint(i);
            if (IsBlow(contact, first, second, 1, deltaTime) || IsBlow(contact, second, first, -1, deltaTime))
                return true;
        }
        return false;
    };
    if (std::ranges::any_of(manifolds, hasBlow)) return UnpinBodies();
    for (SolverBody& body : m_Bodies) {
        if (!body.isPinned || !body.GetOwner().GetPin().IsFirm()) continue;
        body.inverseMass = 0;
        body.principalInverseInertia = {};
        body.inverseInertia = {};
        body.acceleration = {};
    }
}

// All of the island, for a blow goes through a whole row of balls.
void ConstraintSolver::UnpinBodies() {
    for (SolverBody& body : m_Bodies)
        if (std::exchange(body.isPinned, false)) body.GetOwner().GetPin().Release();
}

// Whether the motors of a body's own wheels turn.
static bool HasDrive(const Body& body) {
    return std::ranges::any_of(body.GetShapes(), [](const std::unique_ptr<Shape>& shape) {
        return shape->GetWheel() && shape->GetWheel()->IsDriving();
    });
}

// How fast a push makes both bodies, beyond what is only weight.
static float GetPushedSpeed(const SolverBody& pusher, const Body& body, const Vector3f& impulse,
                            float deltaTime) {
    const float strength = Magnitude(impulse), mass = 1 / pusher.inverseMass;
    const float speed = strength / (body.GetMass() + mass);
    // A car that tows the body may also hang on its hitch, and must get away all the same.
    if (HasDrive(pusher.GetOwner())) return speed;
    const Vector3f gravity = FromBullet(pusher.rigid->getGravity());
    // What stands on the body or hangs from it.
    constexpr float kSteepestLoad = 0.6f;  // as the cosine of the angle to the vertical
    if (Dot(impulse, gravity) > kSteepestLoad * strength * Magnitude(gravity)) return 0;
    // What leans on it on a slope.
    const float weight = std::max(Dot(NormalizeVector3fSafe(impulse), gravity), 0.0f) * mass * deltaTime;
    return std::max(strength - weight, 0.0f) / (body.GetMass() + mass);
}

// Whether scripts, motors or springs move something that is not pinned. Elsewhere things only lean on each
// other, or have been left behind on their ropes.
bool ConstraintSolver::IsDriven(std::span<btTypedConstraint*> links) {
    const auto isDriving = [&](const btTypedConstraint* constraint) {
        const auto& link = *static_cast<const ConstraintLink*>(constraint);
        const bool canMove = FindBody(link.GetRigid(0)).IsMovable() || FindBody(link.GetRigid(1)).IsMovable();
        return canMove && (link.GetConstraint().IsDriving() || link.GetConstraint().IsSprung());
    };
    return m_IsDriven || std::ranges::any_of(links, isDriving);
}

// Who leans against a firmly pinned body and then begins to push, or pulls at it by a joint, is stopped in
// each step, and never gets fast enough for a blow. So what the body has withstood of late counts like one.
void ConstraintSolver::UnpinPushedBodies(const Island& island, float deltaTime) {
    if (!HasPinnedBodies() || !IsDriven(island.links)) return;
    bool isPushedAway = false;
    const auto push = [&](const SolverBody& pusher, const SolverBody& pinned, const Vector3f& impulse) {
        if (!pinned.isPinned || pinned.IsMovable() || !pusher.IsMovable()) return;
        Body& body = pinned.GetOwner();
        isPushedAway |=
            body.GetPin().AddPush(GetPushedSpeed(pusher, body, impulse, deltaTime)) > kSlowestBlow;
    };
    const auto pushBoth = [&](const SolverBody& first, const SolverBody& second, const Vector3f& impulse) {
        push(first, second, impulse);
        push(second, first, -impulse);
    };
    for (const btPersistentManifold* manifold : island.manifolds) {
        Vector3f impulse;
        for (int i = 0; i < manifold->getNumContacts(); ++i) {
            const btManifoldPoint& contact = manifold->getContactPoint(i);
            impulse += FromBullet(contact.m_normalWorldOnB) * contact.getAppliedImpulse();
        }
        pushBoth(FindBody(*manifold->getBody1()), FindBody(*manifold->getBody0()), impulse);
    }
    for (const btTypedConstraint* constraint : island.links) {
        const auto& link = *static_cast<const ConstraintLink*>(constraint);
        pushBoth(FindBody(link.GetRigid(0)), FindBody(link.GetRigid(1)),
                 link.GetConstraint().GetPull() * deltaTime);
    }
    if (isPushedAway) UnpinBodies();
}

}  // namespace PhysicsKit
