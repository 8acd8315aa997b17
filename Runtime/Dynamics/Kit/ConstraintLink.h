#pragma once

// Included by the sources of this folder only.

#include <BulletDynamics/ConstraintSolver/btTypedConstraint.h>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Constraint.h"

namespace PhysicsKit {

// Represents a constraint in Bullet's world, so that its bodies share an island and sleep together. It has no
// rows for Bullet: ConstraintSolver takes them from the constraint.
class ConstraintLink final : public btTypedConstraint {
 public:
    // A null body is the world.
    ConstraintLink(Constraint& constraint, const Body* first, const Body* second)
        : btTypedConstraint(D6_CONSTRAINT_TYPE, first ? first->GetRigid() : getFixedBody(),
                            second ? second->GetRigid() : getFixedBody()),
          m_Constraint(constraint) {}

    Constraint& GetConstraint() const { return m_Constraint; }
    btRigidBody& GetRigid(int end) const { return end == 0 ? m_rbA : m_rbB; }

 private:
    void getInfo1(btConstraintInfo1* info) override { *info = {}; }
    void getInfo2(btConstraintInfo2*) override {}
    void setParam(int, btScalar, int) override {}
    btScalar getParam(int, int) const override { return 0; }

    Constraint& m_Constraint;
};

}  // namespace PhysicsKit
