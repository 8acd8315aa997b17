#include "Runtime/Dynamics/Kit/Solver/ContactSolver.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintGroup.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

// Of the springs that push overlapping bodies apart, in hertz. Between two movable bodies they are softer, so
// that the bodies of a stack don't push each other in turns.
constexpr float kFrequency = 30, kStiffFrequency = 60;
// Far above 1, so that what overlaps parts slowly and does not swing.
constexpr float kDampingRatio = 10;
// In metres per second. Bodies that were made inside each other part without a jump.
constexpr float kFastestPush = 3;
// How often the points between two bodies are balanced against each other.
constexpr int kBalancingRounds = 2;

ContactSolver::Spring ContactSolver::MakeSpring(float frequency, float smallStep) {
    const float phase = 2 * kPI * frequency * smallStep;
    const float resistance = 2 * kDampingRatio + phase;
    const float softness = 1 / (phase * resistance);
    return {phase / (resistance * smallStep), softness, 1 / (1 + softness)};
}

void ContactSolver::Reset(const Settings& settings) {
    m_Settings = settings;
    m_Spring = MakeSpring(kFrequency, settings.smallStep);
    m_StiffSpring = MakeSpring(kStiffFrequency, settings.smallStep);
    m_Patches.clear();
    m_Points.clear();
    m_Changes = 0;
}

// The springs of connected bodies are soft, too, for their joints would push back.
static bool IsStiff(const BodyPair& bodies) {
    return !(bodies.first->IsMovable() && bodies.second->IsMovable()) && !bodies.first->group &&
           !bodies.second->group;
}

void ContactSolver::Add(btPersistentManifold& manifold, const BodyPair& bodies) {
    ORVEL_ASSERT(manifold.getNumContacts() <= kMaxPoints);
    if (manifold.getNumContacts() == 0) return;
    Patch patch{.bodies = bodies, .begin = m_Points.size(), .count = 0, .isStiff = IsStiff(bodies)};
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        btManifoldPoint& source = manifold.getContactPoint(i);
        const Vector3f firstPoint =
            FromBullet(manifold.getBody1()->getWorldTransform() * source.m_localPointB);
        const Vector3f secondPoint =
            FromBullet(manifold.getBody0()->getWorldTransform() * source.m_localPointA);
        const auto getDirection = [&](const btVector3& direction, float impulse) {
            // Each body is pushed at its own surface, so that a ball rolls on its whole radius.
            const ImpulseLine line(bodies.GetLinearJacobian(firstPoint, secondPoint, FromBullet(direction)),
                                   bodies);
            Direction result{.line = line, .impulse = impulse};
            result.SetInverseMass(line.GetInverseMass());
            return result;
        };
        btVector3 tangents[2];
        if (source.m_contactPointFlags & BT_CONTACT_FLAG_LATERAL_FRICTION_INITIALIZED) {
            tangents[0] = source.m_lateralFrictionDir1;
            tangents[1] = source.m_lateralFrictionDir2;
        } else {
            btPlaneSpace1(source.m_normalWorldOnB, tangents[0], tangents[1]);
        }
        m_Points.push_back({.normal = getDirection(source.m_normalWorldOnB, source.m_prevRHS),
                            .tangents = {getDirection(tangents[0], source.m_appliedImpulseLateral1),
                                         getDirection(tangents[1], source.m_appliedImpulseLateral2)},
                            .gap = source.getDistance() + m_Settings.allowedPenetration,
                            .friction = source.m_combinedFriction,
                            .bounciness = source.m_combinedRestitution,
                            .source = &source});
        ++patch.count;
    }
    const Point* points = &m_Points[patch.begin];
    for (int i = 0; i < patch.count; ++i) {
        for (int j = 0; j < i; ++j)
            patch.couplings[i][j] = patch.couplings[j][i] =
                points[i].normal.line.GetCoupling(points[j].normal.line, bodies);
    }
    m_Patches.push_back(patch);
}

void ContactSolver::FindHeldMasses() {
    for (Patch& patch : m_Patches) {
        // Joints may lock parts of one machine against each other, so that no impulse, however large, moves
        // them.
        if (patch.bodies.first->group == patch.bodies.second->group) continue;
        for (const SolverBody* body : {patch.bodies.first, patch.bodies.second})
            if (body->group && body->group->IsLight(*body)) patch.group = body->group;
        if (!patch.group) continue;
        patch.group->HoldOnlyLocks();
        const auto update = [&](Direction& direction) {
            direction.SetInverseMass(patch.group->GetHeldInverseMass(direction.line, patch.bodies));
        };
        for (int i = 0; i < patch.count; ++i) {
            Point& point = m_Points[patch.begin + i];
            update(point.normal);
            for (Direction& tangent : point.tangents) update(tangent);
        }
    }
}

