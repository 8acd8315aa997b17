#pragma once

// Included by the sources of this folder only.

#include <BulletDynamics/ConstraintSolver/btSolverConstraint.h>

#include "Runtime/Dynamics/Kit/Constraint.h"

namespace PhysicsKit {

// A contact point between a jointed body and something immovable, whose normal row is taken out of Bullet's
// hands to be solved with the joints. Bullet sees only the body's own mass, and would let the light wheels of
// a heavy cart sink into the ground. Friction stays with Bullet. The body is the second of the pair.
class SupportContact final : public Constraint {
 public:
    // `body` is one of the row's two bodies.
    SupportContact(btSolverConstraint& row, btSolverBody& body, bool isBodyA, float allowedPenetration);

    // Bullet bounds the friction by it, and reports it.
    void SetImpulse(float impulse) { m_BulletRow.m_appliedImpulse = impulse; }

    void AddVelocityRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) override;
    void OnSolved(const BodyPair&, std::span<const Row>, float) override {}
    void AddPositionRows(const BodyPair& bodies, std::vector<Row>& rows) const override;

 private:
    // Valid until the velocities are solved.
    btSolverConstraint& m_BulletRow;
    Row m_Row;
    // At the start of the step. The gap includes the allowed penetration.
    float m_Gap;
    Pose m_Pose;
};

}  // namespace PhysicsKit
