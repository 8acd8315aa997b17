#include "Runtime/Dynamics/Kit/RowSolver.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace PhysicsKit {

// A row this far from one that it is coupled to starts a new block. Blocks are solved in turn, which keeps a
// body with hundreds of joints from costing cubic time. Within a net of joints it would be too inexact, so
// even a large one is narrower.
constexpr size_t kLargestBandwidth = 160;
// Smaller residuals count as solved; metres or radians per second.
constexpr double kTolerance = 1e-5;
// Keeps pivots clear of rounding errors, as a fraction of the diagonal.
constexpr double kSmallestSoftness = 1e-9;
// How often one call may free rows from their bounds.
constexpr int kActiveSetRounds = 4;

void RowSolver::Reset(double totalMass, size_t rowCount, float deltaTime) {
    for (const Equation& row : m_Equations)
        for (SolverBody* body : {row.bodies.first, row.bodies.second}) body->firstRow = body->lastRow = -1;
    m_TotalMass = totalMass;
    m_DeltaTime = deltaTime;
    m_Equations.clear();
    m_Equations.reserve(rowCount);
    m_Blocks.clear();
    m_Factor.clear();
    for (std::vector<double>* elements : {&m_InversePivots, &m_PivotRow, &m_Changes})
        elements->resize(rowCount);
}

double RowSolver::GetCoupling(const Equation& a, const Equation& b) {
    double coupling = a.line.GetCoupling(a.bodies, b.line, b.bodies);
    if (a.axle && a.axle == b.axle) coupling += double{a.axleLever} * b.axleLever * a.axle->inverseInertia;
    return coupling;
}

double RowSolver::GetResidual(const Equation& row) const {
    const float target = m_Pass == SolverPass::kMove ? row.moveTarget : row.relaxTarget;
    const float axleVelocity = row.axle ? row.axle->speed * row.axleLever : 0;
    return target - (m_Pass == SolverPass::kRelax ? 0 : row.softness * row.impulse) -
           row.line.GetVelocity(row.bodies) - axleVelocity;
}

void RowSolver::ChangeImpulse(Equation& row, double change) {
    row.line.Apply(row.bodies, static_cast<float>(change));
    if (row.axle) row.axle->speed += row.axleLever * row.axle->inverseInertia * static_cast<float>(change);
    row.impulse += change;
}

RowSolver::Equation::Equation(const BodyPair& pair, const Row& row, float deltaTime)
    : bodies(pair),
      line(row.jacobian, pair),
      axle(row.axle),
      axleLever(row.axleLever),
      moveTarget(row.target - row.gap / deltaTime),
      relaxTarget(row.target),
      isSpring(row.IsSpring()),
      isDriven(row.IsSpring() || row.IsMotor()),
      softness(row.softness),
      minimum(row.minimumImpulse),
      maximum(row.maximumImpulse) {}

void RowSolver::Add(const BodyPair& bodies, const Row& row) {
    Equation& equation = m_Equations.emplace_back(bodies, row, m_DeltaTime);
    // A limit that is not reached yet must not brake the bodies before the next small step.
    const bool isLimit = row.minimumImpulse == 0;
    if (isLimit && row.gap > 0) equation.relaxTarget = row.impulse > 0 ? equation.moveTarget : -kUnlimited;
    const double diagonal = GetCoupling(equation, equation);
    if (!row.IsSpring())
        equation.softness = std::max(row.compliance / m_TotalMass, diagonal * kSmallestSoftness);

    // A setting that is infinite or NaN disables its own row instead of spreading to all connected bodies.
    const bool isUsable = diagonal > 0 && std::isfinite(equation.moveTarget + equation.softness) &&
                          equation.minimum <= 0 && equation.maximum >= 0;
    if (!isUsable) {
        equation.moveTarget = equation.relaxTarget = 0;
        equation.softness = equation.minimum = equation.maximum = 0;
    }
    equation.impulse = std::clamp<double>(row.impulse, equation.minimum, equation.maximum);
    equation.isFree = equation.minimum < equation.impulse && equation.impulse < equation.maximum;
    AppendToBlock(equation);
}