// What bounces turns round at the surface, within a small step. Forces act on it before and after, or else it
// would gain or lose energy.
void ContactSolver::FindRebounds() {
    const float smallStep = m_Settings.smallStep;
    for (const Patch& patch : m_Patches) {
        for (int i = 0; i < patch.count; ++i) {
            Point& point = m_Points[patch.begin + i];
            point.reboundSpeed = 0;
            if (point.bounciness == 0) continue;
            const float speed = -point.normal.line.GetVelocity(patch.bodies);
            const float acceleration = point.normal.line.GetLinear(patch.bodies.first->acceleration -
                                                                   patch.bodies.second->acceleration);
            const bool meets = (speed + acceleration * smallStep) * smallStep > point.gap;
            if (!meets || speed <= std::max(m_Settings.bounceThreshold, 0.0f)) continue;
            const float gap = std::max(point.gap, 0.0f), timeToImpact = gap / speed;
            // A velocity is that in the middle of the last small step.
            const float impactSpeed = speed + acceleration * (smallStep / 2 + timeToImpact);
            point.reboundSpeed = std::max(
                impactSpeed * point.bounciness - acceleration * (smallStep / 2 - timeToImpact), 0.0f);
            point.turningSpeed = gap * (1 + point.bounciness) / smallStep;
        }
    }
}

void ContactSolver::ApplyImpulses() {
    for (const Patch& patch : m_Patches) {
        for (int i = 0; i < patch.count; ++i) {
            Point& point = m_Points[patch.begin + i];
            if (point.normal.impulse == 0) continue;
            const float share = std::min(m_Settings.mostCarriedImpulse / point.normal.impulse, 1.0f);
            for (Direction* direction : {&point.normal, &point.tangents[0], &point.tangents[1]})
                direction->impulse *= share;
            point.normal.line.Apply(patch.bodies, point.normal.impulse);
            for (const Direction& tangent : point.tangents) tangent.line.Apply(patch.bodies, tangent.impulse);
        }
    }
}

float ContactSolver::GetTarget(const Point& point, const Spring& spring, SolverPass pass) const {
    if (point.reboundSpeed > 0)
        return pass == SolverPass::kRelax ? point.reboundSpeed : point.reboundSpeed - point.turningSpeed;
    // What doesn't touch yet must not brake the bodies before the next small step.
    if (point.gap > 0 && pass == SolverPass::kRelax && point.normal.impulse == 0) return -kUnlimited;
    if (point.gap > 0) return -point.gap / m_Settings.smallStep;
    if (pass == SolverPass::kRelax) return 0;
    return std::min(-point.gap * spring.pushRate, kFastestPush);
}

float ContactSolver::SolveNormals(const Patch& patch, PairMotion& motion, SolverPass pass) {
    const Spring& spring = patch.isStiff ? m_StiffSpring : m_Spring;
    Point* points = &m_Points[patch.begin];
    // Missing points have no mass, and change nothing.
    Float4 residuals = {};
    float masses[kMaxPoints] = {}, inverseMasses[kMaxPoints] = {}, impulses[kMaxPoints] = {};
    bool isAtRest = true;
    for (int i = 0; i < patch.count; ++i) {
        const Point& point = points[i];
        masses[i] = point.normal.mass;
        inverseMasses[i] = point.normal.inverseMass;
        impulses[i] = point.normal.impulse;
        residuals[i] = GetTarget(point, spring, pass) - point.normal.line.GetVelocity(motion);
        // It yields like a spring instead of keeping to its target.
        if (pass == SolverPass::kMove && point.reboundSpeed == 0 && point.gap <= 0) {
            const float softness = point.normal.inverseMass * spring.softness;
            masses[i] *= spring.rigidity;
            inverseMasses[i] += softness;
            residuals[i] -= softness * impulses[i];
        }
        if (residuals[i] > 0 || impulses[i] > 0) isAtRest = false;
    }
    if (isAtRest) return 0;
    for (int round = patch.count > 1 ? kBalancingRounds : 1; round > 0; --round) {
// The elements of a vector are only quick to reach by constant indices.
#pragma GCC unroll 4
        for (int i = 0; i < kMaxPoints; ++i) {
            const float change = std::max(residuals[i] * masses[i], -impulses[i]);
            impulses[i] += change;
            Float4 couplings = patch.couplings[i];
            couplings[i] = inverseMasses[i];
            residuals -= couplings * change;
        }
    }
    float largestChange = 0;
    for (int i = 0; i < patch.count; ++i) {
        Direction& normal = points[i].normal;
        const float change = impulses[i] - normal.impulse;
        normal.impulse = impulses[i];
        normal.line.Apply(motion, change);
        largestChange = std::max(largestChange, std::abs(change) * normal.inverseMass);
    }
    return largestChange;
}

