#pragma once

// Included by the sources of this folder only.

#include <BulletDynamics/ConstraintSolver/btSolverBody.h>

#include <deque>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "Runtime/Dynamics/Kit/RowSolver.h"
#include "Runtime/Dynamics/Kit/SupportContact.h"

namespace PhysicsKit {

class ConstraintLink;

// The principal inverse inertia of the bodies that a step gave more than their own.
using RaisedInertias = std::unordered_map<const btRigidBody*, btVector3>;

// Bullet's rows for contacts with immovable bodies, by the index of the other solver body.
using ContactsByBody = std::unordered_map<int, std::vector<btSolverConstraint*>>;

// Constraints that are connected through dynamic bodies, for the duration of one step.
class ConstraintGroup {
 public:
    // Links that share a body should be close together.
    explicit ConstraintGroup(std::span<ConstraintLink* const> links);
    ConstraintGroup(const ConstraintGroup&) = delete;
    ConstraintGroup& operator=(const ConstraintGroup&) = delete;

    // In this order. The solver bodies are Bullet's, through which the contacts act on the same velocities.
    void StabilizeInertia(const RaisedInertias& lastStep, RaisedInertias& thisStep, float deltaTime);
    // Takes over the contacts of those bodies that are much lighter than the group's heaviest.
    void AdoptContacts(const ContactsByBody& contacts, std::span<btSolverBody> solverBodies,
                       float allowedPenetration);
    // Takes the solver bodies that have contacts which are left to Bullet.
    void FindTouches(const std::unordered_set<int>& touchingBodies);
    void Prepare(std::span<btSolverBody> solverBodies, float deltaTime);
    // Returns false if there was nothing left to solve.
    bool Solve(std::span<btSolverBody> solverBodies);
    void Finish(float deltaTime);
    // After the bodies have moved.
    void CorrectPositions();
    void RestoreInertia();

 private:
    struct Member : SolverBody {
        btRigidBody* rigid;
        btVector3 ownInverseInertia;
        Vector3f neededInertia;
        btTransform bestTransform;
    };
    struct Entry {
        Constraint* constraint;
        std::array<Member*, 2> members;
        // The constraint again, if it is one.
        SupportContact* contact = nullptr;
        // Its rows end where those of the next entry begin.
        size_t rowsEnd = 0;

        BodyPair GetBodies() const { return {members[0], members[1]}; }
    };

    void LoadRows();
    void StoreSolution(std::span<btSolverBody> solverBodies);
    float MeasurePositionError();
    void Displace(float fraction);

    // Deques, because entries point at their elements.
    std::deque<Member> m_Dynamic;
    std::deque<Member> m_Immovable;
    std::deque<SupportContact> m_Contacts;
    Member m_World{};
    std::vector<Entry> m_Entries;
    std::vector<Row> m_Rows;
    bool m_IsInTouch = false;
    RowSolver m_Solver;
};

}  // namespace PhysicsKit