void RowSolver::AppendToBlock(Equation& equation) {
    const int index = static_cast<int>(m_Equations.size()) - 1;
    const auto findFirstCoupledRow = [&] {
        int first = index;
        for (SolverBody* body : {equation.bodies.first, equation.bodies.second}) {
            if (!body->IsMovable()) continue;
            if (m_Blocks.empty() || body->firstRow < static_cast<int>(m_Blocks.back().begin))
                body->firstRow = body->lastRow = index;
            first = std::min(first, body->firstRow);
        }
        return static_cast<size_t>(first);
    };
    equation.firstColumn = findFirstCoupledRow();
    if (m_Blocks.empty() || index - equation.firstColumn > kLargestBandwidth) {
        m_Blocks.push_back({static_cast<size_t>(index), 0});
        equation.firstColumn = findFirstCoupledRow();
    }
    for (SolverBody* body : {equation.bodies.first, equation.bodies.second}) {
        if (!body->IsMovable()) continue;
        AddDependency(body->lastRow, index);
        body->lastRow = index;
    }
    m_Blocks.back().end = static_cast<size_t>(index) + 1;
    equation.offset = m_Factor.size();
    m_Factor.resize(equation.offset + static_cast<size_t>(index) - equation.firstColumn);
}

// Together, the dependencies form the elimination tree of the matrix.
void RowSolver::AddDependency(int row, int dependent) {
    while (row != dependent) {
        int& next = m_Equations[row].dependent;
        if (next < 0) next = dependent;
        row = next;
    }
}

void RowSolver::SetFree(size_t index, bool isFree) {
    if (m_Equations[index].isFree == isFree) return;
    m_Equations[index].isFree = isFree;
    for (int row = static_cast<int>(index); row >= 0 && m_Equations[row].isFactorized;
         row = m_Equations[row].dependent)
        m_Equations[row].isFactorized = false;
}

void RowSolver::ApplyImpulses() {
    for (Equation& row : m_Equations) {
        const double impulse = row.impulse;
        row.impulse = 0;
        if (impulse != 0) ChangeImpulse(row, impulse);
    }
}

// Springs have acted once the bodies have moved, and keep their impulses while the others relax.
void RowSolver::SetPass(SolverPass pass) {
    if (pass == m_Pass) return;
    m_Pass = pass;
    for (size_t i = 0; i < m_Equations.size(); ++i)
        if (m_Equations[i].isSpring) SetFree(i, false);
}

void RowSolver::Solve(SolverPass pass) {
    SetPass(pass);
    for (const Block& block : m_Blocks) {
        for (int round = 0; round < kActiveSetRounds && ReleaseBounds(block); ++round) {
            do {
                Factorize(block);
                FindChanges(block);
            } while (!ApplyChanges(block));
        }
    }
}

void RowSolver::SolveDisplacements() {
    for (Equation& row : m_Equations) {
        row.isFactorized = false;
        if (row.isDriven) row.minimum = row.maximum = 0;
        row.impulse = 0;
        row.isFree = row.minimum < 0;
    }
    Solve(SolverPass::kMove);
}

// Frees the rows that pull away from their bounds. Returns whether any free row is unsatisfied.
bool RowSolver::ReleaseBounds(const Block& block) {
    bool isUnsatisfied = false;
    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& row = m_Equations[i];
        if (row.isSpring && m_Pass == SolverPass::kRelax) continue;
        const double residual = GetResidual(row);
        const bool wantsMore = residual > kTolerance && row.impulse < row.maximum;
        const bool wantsLess = residual < -kTolerance && row.impulse > row.minimum;
        if (!wantsMore && !wantsLess) continue;
        isUnsatisfied = true;
        SetFree(i, true);
    }
    return isUnsatisfied;
}

void RowSolver::Factorize(const Block& block) {
    for (size_t i = block.begin; i < block.end; ++i)
        if (!std::exchange(m_Equations[i].isFactorized, true)) FactorizeRow(i);
}

// Two sums, since an addition has to wait for the last one.
static double SumProducts(const double* a, const double* b, size_t begin, size_t end) {
    double sum = 0, otherSum = 0;
    for (; begin + 1 < end; begin += 2) {
        sum += a[begin] * b[begin];
        otherSum += a[begin + 1] * b[begin + 1];
    }
    return begin < end ? sum + otherSum + a[begin] * b[begin] : sum + otherSum;
}

