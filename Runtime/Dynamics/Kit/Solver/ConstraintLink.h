#pragma once

// Included by the sources of Kit only.

#include <BulletDynamics/ConstraintSolver/btTypedConstraint.h>

#include <vector>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

namespace PhysicsKit {

// What a row remembers from one small step to the next.
struct RowState {
    // The next small step starts with it.
    float impulse = 0;
    // Of the present step.
    float totalImpulse = 0;
    // The speed with which a limit that was hit in this step will send the bodies back.
    float rebound = 0;
};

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

    // By the order in which the constraint adds its rows. For the solver.
    std::vector<RowState> rowStates;
    // The number of the step's last search for connected links that has found this one, or 0.
    int lastSearch = 0;

 private:
    void getInfo1(btConstraintInfo1* info) override { *info = {}; }
    void getInfo2(btConstraintInfo2*) override {}
    void setParam(int, btScalar, int) override {}
    btScalar getParam(int, int) const override { return 0; }

    Constraint& m_Constraint;
};

}  // namespace PhysicsKit
