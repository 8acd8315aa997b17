#include "Runtime/Dynamics/Kit/Solver/SolverBody.h"

#include "Runtime/Dynamics/Kit/BulletTypes.h"

namespace PhysicsKit {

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

// The columns of the tensor with the given principal values, in world space.
static std::array<Float4, 3> GetTensor(const Quaternionf& rotation, const Vector3f& principal) {
    if (principal.x == principal.y && principal.y == principal.z)
        return {Float4{principal.x, 0, 0, 0}, Float4{0, principal.x, 0, 0}, Float4{0, 0, principal.x, 0}};
    const btMatrix3x3 axes(ToBullet(rotation));
    const btMatrix3x3 tensor = axes.scaled(ToBullet(principal)) * axes.transpose();
    const auto getColumn = [&](int column) { return ToFloat4(FromBullet(tensor.getColumn(column))); };
    return {getColumn(0), getColumn(1), getColumn(2)};
}

void SolverBody::UpdateInverseInertia() {
    inverseInertia = GetTensor(pose.rotation, principalInverseInertia);
}

std::array<Float4, 3> SolverBody::GetInverseInertiaRoot() const {
    const Vector3f& principal = principalInverseInertia;
    return GetTensor(pose.rotation, {std::sqrt(principal.x), std::sqrt(principal.y), std::sqrt(principal.z)});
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
    : PairLine(jacobian),
      m_FirstResponse(GetResponse(*bodies.first, m_FirstAngular)),
      m_SecondResponse(GetResponse(*bodies.second, m_SecondAngular)) {
    m_InverseMass = GetCoupling(*this, bodies);
}

float ImpulseLine::GetCoupling(const ImpulseLine& other, const BodyPair& bodies) const {
    const Float4 products =
        m_Linear * other.m_Linear * (bodies.first->inverseMass + bodies.second->inverseMass) +
        m_FirstAngular * other.m_FirstResponse + m_SecondAngular * other.m_SecondResponse;
    return products[0] + products[1] + products[2];
}

}  // namespace PhysicsKit
