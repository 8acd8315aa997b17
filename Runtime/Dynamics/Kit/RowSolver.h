#pragma once

#include <unordered_map>
#include <vector>

#include "Runtime/Dynamics/Kit/Constraint.h"

namespace PhysicsKit {

// Solves the rows of connected bodies together, by an LDLT factorisation and an active set for the bounds.
// Relaxing one row at a time does not converge for long levers, long chains or unequal masses.
class RowSolver {
 public:
    // The mass of all connected bodies, in kilograms, scales the compliance of rigid rows.
    void Reset(double totalMass, size_t rowCount);
    // Rows that share a body should be added close together: the cost grows with their distance squared.
    void Add(const BodyPair& bodies, const Row& row);
    // Optional, before the first Solve: starts from the impulses that the rows came with.
    void ApplyGuesses();
    // Changes the bodies' motion to satisfy the rows, and may be called again after contacts have changed it.
    // Returns false if all rows were already satisfied.
    bool Solve();
    // Call once, after the first Solve, and solve again.
    void AddCurvatures();
    float GetImpulse(size_t row) const { return static_cast<float>(m_Equations[row].impulse); }

 private:
    struct Term {
        SolverBody* body;
        Vector6 jacobian;
        // The body's change of motion for a unit impulse.
        Vector6 response;
    };
    struct Equation {
        std::array<Term, 3> terms;
        int termCount = 0;
        double target, softness, minimum, maximum;
        double curvature, startVelocity, guess;
        double impulse = 0;
        // False while the impulse is held at a bound.
        bool isFree = false;
        // Only the matrix entries from this column to the diagonal are stored, starting at the offset.
        size_t firstColumn, offset;
        double inversePivot = 0;
        double change = 0;
    };
    // A range of equations that is factorised as one matrix.
    struct Block {
        size_t begin, end;
        bool isFactorized = false;
    };

    static void AddTerm(Equation& equation, SolverBody& body, const Vector3f& linear,
                        const Vector3f& angular);
    static double GetCoupling(const Equation& a, const Equation& b);
    static double GetResidual(const Equation& equation);
    static void SetImpulse(Equation& equation, double impulse);
    void AppendToMatrix(Equation& equation);
    bool ReleaseBounds(Block& block);
    void Factorize(Block& block);
    template <class GetRightSide>
    void SubstituteForwards(const Block& block, GetRightSide getRightSide);
    double GetEnergy(const Block& block, double Equation::*velocity);
    void FindChanges(const Block& block);
    bool ApplyChanges(Block& block);

    double m_TotalMass = 1;
    size_t m_Bandwidth = 0;
    std::vector<Equation> m_Equations;
    std::vector<Block> m_Blocks;
    // The first row of the last block that acts on each body.
    std::unordered_map<const SolverBody*, size_t> m_FirstRows;
    std::vector<double> m_Matrix;
    std::vector<double> m_Factor;
};

}  // namespace PhysicsKit
