#pragma once

// Included by the sources of Kit only.

#include <vector>

#include "Runtime/Dynamics/Kit/Solver/RowSolver.h"

namespace PhysicsKit {

class ConstraintLink;

// Constraints that are connected through dynamic bodies, for the duration of one step.
class ConstraintGroup {
 public:
    // Makes the group empty, but keeps its memory.
    void Clear();
    // Call these first. The order of the links is that of a search from one of them.
    void Add(ConstraintLink& link, const BodyPair& bodies);
    void Prepare(float smallStep);

    // In each small step, in this order. Rebounds depend on the velocities without the forces of this step.
    void FindRebounds();
    void ApplyForces();
    void Solve(SolverPass pass) { m_Solver.Solve(pass); }
    void OnMoved(bool isLastSmallStep);
    void FinishSmallStep();

    void Finish(float deltaTime);

    // Wheels are none.
    bool HasJoints() const { return m_GreatestMass > 0; }
    // Whether a body is so much lighter than others of the group that a contact has to feel their load.
    bool IsLight(const SolverBody& body) const;
    void HoldOnlyLocks() { m_Solver.HoldOnlyLocks(); }
    float GetHeldInverseMass(const ImpulseLine& line, const BodyPair& bodies) {
        return m_Solver.GetHeldInverseMass(line, bodies);
    }

 private:
    struct Member {
        ConstraintLink* link;
        BodyPair bodies;
        // Of the group's rows.
        size_t begin, end;
    };

    void UpdateRows(bool isLastSmallStep);
    float GetLargestError() const;
    void CorrectPoses(bool isLastSmallStep);
    void StoreImpulses();

    std::vector<Member> m_Members;
    std::vector<SolverBody*> m_Bodies;
    std::vector<Row> m_Rows;
    RowSolver m_Solver;
    float m_SmallStep = 0;
    float m_TotalMass = 0;
    float m_GreatestMass = 0;
};

}  // namespace PhysicsKit
