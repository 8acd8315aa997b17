#include "Runtime/Dynamics/Kit/Solver/RowSolver.h"

#include <algorithm>
#include <cmath>

namespace PhysicsKit {

// Smaller residuals count as solved; metres or radians per second.
constexpr double kTolerance = 1e-5;
// Keeps the matrix clear of rounding errors, which would make redundant rows pull against each other with
// great force. A fraction of the velocity for a unit impulse.
constexpr double kSmallestSoftness = 1e-8;
// In seconds. In shorter small steps, a rigid row yields as little to a force as in this one, or else what
// hangs on joints would jerk whenever bullet time begins.
constexpr double kUsualSmallStep = 0.005;
// How often one call may free rows from their bounds.
constexpr int kActiveSetRounds = 4;

// ---- Bodies and rows

RowSolver::ScaledBody::ScaledBody(SolverBody& source)
    : body(&source),
      inverseMassRoot(std::sqrt(source.inverseMass)),
      inverseInertiaRoot(source.GetInverseInertiaRoot()) {}

Vector6 RowSolver::ScaledBody::Scale(Float4 linear, Float4 angular) const {
    linear *= inverseMassRoot;
    angular = inverseInertiaRoot[0] * angular[0] + inverseInertiaRoot[1] * angular[1] +
              inverseInertiaRoot[2] * angular[2];
    return {Double2{linear[0], linear[1]}, Double2{linear[2], angular[0]}, Double2{angular[1], angular[2]}};
}

void RowSolver::ScaledBody::Accelerate(const Vector6& change, double factor) const {
    const auto get = [&](int i) { return static_cast<float>(change[i] * factor); };
    body->velocity += Float4{get(0), get(1), get(2)} * inverseMassRoot;
    body->angularVelocity +=
        inverseInertiaRoot[0] * get(3) + inverseInertiaRoot[1] * get(4) + inverseInertiaRoot[2] * get(5);
}

RowSolver::ScaledLine RowSolver::Scale(const PairLine& line, const BodyPair& bodies) const {
    ScaledLine scaled;
    const auto scale = [&](int end, const SolverBody& body, Float4 linear, Float4 angular) {
        const bool isOwn = body.indexInGroup < m_Bodies.size() && m_Bodies[body.indexInGroup].body == &body;
        scaled.bodies[end] = isOwn ? static_cast<int>(body.indexInGroup) : -1;
        scaled.jacobians[end] = isOwn ? m_Bodies[body.indexInGroup].Scale(linear, angular) : Vector6{};
    };
    scale(0, *bodies.first, -line.GetLinear(), line.GetFirstAngular());
    scale(1, *bodies.second, line.GetLinear(), line.GetSecondAngular());
    return scaled;
}

RowSolver::Equation::Equation(const RowSolver& solver, const BodyPair& pair, const Row& row)
    : bodies(pair),
      line(row.jacobian),
      moveTarget(row.target - row.gap / solver.m_DeltaTime),
      relaxTarget(row.target),
      softness(row.softness),
      minimum(row.minimumImpulse),
      maximum(row.maximumImpulse),
      axle(row.axle),
      isLock(row.isLock),
      isSpring(row.IsSpring()),
      isDriven(row.IsSpring() || row.IsMotor()),
      axleLever(row.axleLever),
      scaled(solver.Scale(line, pair)) {}

void RowSolver::SetBodies(std::span<SolverBody* const> bodies, std::span<const BodyPair> connections) {
    m_Pass = SolverPass::kMove;
    m_Bodies.clear();
    for (SolverBody* body : bodies) {
        body->indexInGroup = m_Bodies.size();
        m_Bodies.emplace_back(*body);
    }
    std::vector<BodyMatrix::Connection> pairs;
    for (const BodyPair& pair : connections)
        if (pair.first->IsMovable() && pair.second->IsMovable())
            pairs.push_back({pair.first->indexInGroup, pair.second->indexInGroup});
    m_Matrix.SetStructure(m_Bodies.size(), pairs);
    m_Motions.resize(m_Bodies.size());
}

void RowSolver::Reset(double totalMass, size_t rowCount, float deltaTime) {
    m_TotalMass = totalMass;
    m_DeltaTime = deltaTime;
    m_Equations.clear();
    m_Equations.reserve(rowCount);
    m_Matrix.SetIdentity();
    for (ScaledBody& body : m_Bodies) body = ScaledBody(*body.body);
}

void RowSolver::Add(const BodyPair& bodies, const Row& row) {
    const bool isBrake = row.axle && !m_Equations.empty() && m_Equations.back().axle == row.axle;
    if (isBrake) m_Equations.back().hasBrake = true;
    Equation& equation = m_Equations.emplace_back(*this, bodies, row);
    equation.isBrake = isBrake;
    // A limit that is not reached yet must not brake the bodies before the next small step.
    const bool isLimit = row.minimumImpulse == 0;
    if (isLimit && row.gap > 0) equation.relaxTarget = row.impulse > 0 ? equation.moveTarget : -kUnlimited;
    double inverseMass = 0;
    for (const Vector6& jacobian : equation.scaled.jacobians) inverseMass += Dot(jacobian, jacobian);
    if (row.axle) inverseMass += equation.axleLever * equation.axleLever * row.axle->inverseInertia;
    if (!row.IsSpring()) equation.softness = row.compliance / m_TotalMass;
    if (!equation.isDriven) equation.softness *= std::pow(std::max(kUsualSmallStep / m_DeltaTime, 1.0), 2);
    equation.softness = std::max(equation.softness, inverseMass * kSmallestSoftness);

    // A setting that is infinite or NaN disables its own row instead of spreading to all connected bodies.
    const bool isUsable = inverseMass > 0 && std::isfinite(equation.moveTarget + equation.softness) &&
                          equation.minimum <= 0 && equation.maximum >= 0;
    if (!isUsable) {
        equation.moveTarget = equation.relaxTarget = 0;
        equation.softness = equation.minimum = equation.maximum = 0;
    }
    equation.impulse = std::clamp<double>(row.impulse, equation.minimum, equation.maximum);
    equation.isFree = equation.minimum < equation.impulse && equation.impulse < equation.maximum;
}

// ---- Solving

static void Turn(Axle& axle, double lever, double impulse) {
    axle.speed += static_cast<float>(lever * axle.inverseInertia * impulse);
}

void RowSolver::Accelerate(double factor) {
    for (size_t i = 0; i < m_Bodies.size(); ++i) m_Bodies[i].Accelerate(m_Motions[i], factor);
}

void RowSolver::AddImpulse(const ScaledLine& line, double impulse) {
    for (const int end : {0, 1})
        if (line.bodies[end] >= 0) m_Motions[line.bodies[end]] += line.jacobians[end] * impulse;
}

double RowSolver::GetMotion(const ScaledLine& line) const {
    double velocity = 0;
    for (const int end : {0, 1})
        if (line.bodies[end] >= 0) velocity += Dot(m_Motions[line.bodies[end]], line.jacobians[end]);
    return velocity;
}

void RowSolver::ApplyImpulses() {
    std::ranges::fill(m_Motions, Vector6{});
    for (const Equation& row : m_Equations) {
        if (row.impulse == 0) continue;
        AddImpulse(row.scaled, row.impulse);
        if (row.axle) Turn(*row.axle, row.axleLever, row.impulse);
    }
    Accelerate(1);
}

double RowSolver::GetResidual(const Equation& row) const {
    const float target = m_Pass == SolverPass::kRelax ? row.relaxTarget : row.moveTarget;
    const double axleVelocity = row.axle ? row.axle->speed * row.axleLever : 0;
    return target - (m_Pass == SolverPass::kRelax ? 0 : row.softness * row.impulse) -
           row.line.GetVelocity(row.bodies) - axleVelocity;
}

// Springs have acted once the bodies have moved, and keep their impulses while the others relax.
void RowSolver::SetPass(SolverPass pass) {
    if (pass == m_Pass) return;
    m_Pass = pass;
    for (Equation& row : m_Equations)
        if (row.isSpring) row.isFree = false;
}

void RowSolver::Solve(SolverPass pass) {
    SetPass(pass);
    for (int round = 0; round < kActiveSetRounds && ReleaseBounds(round > 0); ++round) {
        do {
            Factorize();
            FindChanges();
        } while (!ApplyChanges());
    }
}

void RowSolver::SolveDisplacements() {
    for (Equation& row : m_Equations) {
        if (row.isDriven) row.minimum = row.maximum = 0;
        row.impulse = 0;
        row.isFree = row.minimum < 0;
    }
    Solve(SolverPass::kMove);
}

// Frees the rows that pull away from their bounds. Returns whether any free row is unsatisfied; after a
// solution, only those that it held can be. The processor can't guess the signs, so there are no branches on
// them.
bool RowSolver::ReleaseBounds(bool onlyHeld) {
    bool isUnsatisfied = false;
    for (Equation& row : m_Equations) {
        if (row.isSpring && m_Pass == SolverPass::kRelax) continue;
        row.residual = onlyHeld && row.isFree ? 0 : GetResidual(row);
        const bool wantsMore = (row.residual > kTolerance) & (row.impulse < row.maximum);
        const bool wantsLess = (row.residual < -kTolerance) & (row.impulse > row.minimum);
        row.isFree |= wantsMore | wantsLess;
        isUnsatisfied |= wantsMore | wantsLess;
    }
    return isUnsatisfied;
}

// ---- Axles

const RowSolver::Equation* RowSolver::GetHoldingBrake(const Equation& driver) {
    return driver.hasBrake && (&driver + 1)->isFree ? &driver + 1 : nullptr;
}

// An axle is eliminated before the bodies: it lets the row that drives it yield. A brake that holds the axle
// adds to its inertia.
double RowSolver::GetAxleResponse(const Equation& driver) {
    const Equation* brake = GetHoldingBrake(driver);
    const double inertia = 1 / double{driver.axle->inverseInertia};
    return 1 / (brake ? inertia + brake->axleLever * brake->axleLever / brake->softness : inertia);
}

// The change of the axle's speed for the change of the driver's impulse.
double RowSolver::GetAxleChange(const Equation& driver) {
    const Equation* brake = GetHoldingBrake(driver);
    const double brakeImpulse = brake ? brake->axleLever * brake->residual / brake->softness : 0;
    return GetAxleResponse(driver) * (driver.axleLever * driver.change + brakeImpulse);
}

// ---- The free rows

void RowSolver::Factorize() {
    for (Equation& row : m_Equations) {
        if (row.isBrake) continue;
        double damping = 0;
        if (row.isFree)
            damping = 1 / (row.axle ? row.softness + row.axleLever * row.axleLever * GetAxleResponse(row)
                                    : row.softness);
        const double change = damping - row.damping;
        if (change == 0) continue;
        row.damping = damping;
        m_Matrix.AddProduct(row.scaled.bodies, row.scaled.jacobians, change);
    }
    m_Matrix.Factorize();
}

// The changes of impulse that would satisfy all free rows if they had no bounds.
void RowSolver::FindChanges() {
    std::ranges::fill(m_Motions, Vector6{});
    for (Equation& row : m_Equations) {
        row.change = 0;
        if (!row.isFree || row.isBrake) continue;
        if (row.axle) row.residual -= row.axleLever * GetAxleChange(row);
        AddImpulse(row.scaled, row.residual * row.damping);
    }
    m_Matrix.Solve(m_Motions);
    for (Equation& row : m_Equations) {
        if (!row.isFree) continue;
        row.change = row.isBrake ? (row.residual - row.axleLever * GetAxleChange(*(&row - 1))) / row.softness
                                 : (row.residual - GetMotion(row.scaled)) * row.damping;
    }
}

// Goes as far as the first bound and holds that row there. Returns true if no bound was in the way.
bool RowSolver::ApplyChanges() {
    const auto getBound = [](const Equation& row) { return row.change > 0 ? row.maximum : row.minimum; };
    const auto getRoom = [&](const Equation& row) -> double {
        const double impulse = row.impulse + row.change;
        if ((impulse <= row.maximum) & (impulse >= row.minimum)) return kUnlimited;
        return (getBound(row) - row.impulse) / row.change;
    };
    double fraction = 1;
    for (const Equation& row : m_Equations) fraction = std::min(fraction, getRoom(row));

    for (Equation& row : m_Equations) {
        double impulse = row.impulse + row.change * fraction;
        if (getRoom(row) <= fraction) {
            impulse = getBound(row);
            row.isFree = false;
        }
        if (row.axle) Turn(*row.axle, row.axleLever, impulse - row.impulse);
        row.impulse = impulse;
    }
    Accelerate(fraction);
    if (fraction >= 1) return true;
    for (Equation& row : m_Equations)
        if (row.isFree) row.residual = GetResidual(row);
    return false;
}

// ---- Held bodies

void RowSolver::HoldOnlyLocks() {
    // Springs don't hold while the others relax.
    for (Equation& row : m_Equations) row.isFree = row.isLock;
    Factorize();
}

float RowSolver::GetHeldInverseMass(const ImpulseLine& line, const BodyPair& bodies) {
    // Some of it stays, whatever rounding errors do.
    constexpr float kLeastShare = 1e-5f;
    const ScaledLine scaled = Scale(line, bodies);
    std::ranges::fill(m_Motions, Vector6{});
    AddImpulse(scaled, 1);
    const double free = GetMotion(scaled);
    m_Matrix.Solve(m_Motions);
    const float own = line.GetInverseMass(bodies);
    return std::max(own - static_cast<float>(free - GetMotion(scaled)), own * kLeastShare);
}

}  // namespace PhysicsKit
