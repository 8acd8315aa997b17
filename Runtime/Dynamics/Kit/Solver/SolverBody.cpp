#include "Runtime/Dynamics/Kit/Solver/SolverBody.h"

#include <BulletDynamics/Dynamics/btRigidBody.h>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"

namespace PhysicsKit {

Body& SolverBody::GetOwner() const {
    return *static_cast<Body*>(rigid->getUserPointer());
}

void SolverBody::Displace(float deltaTime) {
    const Vector3f start = pose.position, way = GetVelocity() * deltaTime + remainder;
    pose.position += way;
    remainder = way - (pose.position - start);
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

float BodyPair::GetVelocity(const Jacobian& jacobian) const {
    return Dot(jacobian.linear, second->GetVelocity() - first->GetVelocity()) +
           Dot(jacobian.firstAngular, first->GetAngularVelocity()) +
           Dot(jacobian.secondAngular, second->GetAngularVelocity());
}

}  // namespace PhysicsKit
