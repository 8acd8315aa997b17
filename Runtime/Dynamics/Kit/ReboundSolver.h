#pragma once

// Included by the sources of this folder only.

#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>

namespace PhysicsKit {

// Bullet's solver, with rebounds that are the bounciness times the impact speed. Bullet itself subtracts a
// contact's gap from the rebound and adds its penetration, so the result depends on where in the step the
// bodies happen to meet.
class ReboundSolver : public btSequentialImpulseConstraintSolver {
 public:
    // Slower impacts, in metres per second, don't bounce.
    float bounceThreshold = 0;

    static void Configure(btContactSolverInfo& info);

 protected:
    void convertContacts(btPersistentManifold** manifolds, int count,
                         const btContactSolverInfo& info) override;
};

}  // namespace PhysicsKit
