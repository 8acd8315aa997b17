#include "Runtime/Dynamics/Kit/RowSolver.h"

#include <algorithm>
#include <cmath>

namespace PhysicsKit {

// Up to this many rows are always solved as one block.
constexpr size_t kLargestDenseSize = 160;
// Among more, a row this far from one that it is coupled to starts a new block. Blocks are solved in turn,
// which is less exact but keeps a net of joints, or a body with hundreds of them, from costing cubic time.
constexpr size_t kLargestBandwidth = 48;
// Smaller residuals count as solved; metres or radians per second.
constexpr double kTolerance = 1e-5;
// Keeps pivots clear of rounding errors, as a fraction of the diagonal.
constexpr double kSmallestSoftness = 1e-9;
// How often one call may free rows from their bounds.
constexpr int kActiveSetRounds = 4;

void RowSolver::Reset(double totalMass, size_t rowCount, float deltaTime) {
    for (const Equation& row : m_Equations) row.bodies.first->firstRow = row.bodies.second->firstRow = -1;
    m_Bandwidth = rowCount <= kLargestDenseSize ? rowCount : kLargestBandwidth;
    m_TotalMass = totalMass;
    m_DeltaTime = deltaTime;
    m_Equations.clear();
    m_Blocks.clear();
    m_Factor.clear();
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

void RowSolver::Add(const BodyPair& bodies, const Row& row) {
    Equation& equation = m_Equations.emplace_back(Equation{.bodies = bodies,
                                                           .line = {row.jacobian, bodies},
                                                           .axle = row.axle,
                                                           .axleLever = row.axleLever,
                                                           .moveTarget = row.target - row.gap / m_DeltaTime,
                                                           .relaxTarget = row.target,
                                                           .isSpring = row.IsSpring(),
                                                           .isDriven = row.IsSpring() || row.IsMotor(),
                                                           .softness = row.softness,
                                                           .minimum = row.minimumImpulse,
                                                           .maximum = row.maximumImpulse});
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
                body->firstRow = index;
            first = std::min(first, body->firstRow);
        }
        return static_cast<size_t>(first);
    };
    equation.firstColumn = findFirstCoupledRow();
    if (m_Blocks.empty() || index - equation.firstColumn > m_Bandwidth) {
        m_Blocks.push_back({static_cast<size_t>(index), 0});
        equation.firstColumn = findFirstCoupledRow();
    }
    m_Blocks.back().end = static_cast<size_t>(index) + 1;
    equation.offset = m_Factor.size();
    m_Factor.resize(equation.offset + static_cast<size_t>(index) - equation.firstColumn + 1);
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
    for (Block& block : m_Blocks) {
        for (size_t i = block.begin; i < block.end; ++i) {
            Equation& row = m_Equations[i];
            if (!row.isSpring || !row.isFree) continue;
            row.isFree = block.isFactorized = false;
        }
    }
}

void RowSolver::Solve(SolverPass pass) {
    SetPass(pass);
    for (Block& block : m_Blocks) {
        for (int round = 0; round < kActiveSetRounds && ReleaseBounds(block); ++round) {
            do {
                if (!block.isFactorized) Factorize(block);
                FindChanges(block);
            } while (!ApplyChanges(block));
        }
    }
}

void RowSolver::SolveDisplacements() {
    for (Block& block : m_Blocks) block.isFactorized = false;
    for (Equation& row : m_Equations) {
        if (row.isDriven) row.minimum = row.maximum = 0;
        row.impulse = 0;
        row.isFree = row.minimum < 0;
    }
    Solve(SolverPass::kMove);
}

// Frees the rows that pull away from their bounds. Returns whether any free row is unsatisfied.
bool RowSolver::ReleaseBounds(Block& block) {
    bool isUnsatisfied = false;
    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& row = m_Equations[i];
        if (row.isSpring && m_Pass == SolverPass::kRelax) continue;
        const double residual = GetResidual(row);
        const bool wantsMore = residual > kTolerance && row.impulse < row.maximum;
        const bool wantsLess = residual < -kTolerance && row.impulse > row.minimum;
        if (!wantsMore && !wantsLess) continue;
        isUnsatisfied = true;
        if (!row.isFree) block.isFactorized = false;
        row.isFree = true;
    }
    return isUnsatisfied;
}

