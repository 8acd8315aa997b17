#pragma once

#include <vector>

#include "Runtime/Dynamics/Kit/Constraint.h"

namespace PhysicsKit {

// A small step first solves the velocities with which the bodies move. What these contain to correct
// positions is removed from them once the bodies have moved.
enum class SolverPass { kMove, kRelax };

// Solves the rows of connected bodies together, by an LDLT factorisation and an active set for the bounds.
// Relaxing one row at a time does not converge for long levers, long chains or unequal masses.
class RowSolver {
 public:
    // Prepares for the next step. Call this before the bodies of this one are gone.
    void Clear() {
        m_Equations.clear();
        m_Pass = SolverPass::kMove;
    }
    // The mass of all connected bodies, in kilograms, scales the compliance of rigid rows.
    void Reset(double totalMass, size_t rowCount, float deltaTime);
    // Rows that share a body should be added close together: the cost grows with their distance squared.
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
    struct Equation {
        Equation(const BodyPair& pair, const Row& row, float deltaTime);

        BodyPair bodies;
        ImpulseLine line;
        Axle* axle;
        float axleLever;
        float moveTarget, relaxTarget;
        bool isSpring, isDriven;
        double softness, minimum, maximum;
        double impulse = 0;
        // False while the impulse is held at a bound.
        bool isFree = false;
        // Only the elements of the factor from this column on are stored, starting at the offset.
        size_t firstColumn = 0, offset = 0;
        // The next row whose part of the factor depends on this row's.
        int dependent = -1;
        bool isFactorized = false;
    };
    // A range of equations that is factorised as one matrix.
    struct Block {
        size_t begin, end;
    };

    static double GetCoupling(const Equation& a, const Equation& b);
    double GetResidual(const Equation& equation) const;
    static void ChangeImpulse(Equation& equation, double change);
    void AppendToBlock(Equation& equation);
    void AddDependency(int row, int dependent);
    void SetFree(size_t row, bool isFree);
    // The index is that of the column.
    double* GetFactorRow(const Equation& equation) {
        return m_Factor.data() + equation.offset - equation.firstColumn;
    }
    void SetPass(SolverPass pass);
    bool ReleaseBounds(const Block& block);
    void Factorize(const Block& block);
    void FactorizeRow(size_t index);
    template <class GetRightSide>
    void SubstituteForwards(const Block& block, GetRightSide getRightSide);
    void FindChanges(const Block& block);
    bool ApplyChanges(const Block& block);

    double m_TotalMass = 1;
    float m_DeltaTime = 0;
    SolverPass m_Pass = SolverPass::kMove;
    std::vector<Equation> m_Equations;
    std::vector<Block> m_Blocks;
    // L without its diagonal, the inverse of D, and the row of L times D that is being computed.
    std::vector<double> m_Factor;
    std::vector<double> m_InversePivots;
    std::vector<double> m_PivotRow;
    std::vector<double> m_Changes;
};

}  // namespace PhysicsKit
