#pragma once

// Included by the sources of Kit only.

#include <list>
#include <span>
#include <unordered_map>
#include <vector>

#include "Runtime/Dynamics/Kit/Solver/ConstraintGroup.h"
#include "Runtime/Dynamics/Kit/Solver/ContactSolver.h"

class btCollisionObject;
class btTypedConstraint;
struct btContactSolverInfo;

namespace PhysicsKit {

class CapsuleController;

// Awake bodies that touch or are connected, and what acts between them. Only bodies that nothing moves,
// fixed or kinematic ones, may also belong to other islands.
struct Island {
    std::vector<btCollisionObject*> bodies;
    std::span<btPersistentManifold*> manifolds;
    // All of them are ConstraintLinks.
    std::span<btTypedConstraint*> links;
};

// Solves contacts, joints and wheels together, and moves the bodies. Each step is divided into small ones,
// which converge faster than iterations over a whole step: the next one sees what the last one has left. In
// the literature these are substeps with soft contacts, each followed by relaxation.
class ConstraintSolver {
 public:
    // Several solvers may each solve an island at the same time.
    void Solve(const Island& island, const btContactSolverInfo& info);

 private:
    void AddBody(const btCollisionObject& object, float deltaTime);
    void AddPassenger(const CapsuleController& character, const btCollisionObject& object);
    SolverBody& FindBody(const btCollisionObject& object);
    void AddGroups(std::span<btTypedConstraint*> links);
    void StabilizeInertia(const Island& island, float smallStep);
    // Whether the island touches a kinematic body and something else that nothing stops.
    bool IsSqueezed() const { return m_KinematicBodies.size() + (m_MeetsWorld ? 1 : 0) > 1; }
    float GetMostCarriedImpulse() const;
    float GetRelaxedChange() const;
    void ApplyForces(float smallStep);
    void SolveGroups(SolverPass pass);
    void SolveSmallStep(float smallStep, int rounds, bool isLast);
    void StoreBodies();

    // PinnedBodies.cpp has these.
    bool HasPinnedBodies() const;
    void HoldPinnedBodies(std::span<btPersistentManifold*> manifolds, float deltaTime);
    bool IsDriven(std::span<btTypedConstraint*> links);
    void UnpinPushedBodies(const Island& island, float deltaTime);
    void UnpinBodies();

    SolverBody m_World;
    // Whether the island touches something fixed or is joined to it.
    bool m_MeetsWorld = false;
    // Whether scripts move or push a body that is not pinned.
    bool m_IsDriven = false;
    std::vector<SolverBody> m_Bodies;
    // The indices of the kinematic ones.
    std::unordered_map<const btCollisionObject*, size_t> m_KinematicBodies;
    std::list<ConstraintGroup> m_Groups;
    // Those of earlier steps, for their memory.
    std::list<ConstraintGroup> m_SpareGroups;
    ContactSolver m_Contacts;
};

}  // namespace PhysicsKit
