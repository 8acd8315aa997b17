#pragma once

// Included by the sources of this folder only.

#include <deque>
#include <unordered_set>

#include "Runtime/Dynamics/Kit/ConstraintGroup.h"
#include "Runtime/Dynamics/Kit/ReboundSolver.h"

namespace PhysicsKit {

// Bullet's solver for the contacts, alternating with ours for joints and wheels. Every constraint in the
// world must be a ConstraintLink.
class ConstraintSolver final : public ReboundSolver {
 public:
    // The greatest number of rounds for bodies that are connected; the solver's settings have that for
    // others.
    int roundsWithJoints = 0;

    // Ends the step, after the bodies have moved.
    void CorrectPositions();

 private:
    btScalar solveGroupCacheFriendlySetup(btCollisionObject** bodies, int bodyCount,
                                          btPersistentManifold** manifolds, int manifoldCount,
                                          btTypedConstraint** links, int linkCount,
                                          const btContactSolverInfo& info, btIDebugDraw* drawer) override;
    btScalar solveSingleIteration(int iteration, btCollisionObject** bodies, int bodyCount,
                                  btPersistentManifold** manifolds, int manifoldCount,
                                  btTypedConstraint** links, int linkCount, const btContactSolverInfo& info,
                                  btIDebugDraw* drawer) override;
    btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int bodyCount,
                                           const btContactSolverInfo& info) override;

    void AddGroups(std::span<btTypedConstraint*> links);
    std::span<btSolverBody> GetSolverBodies();
    ContactsByBody FindImmovableContacts();
    std::unordered_set<int> FindTouchingBodies();

    // Of the whole step. Bullet solves the islands in batches; the present one has the groups from the index
    // on.
    std::deque<ConstraintGroup> m_Groups;
    size_t m_BatchBegin = 0;
    RaisedInertias m_LastInertias;
    RaisedInertias m_Inertias;
};

}  // namespace PhysicsKit