void ContactSolver::SolveFriction(Point& point, PairMotion& motion) {
    auto& [first, second] = point.tangents;
    if (point.normal.impulse == 0 && first.impulse == 0 && second.impulse == 0) return;
    const auto getWanted = [&](const Direction& tangent) {
        return tangent.impulse - tangent.line.GetVelocity(motion) * tangent.mass;
    };
    const float wanted[] = {getWanted(first), getWanted(second)};
    const float squaredLength = wanted[0] * wanted[0] + wanted[1] * wanted[1];
    const float most = point.friction * point.normal.impulse;
    const float share = squaredLength > most * most ? most / std::sqrt(squaredLength) : 1;
    for (const int k : {0, 1}) {
        Direction& tangent = point.tangents[k];
        tangent.line.Apply(motion, wanted[k] * share - tangent.impulse);
        tangent.impulse = wanted[k] * share;
    }
}

// Each impulse is spread over the connected bodies before the next one.
float ContactSolver::SolveHeld(const Patch& patch, SolverPass pass) {
    float largestChange = 0;
    Patch single = patch;
    single.count = 1;
    for (; single.begin < patch.begin + static_cast<size_t>(patch.count); ++single.begin) {
        largestChange = std::max(largestChange, SolvePatch(single, pass));
        patch.group->Solve(pass);
    }
    return largestChange;
}

float ContactSolver::SolvePatch(const Patch& patch, SolverPass pass) {
    PairMotion motion(patch.bodies);
    const float change = SolveNormals(patch, motion, pass);
    for (int i = 0; i < patch.count; ++i) SolveFriction(m_Points[patch.begin + i], motion);
    motion.Store(patch.bodies);
    return change;
}

float ContactSolver::Solve(SolverPass pass, bool onlyChanged) {
    float largestChange = 0;
    for (Patch& patch : m_Patches) {
        const auto hasChanged = [&](const SolverBody& body) {
            return body.IsMovable() && body.lastChange > patch.lastVisit;
        };
        auto& [first, second] = patch.bodies;
        if (onlyChanged && !hasChanged(*first) && !hasChanged(*second)) continue;
        patch.lastVisit = m_Changes;
        const float change = patch.group ? SolveHeld(patch, pass) : SolvePatch(patch, pass);
        if (change >= kRelaxedChange) first->lastChange = second->lastChange = ++m_Changes;
        largestChange = std::max(largestChange, change);
    }
    return largestChange;
}

void ContactSolver::OnMoved() {
    for (const Patch& patch : m_Patches) {
        for (int i = 0; i < patch.count; ++i) {
            Point& point = m_Points[patch.begin + i];
            point.gap += point.normal.line.GetVelocity(patch.bodies) * m_Settings.smallStep;
        }
    }
}

void ContactSolver::FinishSmallStep() {
    for (Point& point : m_Points) {
        point.totalImpulse += point.normal.impulse;
        // The impulse of an impact says nothing about the next small step.
        if (point.reboundSpeed > 0)
            point.normal.impulse = point.tangents[0].impulse = point.tangents[1].impulse = 0;
    }
}

void ContactSolver::Finish() {
    for (const Point& point : m_Points) {
        btManifoldPoint& source = *point.source;
        source.m_appliedImpulse = point.totalImpulse;
        // A field for solvers: the impulse with which the next step starts.
        source.m_prevRHS = point.normal.impulse;
        source.m_appliedImpulseLateral1 = point.tangents[0].impulse;
        source.m_appliedImpulseLateral2 = point.tangents[1].impulse;
    }
}

}  // namespace PhysicsKit
