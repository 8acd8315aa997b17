#pragma once

#include <array>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Math/Float4.h"

class btRigidBody;

namespace PhysicsKit {

class Body;
class ConstraintGroup;

inline Float4 ToFloat4(const Vector3f& v) {
    return Float4{v.x, v.y, v.z, 0};
}
inline Vector3f ToVector3(Float4 v) {
    return {v[0], v[1], v[2]};
}

// A body as the solver sees it. The default is the immovable world.
struct SolverBody {
    Vector3f GetVelocity() const { return ToVector3(velocity); }
    Vector3f GetAngularVelocity() const { return ToVector3(angularVelocity); }
    bool IsMovable() const { return inverseMass > 0; }
    // The world has none.
    Body& GetOwner() const;
    Vector3f GetPlacingVelocityAt(const Vector3f& point) const {
        return placingVelocity + Vector3f::Cross(placingAngularVelocity, point - pose.position);
    }

    // The change of the angular velocity for an angular impulse.
    Float4 GetResponse(Float4 angular) const {
        return inverseInertia[0] * angular[0] + inverseInertia[1] * angular[1] +
               inverseInertia[2] * angular[2];
    }
    // Moves the pose by the velocities.
    void Displace(float deltaTime);
    // Call this when the pose or the principal inertia has changed.
    void UpdateInverseInertia();
    // The columns of the symmetric matrix whose square is the inverse inertia tensor.
    std::array<Float4, 3> GetInverseInertiaRoot() const;

    // In world space; the last element is 0.
    Float4 velocity = {};
    Float4 angularVelocity = {};
    // The columns of the inverse inertia tensor, in world space.
    std::array<Float4, 3> inverseInertia{};
    float inverseMass = 0;
    // Of the centre of mass and the principal axes.
    Pose pose;
    // What rounding has cut off the position, in metres. It would make taut chains tremble.
    Vector3f remainder;

    Vector3f principalInverseInertia;
    // By gravity.
    Vector3f acceleration;
    // What else pushes within the step: a change of velocity, and an angular impulse.
    Vector3f push, twist;
    // A change of velocity that follows the step.
    Vector3f latePush;
    float maxAngularVelocity = 0;
    // Whether another player has the dynamic body at rest. It is movable in this step unless its pin is firm.
    bool isPinned = false;
    // How fast scripts have moved the body by its transform since the last step, in metres per second. That
    // gives it no velocity, but joints and walls hold it as if it did.
    Vector3f placingVelocity, placingAngularVelocity;
    // The greatest force of its joints in the last step, and the inertia that the small step needs for it.
    float load = 0;
    Vector3f neededInertia;
    // The fraction of the spin about each principal axis that is lost in a small step.
    Vector3f spinLoss;
    // The last noticeable change of the velocity by contacts, as the contact solver counts them.
    int lastChange = 0;
    btRigidBody* rigid = nullptr;
    // The joints and wheels that connect the body with others.
    ConstraintGroup* group = nullptr;
    size_t indexInGroup = 0;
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
    Jacobian GetLinearJacobian(const Vector3f& point, const Vector3f& direction) const {
        return GetLinearJacobian(point, point, direction);
    }
    // The same for a point on each body.
    Jacobian GetLinearJacobian(const Vector3f& firstPoint, const Vector3f& secondPoint,
                               const Vector3f& direction) const {
        return {direction, Vector3f::Cross(direction, firstPoint - first->pose.position),
                Vector3f::Cross(secondPoint - second->pose.position, direction)};
    }
    float GetVelocity(const Jacobian& jacobian) const;

    SolverBody* first;
    SolverBody* second;
};

// The velocities of two bodies, kept close at hand while several impulses act between them.
struct PairMotion {
    explicit PairMotion(const BodyPair& bodies)
        : firstVelocity(bodies.first->velocity),
          firstAngularVelocity(bodies.first->angularVelocity),
          secondVelocity(bodies.second->velocity),
          secondAngularVelocity(bodies.second->angularVelocity),
          firstInverseMass(Float4{} + bodies.first->inverseMass),
          secondInverseMass(Float4{} + bodies.second->inverseMass) {}

