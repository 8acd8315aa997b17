#pragma once

#include <array>
#include <limits>
#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/Pose.h"

namespace PhysicsKit {

constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// The fraction of a position error that one step removes.
constexpr float kErrorReduction = 0.2f;

// How much a rigid row yields, as a fraction of the velocity that its impulse would give to all connected
// bodies together. Redundant rows share their load through it, and of two rows that contradict each other
// the less compliant one wins.
constexpr float kLimitCompliance = 1e-5f;
constexpr float kLockCompliance = 1e-4f;
constexpr float kMotorCompliance = 1e-3f;

// Linear x, y and z, then angular x, y and z, in world space.
using Vector6 = std::array<double, 6>;
constexpr int kAngularX = 3;

inline Vector3f GetLinear(const Vector6& v) {
    return {static_cast<float>(v[0]), static_cast<float>(v[1]), static_cast<float>(v[2])};
}
inline Vector3f GetAngular(const Vector6& v) {
    return GetLinear({v[kAngularX], v[kAngularX + 1], v[kAngularX + 2]});
}

// A body as the row solver sees it. The default is the immovable world.
struct SolverBody {
    // At the start of the step. The pose is that of the centre of mass and the principal axes.
    Pose pose;
    Vector3f velocity;
    Vector3f angularVelocity;

    double inverseMass = 0;
    double inverseInertia[3][3] = {};
    // The unknown: the velocity at the end of the step, or the displacement of a position correction.
    Vector6 motion = {};
};

// Maps the velocities of two bodies to the rate of change of one coordinate.
struct Jacobian {
    // Of the second body; the first body's is the opposite.
    Vector3f linear;
    Vector3f firstAngular;
    Vector3f secondAngular;
};

inline Jacobian operator*(const Jacobian& a, float factor) {
    return {a.linear * factor, a.firstAngular * factor, a.secondAngular * factor};
}
inline Jacobian operator+(const Jacobian& a, const Jacobian& b) {
    return {a.linear + b.linear, a.firstAngular + b.firstAngular, a.secondAngular + b.secondAngular};
}

struct BodyPair {
    // The velocity of the second body relative to the first, at a world point and along a direction.
    Jacobian GetLinearJacobian(const Vector3f& point, const Vector3f& direction) const;
    // At the start of the step, and at its end.
    float GetVelocity(const Jacobian& jacobian) const;
    float GetSolvedVelocity(const Jacobian& jacobian) const;
    // The change of velocity that a unit impulse causes when nothing else holds the bodies.
    float GetInverseMass(const Jacobian& jacobian) const;

    SolverBody* first;
    SolverBody* second;
};

// One equation: jacobian * motion + softness * impulse = target, as far as the bounds of the impulse allow.
struct Row {
    Jacobian jacobian;
    float target = 0;
    // Added to the target as far as that creates no energy: the velocity at which the step has to cut across
    // a curved path to end on it.
    float curvature = 0;
    float minimumImpulse = -kUnlimited;
    float maximumImpulse = kUnlimited;
    // Of a spring or damper; 0 for a rigid row, which uses the compliance instead.
    float softness = 0;
    float compliance = kLockCompliance;
    // A wheel's axle is a third body, which only turns about x.
    SolverBody* axle = nullptr;
    float axleLever = 0;

    // A first guess, and then the result.
    float impulse = 0;
    // The part of the result that the curvatures caused.
    float curvatureImpulse = 0;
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
    virtual void AddVelocityRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) = 0;
    // Receives the rows that were added, with their impulses.
    virtual void OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) = 0;
    // After the bodies have moved: rows whose targets are the displacements still needed. Called repeatedly.
    virtual void AddPositionRows(const BodyPair& bodies, std::vector<Row>& rows) const = 0;
    // The force of the last step in newtons, times the lever from the centre of mass of the first (0) or
    // second (1) body to where it acts, along that body's principal axes. See
    // ConstraintGroup::StabilizeInertia.
    virtual Vector3f GetLoadedLever(int /*end*/) const { return {}; }

 protected:
    ~Constraint() = default;
};

}  // namespace PhysicsKit
