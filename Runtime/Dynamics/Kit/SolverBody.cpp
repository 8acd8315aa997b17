#include "Runtime/Dynamics/Kit/SolverBody.h"

#include "Runtime/Dynamics/Kit/BulletTypes.h"

namespace PhysicsKit {

// In double precision, since the rows of a heavy load on light links nearly cancel each other.
static double Dot(Float4 a, Float4 b) {
    return double{a[0]} * b[0] + double{a[1]} * b[1] + double{a[2]} * b[2];
}

static Float4 GetResponse(const SolverBody& body, Float4 angular) {
    return body.inverseInertia[0] * angular[0] + body.inverseInertia[1] * angular[1] +
           body.inverseInertia[2] * angular[2];
}

void SolverBody::Displace(float deltaTime) {
    pose.position += GetVelocity() * deltaTime;
    const Vector3f rotation = GetAngularVelocity() * deltaTime;
    const float angle = Magnitude(rotation);
    if (angle == 0) return;
    pose.rotation = QuaternionNormalize(QuaternionFromAxisAngle(rotation / angle, angle) * pose.rotation);
    UpdateInverseInertia();
}

void SolverBody::UpdateInverseInertia() {
    const Vector3f& principal = principalInverseInertia;
    if (principal.x == principal.y && principal.y == principal.z) {
        for (int axis = 0; axis < 3; ++axis) {
            inverseInertia[axis] = Float4{};
            inverseInertia[axis][axis] = principal.x;
        }
        return;
    }
    const btMatrix3x3 axes(ToBullet(pose.rotation));
    const btMatrix3x3 tensor = axes.scaled(ToBullet(principalInverseInertia)) * axes.transpose();
    for (int column = 0; column < 3; ++column)
        inverseInertia[column] = ToFloat4(FromBullet(tensor.getColumn(column)));
}

Jacobian BodyPair::GetLinearJacobian(const Vector3f& firstPoint, const Vector3f& secondPoint,
                                     const Vector3f& direction) const {
    return {direction, Vector3f::Cross(direction, firstPoint - first->pose.position),
            Vector3f::Cross(secondPoint - second->pose.position, direction)};
}

float BodyPair::GetVelocity(const Jacobian& jacobian) const {
    return Dot(jacobian.linear, second->GetVelocity() - first->GetVelocity()) +
           Dot(jacobian.firstAngular, first->GetAngularVelocity()) +
           Dot(jacobian.secondAngular, second->GetAngularVelocity());
}

ImpulseLine::ImpulseLine(const Jacobian& jacobian, const BodyPair& bodies)
    : m_Linear(ToFloat4(jacobian.linear)),
      m_FirstAngular(ToFloat4(jacobian.firstAngular)),
      m_SecondAngular(ToFloat4(jacobian.secondAngular)),
      m_FirstResponse(GetResponse(*bodies.first, m_FirstAngular)),
      m_SecondResponse(GetResponse(*bodies.second, m_SecondAngular)) {
    const Float4 products = m_Linear * m_Linear * (bodies.first->inverseMass + bodies.second->inverseMass) +
                            m_FirstAngular * m_FirstResponse + m_SecondAngular * m_SecondResponse;
    m_InverseMass = products[0] + products[1] + products[2];
}

double ImpulseLine::GetCoupling(const BodyPair& bodies, const ImpulseLine& other,
                                const BodyPair& otherBodies) const {
    double linearShare = 0, coupling = 0;
    const auto add = [&](const SolverBody* body, const SolverBody* otherBody, double sign, Float4 angular,
                         Float4 response) {
        if (body != otherBody || !body->IsMovable()) return;
        linearShare += sign * body->inverseMass;
        coupling += Dot(angular, response);
    };
    add(bodies.first, otherBodies.first, 1, m_FirstAngular, other.m_FirstResponse);
    add(bodies.first, otherBodies.second, -1, m_FirstAngular, other.m_SecondResponse);
    add(bodies.second, otherBodies.first, -1, m_SecondAngular, other.m_FirstResponse);
    add(bodies.second, otherBodies.second, 1, m_SecondAngular, other.m_SecondResponse);
    return linearShare == 0 ? coupling : coupling + linearShare * Dot(m_Linear, other.m_Linear);
}

}  // namespace PhysicsKit