// Rows at their bounds have an inverse pivot of 0, which takes them out.
void RowSolver::Factorize(Block& block) {
    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& row = m_Equations[i];
        row.inversePivot = 0;
        if (!row.isFree) continue;
        for (size_t j = row.firstColumn; j <= i; ++j) {
            const Equation& other = m_Equations[j];
            const size_t entry = row.offset + (j - row.firstColumn);
            m_Factor[entry] = 0;
            if (!other.isFree) continue;
            double sum = GetCoupling(row, other);
            if (i == j) sum += row.softness;
            for (size_t k = std::max(row.firstColumn, other.firstColumn); k < j; ++k) {
                sum -= m_Factor[row.offset + (k - row.firstColumn)] *
                       m_Factor[other.offset + (k - other.firstColumn)] * m_Equations[k].inversePivot;
            }
            m_Factor[entry] = sum;
        }
        row.inversePivot = 1 / std::max(m_Factor[row.offset + (i - row.firstColumn)], row.softness);
    }
    block.isFactorized = true;
}

template <class GetRightSide>
void RowSolver::SubstituteForwards(const Block& block, GetRightSide getRightSide) {
    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& row = m_Equations[i];
        row.change = 0;
        if (!row.isFree) continue;
        double sum = getRightSide(row);
        for (size_t j = row.firstColumn; j < i; ++j)
            sum -= m_Factor[row.offset + (j - row.firstColumn)] * m_Equations[j].change;
        row.change = sum * row.inversePivot;
    }
}

// The changes of impulse that would satisfy all free rows if they had no bounds.
void RowSolver::FindChanges(const Block& block) {
    SubstituteForwards(block, [&](const Equation& row) { return GetResidual(row); });
    for (size_t i = block.end; i-- > block.begin;) {
        const Equation& row = m_Equations[i];
        if (!row.isFree) continue;
        for (size_t j = row.firstColumn; j < i; ++j) {
            Equation& other = m_Equations[j];
            other.change -= m_Factor[row.offset + (j - row.firstColumn)] * other.inversePivot * row.change;
        }
    }
}

// Goes as far as the first bound and holds that row there. Returns true if no bound was in the way.
bool RowSolver::ApplyChanges(Block& block) {
    const auto getBound = [](const Equation& row) { return row.change > 0 ? row.maximum : row.minimum; };
    const auto getRoom = [&](const Equation& row) { return (getBound(row) - row.impulse) / row.change; };
    double fraction = 1;
    for (size_t i = block.begin; i < block.end; ++i)
        if (m_Equations[i].change != 0) fraction = std::min(fraction, getRoom(m_Equations[i]));

    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& row = m_Equations[i];
        if (row.change == 0) continue;
        const bool isStopped = getRoom(row) <= fraction;
        ChangeImpulse(row, isStopped ? getBound(row) - row.impulse : row.change * fraction);
        if (!isStopped) continue;
        row.impulse = getBound(row);
        row.isFree = block.isFactorized = false;
    }
    return fraction >= 1;
}

void RowSolver::HoldOnlyLocks() {
    for (Equation& row : m_Equations) row.isFree = row.minimum == -kUnlimited && row.maximum == kUnlimited;
    for (Block& block : m_Blocks) Factorize(block);
}

float RowSolver::GetHeldInverseMass(const ImpulseLine& line, const BodyPair& bodies) {
    // Some of it stays, whatever rounding errors do.
    constexpr float kLeastShare = 1e-5f;
    double held = 0;
    for (const Block& block : m_Blocks) {
        SubstituteForwards(
            block, [&](const Equation& row) { return row.line.GetCoupling(row.bodies, line, bodies); });
        for (size_t i = block.begin; i < block.end; ++i)
            if (const Equation& row = m_Equations[i]; row.isFree)
                held += row.change * row.change / row.inversePivot;
    }
    const float own = line.GetInverseMass();
    return std::max(own - static_cast<float>(held), own * kLeastShare);
}

}  // namespace PhysicsKit
