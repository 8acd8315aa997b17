#include "Runtime/Dynamics/Kit/RowSolver.h"

#include <algorithm>

namespace PhysicsKit {

// Up to this many rows are always solved as one block.
constexpr size_t kLargestDenseSize = 160;
// Among more, a row this far from one that it is coupled to starts a new block. Blocks are solved in turn,
// which is less exact but keeps a net of joints, or a body with hundreds of them, from costing cubic time.
constexpr size_t kLargestBandwidth = 48;
// Smaller residuals count as solved; metres or radians, per second for velocity rows.
constexpr double kTolerance = 1e-5;
// Keeps pivots clear of rounding errors, as a fraction of the diagonal.
constexpr double kSmallestSoftness = 1e-13;
// How often one call may free rows from their bounds.
constexpr int kActiveSetRounds = 4;

static double Dot(const Vector6& a, const Vector6& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2] + a[3] * b[3] + a[4] * b[4] + a[5] * b[5];
}

void RowSolver::Reset(double totalMass, size_t rowCount) {
    m_Bandwidth = rowCount <= kLargestDenseSize ? rowCount : kLargestBandwidth;
    m_TotalMass = totalMass;
    m_Equations.clear();
    m_Blocks.clear();
    m_FirstRows.clear();
    m_Matrix.clear();
}

void RowSolver::AddTerm(Equation& equation, SolverBody& body, const Vector3f& linear,
                        const Vector3f& angular) {
    Term term{&body, {linear.x, linear.y, linear.z, angular.x, angular.y, angular.z}, {}};
    for (int i = 0; i < 3; ++i) {
        term.response[i] = body.inverseMass * linear[i];
        for (int j = 0; j < 3; ++j) term.response[kAngularX + i] += body.inverseInertia[i][j] * angular[j];
    }
    const bool isImmovable = body.inverseMass == 0 && term.response == Vector6{};
    if (isImmovable) {
        equation.target -= Dot(term.jacobian, body.motion);
    } else {
        equation.terms[equation.termCount++] = term;
    }
}

double RowSolver::GetCoupling(const Equation& a, const Equation& b) {
    double coupling = 0;
    for (int i = 0; i < a.termCount; ++i)
        for (int j = 0; j < b.termCount; ++j)
            if (a.terms[i].body == b.terms[j].body) coupling += Dot(a.terms[i].jacobian, b.terms[j].response);
    return coupling;
}

double RowSolver::GetResidual(const Equation& equation) {
    double residual = equation.target - equation.softness * equation.impulse;
    for (int i = 0; i < equation.termCount; ++i)
        residual -= Dot(equation.terms[i].jacobian, equation.terms[i].body->motion);
    return residual;
}

void RowSolver::SetImpulse(Equation& equation, double impulse) {
    for (int i = 0; i < equation.termCount; ++i) {
        const Term& term = equation.terms[i];
        for (size_t k = 0; k < term.response.size(); ++k)
            term.body->motion[k] += term.response[k] * (impulse - equation.impulse);
    }
    equation.impulse = impulse;
}

void RowSolver::Add(const BodyPair& bodies, const Row& row) {
    Equation& equation = m_Equations.emplace_back();
    equation.target = row.target;
    equation.curvature = row.curvature;
    equation.startVelocity = row.axle ? 0 : bodies.GetVelocity(row.jacobian);
    equation.minimum = row.minimumImpulse;
    equation.maximum = row.maximumImpulse;
    AddTerm(equation, *bodies.first, -row.jacobian.linear, row.jacobian.firstAngular);
    AddTerm(equation, *bodies.second, row.jacobian.linear, row.jacobian.secondAngular);
    if (row.axle) AddTerm(equation, *row.axle, {}, {row.axleLever, 0, 0});
    const double diagonal = GetCoupling(equation, equation);
    equation.softness = row.softness > 0 ? row.softness : row.compliance / m_TotalMass;
    equation.softness = std::max(equation.softness, diagonal * kSmallestSoftness);

    // A setting that is infinite or NaN disables its own row instead of spreading to all connected bodies.
    const bool isUsable = diagonal > 0 &&
                          std::isfinite(equation.target + equation.curvature + equation.softness) &&
                          equation.minimum <= 0 && equation.maximum >= 0;
    if (!isUsable) {
        equation.termCount = 0;
        equation.target = equation.curvature = equation.softness = equation.minimum = equation.maximum = 0;
    }
    equation.guess = std::clamp<double>(row.impulse, equation.minimum, equation.maximum);
    equation.isFree = equation.minimum < 0 && equation.maximum > 0;
    AppendToMatrix(equation);
}

