#pragma once

#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/Solver/BodyMatrix.h"
#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

namespace PhysicsKit {

// A small step first solves the velocities with which the bodies move. What these contain to correct
// positions is removed from them once the bodies have moved. In between, contacts with the world may hold.
enum class SolverPass { kMove, kHold, kRelax };

// Solves the rows of connected bodies together, with an active set for the bounds. Relaxing one row at a time
// does not converge for long levers, long chains or unequal masses.
//
// Every row yields a little, so it acts like a damper whose factor is the inverse of its softness. Together
// with the masses, these dampers form a matrix over the velocities of the bodies.
class RowSolver {
 public:
    // Call this once a step. BodyMatrix tells in which order the bodies should be.
    void SetBodies(std::span<SolverBody* const> bodies, std::span<const BodyPair> connections);
    // The mass of all bodies, in kilograms, scales the compliance of rigid rows.
    void Reset(double totalMass, size_t rowCount, float deltaTime);
    // The impulse is that with which the row starts.
    void Add(const BodyPair& bodies, const Row& row);

    // Applies the impulses with which the rows start, or those of the last pass.
    void ApplyImpulses();
    // Changes the bodies' velocities to satisfy the rows.
    void Solve(SolverPass pass);
    // Finds the displacements that close the gaps, as velocities over the small step. The bodies must be at
    // rest. The impulses are lost.
    void SolveDisplacements();
    float GetImpulse(size_t row) const { return static_cast<float>(m_Equations[row].impulse); }

    // The change of a line's velocity for a unit impulse, with all the bodies behind it that the locks hold.
    // Call the first function before the second.
    void HoldOnlyLocks();
    float GetHeldInverseMass(const ImpulseLine& line, const BodyPair& bodies);

 private:
    // A body in the units in which its mass and its moments of inertia are 1. There, a row's jacobian is also
    // the change of velocity for a unit impulse.
    struct ScaledBody {
        explicit ScaledBody(SolverBody& source);
        Vector6 Scale(Float4 linear, Float4 angular) const;
        void Accelerate(const Vector6& change, double factor) const;

        SolverBody* body;
        float inverseMassRoot;
        // The columns of the symmetric matrix whose square is the inverse inertia.
        std::array<Float4, 3> inverseInertiaRoot;
    };
    struct ScaledLine {
        // -1 for what the group can't move.
        std::array<int, 2> bodies;
        std::array<Vector6, 2> jacobians;
    };
    struct Equation {
        Equation(const RowSolver& solver, const BodyPair& pair, const Row& row);

        // What ReleaseBounds reads comes first.
        BodyPair bodies;
        PairLine line;
        float moveTarget, relaxTarget;
        double softness, minimum, maximum;
        double impulse = 0;
        double residual = 0;
        Axle* axle;
        bool isLock, isSpring, isDriven;
        bool isBrake = false, hasBrake = false;
        // False while the impulse is held at a bound.
        bool isFree = false;
        double axleLever;
        // The row's share in the matrix; 0 unless it is free.
        double damping = 0;
        // Of the impulse.
        double change = 0;
        ScaledLine scaled;
    };

    ScaledLine Scale(const PairLine& line, const BodyPair& bodies) const;
    void AddImpulse(const ScaledLine& line, double impulse);
    double GetMotion(const ScaledLine& line) const;
    void Accelerate(double factor);

    double GetResidual(const Equation& equation) const;
    // Null unless a brake acts on the axle.
    static const Equation* GetHoldingBrake(const Equation& driver);
    static double GetAxleResponse(const Equation& driver);
    static double GetAxleChange(const Equation& driver);
    void SetPass(SolverPass pass);
    bool ReleaseBounds(bool onlyHeld);
    void Factorize();
    void FindChanges();
    bool ApplyChanges();

    double m_TotalMass = 1;
    float m_DeltaTime = 0;
    SolverPass m_Pass = SolverPass::kMove;
    std::vector<ScaledBody> m_Bodies;
    std::vector<Equation> m_Equations;
    BodyMatrix m_Matrix;
    // Of the scaled bodies: impulses, which the matrix turns into changes of velocity.
    std::vector<Vector6> m_Motions;
};

}  // namespace PhysicsKit