// Rows at their bounds have an inverse pivot of 0, which takes them out.
void RowSolver::FactorizeRow(size_t index) {
    const Equation& row = m_Equations[index];
    m_InversePivots[index] = 0;
    if (!row.isFree) return;
    double *pivotRow = m_PivotRow.data(), *factorRow = GetFactorRow(row);
    for (size_t j = row.firstColumn; j < index; ++j) {
        const Equation& other = m_Equations[j];
        pivotRow[j] = 0;
        if (!other.isFree) continue;
        const size_t begin = std::max(row.firstColumn, other.firstColumn);
        pivotRow[j] = GetCoupling(row, other) - SumProducts(pivotRow, GetFactorRow(other), begin, j);
    }
    for (size_t j = row.firstColumn; j < index; ++j) factorRow[j] = pivotRow[j] * m_InversePivots[j];
    const double pivot =
        GetCoupling(row, row) + row.softness - SumProducts(pivotRow, factorRow, row.firstColumn, index);
    m_InversePivots[index] = 1 / std::max(pivot, row.softness);
}

template <class GetRightSide>
void RowSolver::SubstituteForwards(const Block& block, GetRightSide getRightSide) {
    for (size_t i = block.begin; i < block.end; ++i) {
        const Equation& row = m_Equations[i];
        m_Changes[i] = 0;
        if (row.isFree)
            m_Changes[i] =
                getRightSide(row) - SumProducts(GetFactorRow(row), m_Changes.data(), row.firstColumn, i);
    }
}

// The changes of impulse that would satisfy all free rows if they had no bounds.
void RowSolver::FindChanges(const Block& block) {
    SubstituteForwards(block, [&](const Equation& row) { return GetResidual(row); });
    double* changes = m_Changes.data();
    for (size_t i = block.begin; i < block.end; ++i) changes[i] *= m_InversePivots[i];
    for (size_t i = block.end; i-- > block.begin;) {
        if (changes[i] == 0) continue;
        const double* factorRow = GetFactorRow(m_Equations[i]);
        const double change = changes[i];
        for (size_t j = m_Equations[i].firstColumn; j < i; ++j) changes[j] -= factorRow[j] * change;
    }
}

// Goes as far as the first bound and holds that row there. Returns true if no bound was in the way.
bool RowSolver::ApplyChanges(const Block& block) {
    const auto getBound = [&](size_t i) {
        return m_Changes[i] > 0 ? m_Equations[i].maximum : m_Equations[i].minimum;
    };
    const auto getRoom = [&](size_t i) { return (getBound(i) - m_Equations[i].impulse) / m_Changes[i]; };
    double fraction = 1;
    for (size_t i = block.begin; i < block.end; ++i)
        if (m_Changes[i] != 0) fraction = std::min(fraction, getRoom(i));

    for (size_t i = block.begin; i < block.end; ++i) {
        if (m_Changes[i] == 0) continue;
        Equation& row = m_Equations[i];
        const bool isStopped = getRoom(i) <= fraction;
        ChangeImpulse(row, isStopped ? getBound(i) - row.impulse : m_Changes[i] * fraction);
        if (!isStopped) continue;
        row.impulse = getBound(i);
        SetFree(i, false);
    }
    return fraction >= 1;
}

void RowSolver::HoldOnlyLocks() {
    for (size_t i = 0; i < m_Equations.size(); ++i)
        SetFree(i, m_Equations[i].minimum == -kUnlimited && m_Equations[i].maximum == kUnlimited);
    for (const Block& block : m_Blocks) Factorize(block);
}

float RowSolver::GetHeldInverseMass(const ImpulseLine& line, const BodyPair& bodies) {
    // Some of it stays, whatever rounding errors do.
    constexpr float kLeastShare = 1e-5f;
    double held = 0;
    for (const Block& block : m_Blocks) {
        SubstituteForwards(
            block, [&](const Equation& row) { return row.line.GetCoupling(row.bodies, line, bodies); });
        for (size_t i = block.begin; i < block.end; ++i)
            held += m_Changes[i] * m_Changes[i] * m_InversePivots[i];
    }
    const float own = line.GetInverseMass();
    return std::max(own - static_cast<float>(held), own * kLeastShare);
}

}  // namespace PhysicsKit
