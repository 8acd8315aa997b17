#include "Runtime/Dynamics/Kit/SupportContact.h"

#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/JointCoordinates.h"

namespace PhysicsKit {

SupportContact::SupportContact(btSolverConstraint& row, btSolverBody& body, bool isBodyA,
                               float allowedPenetration)
    : m_BulletRow(row),
      m_Gap(static_cast<const btManifoldPoint*>(row.m_originalContactPoint)->getDistance() +
            allowedPenetration) {
    const btVector3& linear = isBodyA ? row.m_contactNormal1 : row.m_contactNormal2;
    const btVector3& angular = isBodyA ? row.m_relpos1CrossNormal : row.m_relpos2CrossNormal;
    m_Row.jacobian = {FromBullet(linear), {}, FromBullet(angular)};
    // Bullet's right side is the impulse for a change of velocity, which includes any rebound.
    m_Row.target = row.m_rhs / row.m_jacDiagABInv +
                   linear.dot(body.m_linearVelocity + body.m_externalForceImpulse) +
                   angular.dot(body.m_angularVelocity + body.m_externalTorqueImpulse);
    m_Row.minimumImpulse = 0;
    m_Row.impulse = row.m_appliedImpulse;

    // Takes back the warm start, which our solver applies again, and leaves a row that does nothing.
    body.internalApplyImpulse(linear * body.internalGetInvMass(),
                              isBodyA ? row.m_angularComponentA : row.m_angularComponentB, -m_Row.impulse);
    row.m_rhs = row.m_rhsPenetration = row.m_jacDiagABInv = row.m_cfm = 0;
}

void SupportContact::AddVelocityRows(const BodyPair& bodies, float, std::vector<Row>& rows) {
    m_Pose = bodies.second->pose;
    rows.push_back(m_Row);
}

void SupportContact::AddPositionRows(const BodyPair& bodies, std::vector<Row>& rows) const {
    // Linear in the rotation, because the point of contact doesn't turn with a rolling body.
    const Pose& pose = bodies.second->pose;
    const Jacobian& jacobian = m_Row.jacobian;
    const float gap =
        m_Gap + Dot(jacobian.linear, pose.position - m_Pose.position) +
        Dot(jacobian.secondAngular, ToRotationVector(pose.rotation * QuaternionInverse(m_Pose.rotation)));
    const float allowedGap = std::min(m_Gap, 0.0f) * (1 - kErrorReduction);
    rows.push_back({.jacobian = jacobian, .target = allowedGap - gap, .minimumImpulse = 0});
}

}  // namespace PhysicsKit
