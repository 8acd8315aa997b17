#include "Runtime/Dynamics/Kit/ReboundSolver.h"

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

namespace PhysicsKit {

void ReboundSolver::Configure(btContactSolverInfo& info) {
    // Solves each group of touching bodies by itself, for as long as one of its contacts changes by more than
    // this speed in a round, in metres per second.
    constexpr float kNegligibleChange = 0.03f;
    info.m_minimumSolverBatchSize = 1;
    info.m_leastSquaresResidualThreshold = kNegligibleChange * kNegligibleChange;
    // Turns Bullet's own restitution off.
    info.m_restitutionVelocityThreshold = BT_LARGE_FLOAT;
    // Penetration is corrected by moving the bodies apart and not by giving them speed, except for the last
    // few millimetres: stacks at rest would pay for the extra pass in every step.
    constexpr float kNegligiblePenetration = 0.003f;
    info.m_splitImpulsePenetrationThreshold = -kNegligiblePenetration;
}

// Moving bodies apart gives a contact no stiffness, and a tall stack would lean until it falls. So a contact
// that has been bearing a load pushes back with speed, though with no more than that load.
static void StiffenUnderLoad(btSolverConstraint& row, const btManifoldPoint& point) {
    constexpr float kDeepestRest = 0.04f;  // metres
    // The impulse of a younger contact is that of its impact.
    constexpr int kStepsOfImpact = 5;
    if (point.getLifeTime() <= kStepsOfImpact || point.getDistance() < -kDeepestRest) return;
    const float push = btMin(row.m_rhsPenetration, point.getAppliedImpulse());
    row.m_rhs += push;
    row.m_rhsPenetration -= push;
}

void ReboundSolver::convertContacts(btPersistentManifold** manifolds, int count,
                                    const btContactSolverInfo& info) {
    btSequentialImpulseConstraintSolver::convertContacts(manifolds, count, info);
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
        btSolverConstraint& row = m_tmpSolverContactConstraintPool[i];
        const auto& point = *static_cast<const btManifoldPoint*>(row.m_originalContactPoint);
        StiffenUnderLoad(row, point);
        if (point.m_combinedRestitution == 0) continue;

        const btSolverBody& a = m_tmpSolverBodyPool[row.m_solverBodyIdA];
        const btSolverBody& b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
        const auto getClosingSpeed = [&](auto linear, auto angular) {
            return -(row.m_contactNormal1.dot(a.*linear) + row.m_relpos1CrossNormal.dot(a.*angular) +
                     row.m_contactNormal2.dot(b.*linear) + row.m_relpos2CrossNormal.dot(b.*angular));
        };
        // Without the forces of this step, or a ball would gain height with each bounce.
        const float impactSpeed =
            getClosingSpeed(&btSolverBody::m_linearVelocity, &btSolverBody::m_angularVelocity);
        const float closingSpeed = impactSpeed + getClosingSpeed(&btSolverBody::m_externalForceImpulse,
                                                                 &btSolverBody::m_externalTorqueImpulse);
        const bool meetsInThisStep = closingSpeed * info.m_timeStep > point.getDistance() + info.m_linearSlop;
        if (!meetsInThisStep || !(impactSpeed > btMax(bounceThreshold, 0.0f))) continue;

        row.m_rhs = (closingSpeed + impactSpeed * point.m_combinedRestitution) * row.m_jacDiagABInv;
        // The rebound itself carries the bodies apart.
        row.m_rhsPenetration = 0;
    }
}

}  // namespace PhysicsKit