    void Store(const BodyPair& bodies) const {
        bodies.first->velocity = firstVelocity;
        bodies.first->angularVelocity = firstAngularVelocity;
        bodies.second->velocity = secondVelocity;
        bodies.second->angularVelocity = secondAngularVelocity;
    }

    Float4 firstVelocity, firstAngularVelocity;
    Float4 secondVelocity, secondAngularVelocity;
    // The same in all elements.
    Float4 firstInverseMass, secondInverseMass;
};

// A Jacobian that is quick to multiply.
class PairLine {
 public:
    PairLine() = default;
    explicit PairLine(const Jacobian& jacobian)
        : m_Linear(ToFloat4(jacobian.linear)),
          m_FirstAngular(ToFloat4(jacobian.firstAngular)),
          m_SecondAngular(ToFloat4(jacobian.secondAngular)) {}

    Float4 GetLinear() const { return m_Linear; }
    Float4 GetFirstAngular() const { return m_FirstAngular; }
    Float4 GetSecondAngular() const { return m_SecondAngular; }
    // The parts along the three axes, whose sum is the velocity.
    Float4 GetVelocityParts(const PairMotion& motion) const {
        return m_Linear * (motion.secondVelocity - motion.firstVelocity) +
               m_FirstAngular * motion.firstAngularVelocity + m_SecondAngular * motion.secondAngularVelocity;
    }
    float GetVelocity(const PairMotion& motion) const {
        const Float4 parts = GetVelocityParts(motion);
        return parts[0] + parts[1] + parts[2];
    }
    float GetVelocity(const BodyPair& bodies) const { return GetVelocity(PairMotion(bodies)); }

 protected:
    Float4 m_Linear = {};
    Float4 m_FirstAngular = {};
    Float4 m_SecondAngular = {};
};

// The same with the bodies' response to an impulse along it.
class ImpulseLine : public PairLine {
 public:
    ImpulseLine() = default;
    ImpulseLine(const Jacobian& jacobian, const BodyPair& bodies) : ImpulseLine(PairLine(jacobian), bodies) {}
    ImpulseLine(const PairLine& line, const BodyPair& bodies)
        : PairLine(line),
          m_FirstResponse(bodies.first->GetResponse(m_FirstAngular)),
          m_SecondResponse(bodies.second->GetResponse(m_SecondAngular)) {}

    void Apply(PairMotion& motion, float impulse) const {
        motion.firstVelocity -= m_Linear * (impulse * motion.firstInverseMass);
        motion.firstAngularVelocity += m_FirstResponse * impulse;
        motion.secondVelocity += m_Linear * (impulse * motion.secondInverseMass);
        motion.secondAngularVelocity += m_SecondResponse * impulse;
    }
    void Apply(const BodyPair& bodies, float impulse) const {
        PairMotion motion(bodies);
        Apply(motion, impulse);
        motion.Store(bodies);
    }
    // The part of a relative velocity, or of its change, that lies along the line.
    float GetLinear(const Vector3f& motion) const { return Dot(ToVector3(m_Linear), motion); }
    // The change of this line's velocity for a unit impulse along another, between the same bodies.
    float GetCoupling(const ImpulseLine& other, const BodyPair& bodies) const {
        const Float4 products =
            m_Linear * other.m_Linear * (bodies.first->inverseMass + bodies.second->inverseMass) +
            m_FirstAngular * other.m_FirstResponse + m_SecondAngular * other.m_SecondResponse;
        return products[0] + products[1] + products[2];
    }
    float GetInverseMass(const BodyPair& bodies) const { return GetCoupling(*this, bodies); }

 private:
    Float4 m_FirstResponse = {};
    Float4 m_SecondResponse = {};
};

}  // namespace PhysicsKit
