#pragma once

#include <limits>
#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/Solver/SolverBody.h"

namespace PhysicsKit {

constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// An error of a joint is removed at no more than this speed, in metres or radians per second, so that a body
// that was placed elsewhere pulls the others after it without throwing them.
constexpr float kFastestPull = 10;

// How much a rigid row yields, as a fraction of the velocity that its impulse would give to all connected
// bodies together. Redundant rows share their load through it, and of two rows that contradict each other
// the less compliant one wins.
constexpr float kLimitCompliance = 1e-5f;
constexpr float kLockCompliance = 1e-3f;
constexpr float kMotorCompliance = 1e-2f;

// A wheel's axle, which turns against its vehicle.
struct Axle {
    float speed = 0;
    float inverseInertia = 0;
};

// One equation: velocity along the jacobian + softness * impulse = target, as far as the bounds of the
// impulse allow.
struct Row {
    bool IsSpring() const { return softness > 0; }
    // Motors, brakes and tires have a greatest force.
    bool IsMotor() const { return !isLock && maximumImpulse < kUnlimited; }

    Jacobian jacobian;
    float target = 0;
    // How far the bodies are apart along the jacobian, in metres or radians. The row closes this gap within
    // the coming small step; below 0 it opens it. The speed for that is gone when the small step ends.
    float gap = 0;
    float minimumImpulse = -kUnlimited;
    float maximumImpulse = kUnlimited;
    // Of a spring or damper; 0 for a rigid row, which uses the compliance instead.
    float softness = 0;
    float compliance = kLockCompliance;
    // Whether the row holds the bodies together in both directions. Its greatest impulse breaks the joint.
    bool isLock = false;
    // The fraction of the impact speed that a limit returns.
    float bounce = 0;
    // Turns with the row too. An axle has one or two rows, one after the other: the first acts on bodies, the
    // second, which is its brake, only on the axle.
    Axle* axle = nullptr;
    float axleLever = 0;

    // The result: the sum over the whole step.
    float impulse = 0;
};

// Force = -stiffness * stretch - damping * (velocity - targetVelocity).
struct Spring {
    float stiffness = 0;
    float damping = 0;
    float stretch = 0;
    float targetVelocity = 0;
};

// Stable for any stiffness. A spring that is neither stiff nor damped gives a row that applies no impulse.
Row MakeSpringRow(const BodyPair& bodies, const Jacobian& jacobian, const Spring& spring, float deltaTime);

// Something that acts between two bodies through rows: a joint, or a wheel and its ground.
class Constraint {
 public:
    // Called before the step and after each small step, with the duration of a small one.
    virtual void AddRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) = 0;
    // Called in each small step, for forces that need no row.
    virtual void ApplyForces(const BodyPair& bodies, float deltaTime) = 0;
    // Receives the last rows, with the impulses of the whole step.
    virtual void OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) = 0;
    // The force of the last step in newtons, and the lever from the centre of mass of the first (0) or second
    // (1) body to where it acts, along that body's principal axes. See ConstraintSolver::StabilizeInertia.
    virtual float GetLoad() const { return 0; }
    virtual Vector3f GetLever(int /*end*/) const { return {}; }
    // The force of a joint on its second body in the last step, in newtons.
    virtual Vector3f GetPull() const { return {}; }
    // Whether a motor asks for a velocity.
    virtual bool IsDriving() const { return false; }
    // Whether a spring asks for a position.
    virtual bool IsSprung() const { return false; }
    // Whether it holds its bodies together, as a wheel does not hold the ground.
    virtual bool IsJoint() const { return false; }
    // Whether too great a load breaks it.
    virtual bool CanBreak() const { return false; }

 protected:
    ~Constraint() = default;
};

}  // namespace PhysicsKit