void RowSolver::AppendToMatrix(Equation& equation) {
    const size_t index = m_Equations.size() - 1;
    const auto findFirstCoupledRow = [&] {
        size_t first = index;
        for (int i = 0; i < equation.termCount; ++i)
            first = std::min(first, m_FirstRows.try_emplace(equation.terms[i].body, index).first->second);
        return first;
    };
    if (m_Blocks.empty() || index - findFirstCoupledRow() > m_Bandwidth) {
        m_Blocks.push_back({index, index});
        m_FirstRows.clear();
    }
    m_Blocks.back().end = index + 1;

    equation.firstColumn = findFirstCoupledRow();
    equation.offset = m_Matrix.size();
    for (size_t column = equation.firstColumn; column <= index; ++column)
        m_Matrix.push_back(GetCoupling(equation, m_Equations[column]));
    m_Matrix.back() += equation.softness;
}

// The guesses are scaled to the size that helps most. At full size, stale ones can add energy faster than
// several blocks take it out again.
void RowSolver::ApplyGuesses() {
    const auto getProjectedResidual = [&] {
        double sum = 0;
        for (const Equation& row : m_Equations) sum += row.guess * GetResidual(row);
        return sum;
    };
    const double before = getProjectedResidual();
    if (!(before > 0)) return;
    for (Equation& row : m_Equations) SetImpulse(row, row.guess);
    const double after = getProjectedResidual();
    for (Equation& row : m_Equations) {
        if (after < 0) SetImpulse(row, row.guess * before / (before - after));
        row.isFree = row.minimum < row.impulse && row.impulse < row.maximum;
    }
}

bool RowSolver::Solve() {
    m_Factor.resize(m_Matrix.size());
    bool hasChanged = false;
    for (Block& block : m_Blocks) {
        for (int round = 0; round < kActiveSetRounds && ReleaseBounds(block); ++round) {
            hasChanged = true;
            do {
                if (!block.isFactorized) Factorize(block);
                FindChanges(block);
            } while (!ApplyChanges(block));
        }
    }
    return hasChanged;
}

// Frees the rows that pull away from their bounds. Returns whether any free row is unsatisfied.
bool RowSolver::ReleaseBounds(Block& block) {
    bool isUnsatisfied = false;
    for (size_t i = block.begin; i < block.end; ++i) {
        Equation& equation = m_Equations[i];
        const double residual = GetResidual(equation);
        const bool wantsMore = residual > kTolerance && equation.impulse < equation.maximum;
        const bool wantsLess = residual < -kTolerance && equation.impulse > equation.minimum;
        if (!wantsMore && !wantsLess) continue;
        isUnsatisfied = true;
        if (!equation.isFree) block.isFactorized = false;
        equation.isFree = true;
    }
    return isUnsatisfied;
}

// The factor holds L times D. Rows at their bounds have an inverse pivot of 0, which takes them out.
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
            double sum = m_Matrix[entry];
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

// The least kinetic energy with which the free rows can have the given velocities.
double RowSolver::GetEnergy(const Block& block, double Equation::*velocity) {
    SubstituteForwards(block, [&](const Equation& row) { return row.*velocity; });
    double energy = 0;
    for (size_t i = block.begin; i < block.end; ++i)
        if (const Equation& row = m_Equations[i]; row.isFree)
            energy += row.change * row.change / row.inversePivot / 2;
    return energy;
}

// On a smooth path, the curvatures give back exactly the energy that stopping the rows' start velocities
// takes. They are extrapolated from the last step, though, and would blow up a whipping chain if they gave
// more.
void RowSolver::AddCurvatures() {
    // The balance is only known for a single block.
    if (m_Blocks.size() != 1) return;
    Block& block = m_Blocks.front();
    if (!block.isFactorized) Factorize(block);
    const double taken = GetEnergy(block, &Equation::startVelocity);
    const double given = GetEnergy(block, &Equation::curvature);
    const double share = given > taken ? std::sqrt(taken / given) : 1;
    for (size_t i = block.begin; i < block.end; ++i)
        if (Equation& row = m_Equations[i]; row.isFree) row.target += row.curvature * share;
}

// The changes of impulse that would satisfy all free rows if they had no bounds.
void RowSolver::FindChanges(const Block& block) {
    SubstituteForwards(block, GetResidual);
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
        SetImpulse(row, isStopped ? getBound(row) : row.impulse + row.change * fraction);
        if (isStopped) row.isFree = block.isFactorized = false;
    }
    return fraction >= 1;
}

}  // namespace PhysicsKit
