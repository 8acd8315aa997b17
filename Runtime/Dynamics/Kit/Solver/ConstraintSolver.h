#pragma once

// Included by the sources of Kit only.

#include <BulletDynamics/ConstraintSolver/btConstraintSolver.h>

#include <cstdint>
#include <list>
#include <span>
#include <unordered_map>
#include <vector>

#include "Runtime/Dynamics/Kit/Solver/ConstraintGroup.h"
#include "Runtime/Dynamics/Kit/Solver/ContactSolver.h"

namespace PhysicsKit {

// Solves contacts, joints and wheels together, and moves the bodies. Each step is divided into small ones,
// which converge faster than iterations over a whole step: the next one sees what the last one has left. In
// the literature these are substeps with soft contacts, each followed by relaxation. Every constraint in the
// world must be a ConstraintLink.
class ConstraintSolver final : public btConstraintSolver {
 public:
    // Slower impacts, in metres per second, don't bounce.
    float bounceThreshold = 0;

 private:
    btScalar solveGroup(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds,
                        int manifoldCount, btTypedConstraint** links, int linkCount,
                        const btContactSolverInfo& info, btIDebugDraw* drawer,
                        btDispatcher* dispatcher) override;
    void reset() override {}
    btConstraintSolverType getSolverType() const override { return BT_SEQUENTIAL_IMPULSE_SOLVER; }

    void AddBody(const btCollisionObject& object, float deltaTime);
    SolverBody& FindBody(const btCollisionObject& object);
    using LinksOfBodies = std::vector<std::vector<ConstraintLink*>>;
    std::vector<ConstraintLink*> FindConnected(ConstraintLink& start, const LinksOfBodies& linksOfBodies);
    void AddGroups(std::span<btTypedConstraint*> links);
    void StabilizeInertia(std::span<btTypedConstraint*> links, float smallStep);
    float GetMostCarriedImpulse() const;
    void ApplyForces(float smallStep);
    void SolveGroups(SolverPass pass);
    void SolveSmallStep(float smallStep, int rounds, bool isLast);
    void StoreBodies();

    SolverBody m_World;
    // Whether the island touches something static or is joined to it.
    bool m_MeetsWorld = false;
    std::vector<SolverBody> m_Bodies;
    std::list<ConstraintGroup> m_Groups;
    // Those of earlier steps, for their memory.
    std::list<ConstraintGroup> m_SpareGroups;
    uint64_t m_LastSearch = 0;
    ContactSolver m_Contacts;
};

}  // namespace PhysicsKit
