#include "Runtime/Dynamics/Kit/Solver/ContactSolver.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/ContactData.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintGroup.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

// Of the springs that push overlapping bodies apart, in hertz. Between two movable bodies they are softer, so
// that the bodies of a stack don't push each other in turns.
constexpr float kFrequency = 30, kStiffFrequency = 60;
// By which the frequency rises where bodies are so thin that they may sink in less than usual.
constexpr float kLargestThinness = 5;
// Far above 1, so that what overlaps parts slowly and does not swing.
constexpr float kDampingRatio = 10;
// In metres per second. Bodies that were made inside each other part without a jump.
constexpr float kFastestPush = 3;
// In metres. Far from the origin, positions are no more exact.
constexpr float kRounding = 1e-4f;
// How often the points between two bodies are balanced against each other.
constexpr int kBalancingRounds = 2;

void ContactSolver::Reset(const Settings& settings) {
    m_Settings = settings;
    m_Patches.clear();
    m_Changes = 0;
}

ContactSolver::Spring ContactSolver::MakeSpring(const BodyPair& bodies, float allowedDepth) const {
    // Those of connected bodies are soft in any case, for their joints would push back.
    float frequency = kFrequency;
    if (!bodies.first->group && !bodies.second->group) {
        if (!(bodies.first->IsMovable() && bodies.second->IsMovable())) frequency = kStiffFrequency;
        // Coins in a stack would sink through each other.
        frequency *= std::min(std::max(1.0f, m_Settings.allowedPenetration / allowedDepth), kLargestThinness);
    }
    // An implicit Euler step of a damped spring. The stiffer the spring or the longer the small step, the
    // nearer is the push rate to removing the whole overlap at once (1 / smallStep), the softness to 0, and
    // the rigidity to 1, which a rigid contact has.
    const float phase = 2 * kPI * frequency * m_Settings.smallStep;
    const float resistance = 2 * kDampingRatio + phase;
    const float softness = 1 / (phase * resistance);
    return {phase / (resistance * m_Settings.smallStep), softness, 1 / (1 + softness)};
}

static float GetMass(float inverseMass) {
    return inverseMass > 0 ? 1 / inverseMass : 0;
}

// The heavier body, if it takes the lighter one round with it like a drum. Null for others: what slides over
// the wall of a drum leaves its present face within the step.
static const SolverBody* FindDrum(const Vector3f& place, const BodyPair& bodies, float smallStep) {
    const bool isFirst = bodies.first->inverseMass < bodies.second->inverseMass;
    const SolverBody &drum = isFirst ? *bodies.first : *bodies.second,
                     &load = isFirst ? *bodies.second : *bodies.first;
    const Vector3f spin = drum.GetAngularVelocity();
    const Vector3f turning = Vector3f::Cross(spin, place - drum.pose.position);
    // In metres. Within a small step, a point of the drum leaves its straight way by no more than this.
    constexpr float kSmallestBend = 0.0001f;
    const bool isFast = Magnitude(spin) * Magnitude(turning) * smallStep * smallStep / 2 > kSmallestBend;
    const Vector3f slip = load.GetVelocity() - drum.GetVelocity() - turning;
    return isFast && Magnitude(slip) < Magnitude(turning) / 2 ? &drum : nullptr;
}

// What can break sinks in slowly. If it fell through the allowed penetration, a wall of joined bricks would
// land so hard that it breaks.
void ContactSolver::UpdateAllowedDepth(btManifoldPoint& point, const BodyPair& bodies) const {
    constexpr float kSinkingSpeed = 0.01f;  // in metres per second
    const bool isJoined = bodies.first->group && bodies.first->group == bodies.second->group;
    float& depth = GetReachedDepth(point);
    if (m_Settings.canBreak && !isJoined) depth = std::max(std::min(depth, -point.getDistance()), 0.0f);
    depth = std::min(depth + kSinkingSpeed * m_Settings.timeStep, GetAllowedDepth(point));
}

// How fast scripts have moved the bodies into each other by their transforms, or 0.
static float GetEntrySpeed(const ImpulseLine& normal, const BodyPair& bodies) {
    const auto getSpeed = [&](const SolverBody& body) {
        return body.IsMovable() || body.isPinned ? normal.GetLinear(body.placingVelocity) : 0;
    };
    return std::max(getSpeed(*bodies.first) - getSpeed(*bodies.second), 0.0f);
}

void ContactSolver::Add(btPersistentManifold& manifold, const BodyPair& bodies) {
    ORVEL_ASSERT(manifold.getNumContacts() <= kMaxPoints);
    if (manifold.getNumContacts() == 0) return;
    Patch& patch = m_Patches.emplace_back();
    patch.bodies = bodies;
    patch.count = static_cast<size_t>(manifold.getNumContacts());
    patch.spring = MakeSpring(bodies, GetAllowedDepth(manifold.getContactPoint(0)));
    for (size_t i = 0; i < patch.count; ++i) {
        btManifoldPoint& source = manifold.getContactPoint(static_cast<int>(i));
        const Vector3f firstPoint =
            FromBullet(manifold.getBody1()->getWorldTransform() * source.m_localPointB);
        const Vector3f secondPoint =
            FromBullet(manifold.getBody0()->getWorldTransform() * source.m_localPointA);
        const auto getLine = [&](const btVector3& direction) {
            // Each body is pushed at its own surface, so that a ball rolls on its whole radius.
            return ImpulseLine(bodies.GetLinearJacobian(firstPoint, secondPoint, FromBullet(direction)),
                               bodies);
        };
        btVector3 tangents[2];
        if (source.m_contactPointFlags & BT_CONTACT_FLAG_LATERAL_FRICTION_INITIALIZED) {
            tangents[0] = source.m_lateralFrictionDir1;
            tangents[1] = source.m_lateralFrictionDir2;
        } else {
            btPlaneSpace1(source.m_normalWorldOnB, tangents[0], tangents[1]);
        }
        Point& point = patch.points[i];
        patch.normals[i] = getLine(source.m_normalWorldOnB);
        for (const size_t k : {0, 1}) point.tangents[k] = getLine(tangents[k]);
        point.tangentImpulses = Float4{source.m_appliedImpulseLateral1, source.m_appliedImpulseLateral2};
        point.friction = source.m_combinedFriction;
        patch.bounciness[i] = source.m_combinedRestitution;
        point.source = &source;
        ORVEL_ASSERT(std::abs(source.m_normalWorldOnB.length() - 1) < 0.001f);
        ORVEL_ASSERT(std::isfinite(source.getDistance()) && GetStartingImpulse(source) >= 0);
        UpdateAllowedDepth(source, bodies);
        patch.gaps[i] = source.getDistance() + GetReachedDepth(source);
        patch.impulses[i] = GetStartingImpulse(source);
    }
    patch.entrySpeed = GetEntrySpeed(patch.normals[0], bodies);
    UpdateMasses(patch);
    patch.drum =
        FindDrum(FromBullet(manifold.getContactPoint(0).getPositionWorldOnB()), bodies, m_Settings.smallStep);
    if (patch.drum) TurnWithDrum(patch, m_Settings.smallStep / 2);
}

void ContactSolver::UpdateMasses(Patch& patch) {
    const auto getInverseMass = [&](const ImpulseLine& line) {
        return patch.group ? patch.group->GetHeldInverseMass(line, patch.bodies)
                           : line.GetInverseMass(patch.bodies);
    };
    for (size_t i = 0; i < patch.count; ++i) {
        patch.inverseMasses[i] = patch.couplings[i][i] = getInverseMass(patch.normals[i]);
        patch.masses[i] = GetMass(patch.inverseMasses[i]);
        Point& point = patch.points[i];
        const float first = getInverseMass(point.tangents[0]), second = getInverseMass(point.tangents[1]);
        point.tangentMasses = Float4{GetMass(first), GetMass(second)};
        point.slidingMass = GetMass(std::max(first, second));
        for (size_t j = 0; j < i; ++j)
            patch.couplings[i][j] = patch.couplings[j][i] =
                patch.normals[i].GetCoupling(patch.normals[j], patch.bodies);
    }
}

// A long body that has turned within the step responds in other directions. An impact would give it energy if
// it still responded as at the beginning.
void ContactSolver::UpdateResponses(Patch& patch) {
    for (size_t i = 0; i < patch.count; ++i)
        for (ImpulseLine* line :
             {&patch.normals[i], &patch.points[i].tangents[0], &patch.points[i].tangents[1]})
            *line = ImpulseLine(static_cast<const PairLine&>(*line), patch.bodies);
}

// Turns the directions to those of the coming small step's middle. Along older ones, what a fast drum takes
// round would sink into its wall.
void ContactSolver::TurnWithDrum(Patch& patch, float time) const {
    const auto& [first, second] = patch.bodies;
    const bool isFirst = patch.drum == first;
    const Vector3f turn = patch.drum->GetAngularVelocity() * time;
    const Quaternionf rotation = AxisAngleToQuaternionSafe(turn, Magnitude(turn));
    const auto rotate = [&](Float4 v) { return QuaternionRotateVector(rotation, ToVector3(v)); };
    const Vector3f between = second->pose.position - first->pose.position +
                             (second->GetVelocity() - first->GetVelocity()) * (m_Settings.smallStep / 2);
    for (size_t i = 0; i < patch.count; ++i) {
        Point& point = patch.points[i];
        // What has yet to meet has the directions of that moment.
        if (GetMeeting(*point.source) > 0 && patch.gaps[i] > 0 && patch.impulses[i] == 0) continue;
        for (ImpulseLine* line : {&patch.normals[i], &point.tangents[0], &point.tangents[1]}) {
            const Vector3f linear = rotate(line->PairLine::GetLinear());
            // The load keeps its lever, and pushes the drum where that leads.
            const Vector3f ofLoad = rotate(isFirst ? line->GetSecondAngular() : line->GetFirstAngular()),
                           ofDrum = Vector3f::Cross(linear, between) - ofLoad;
            *line = ImpulseLine({linear, isFirst ? ofDrum : ofLoad, isFirst ? ofLoad : ofDrum}, patch.bodies);
        }
    }
    if (!patch.group) UpdateMasses(patch);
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
        UpdateMasses(patch);
    }
}

// Whether bodies that have yet to meet turn by much within the step.
bool ContactSolver::MayMeetTurned(const Patch& patch) const {
    constexpr float kLargestTurn = 0.1f;  // in radians
    const auto turnsQuickly = [&](const SolverBody& body) {
        return Magnitude(body.GetAngularVelocity()) * m_Settings.timeStep > kLargestTurn;
    };
    return IsAny((patch.gaps > Float4{}) & (patch.impulses == Float4{})) &&
           (turnsQuickly(*patch.bodies.first) || turnsQuickly(*patch.bodies.second));
}

// What bounces turns round at the surface, within a small step. Forces act on it before and after, or else it
// would gain or lose energy.
void ContactSolver::FindRebounds() {
    const float smallStep = m_Settings.smallStep;
    for (Patch& patch : m_Patches) {
        patch.reboundSpeeds = Float4{};
        patch.slowestLaterImpacts = Float4{} + kUnlimited;
        for (size_t i = 0; i < patch.count; ++i) {
            const float bounciness = patch.bounciness[i];
            if (bounciness == 0) continue;
            const float speed = -patch.normals[i].GetVelocity(patch.bodies);
            const float acceleration = patch.normals[i].GetLinear(patch.bodies.first->acceleration -
                                                                  patch.bodies.second->acceleration);
            const bool meets = (speed + acceleration * smallStep) * smallStep > patch.gaps[i];
            const float slowestImpact = std::max(m_Settings.bounceThreshold, 0.0f);
            if (!meets) patch.slowestLaterImpacts[i] = slowestImpact;
            if (!meets || speed <= slowestImpact) continue;
            // A velocity is that in the middle of the last small step.
            const float gap = std::max<float>(patch.gaps[i], 0),
                        startSpeed = std::max(speed + acceleration * smallStep / 2, 0.0f);
            const float impactSpeed =
                std::sqrt(std::max(startSpeed * startSpeed + 2 * acceleration * gap, 0.0f));
            const float timeToImpact =
                gap > 0 ? std::min(2 * gap / (startSpeed + impactSpeed), smallStep) : 0;
            patch.reboundSpeeds[i] =
                std::max(impactSpeed * bounciness - acceleration * (smallStep / 2 - timeToImpact), 0.0f);
            patch.turningSpeeds[i] = impactSpeed * (1 + bounciness) * timeToImpact / smallStep;
        }
        // What joints hold, such as a flipper, can turn only as they let it.
        const bool isHeld = patch.bodies.first->group || patch.bodies.second->group;
        const bool rebounds = IsAny(patch.reboundSpeeds > Float4{});
        if (!isHeld && (rebounds || MayMeetTurned(patch))) {
            UpdateResponses(patch);
            UpdateMasses(patch);
        }
    }
}

void ContactSolver::ApplyImpulses() {
    for (Patch& patch : m_Patches) {
        PairMotion motion(patch.bodies);
        for (size_t i = 0; i < patch.count; ++i) {
            if (patch.impulses[i] == 0) continue;
            Point& point = patch.points[i];
            const float share = std::min(m_Settings.mostCarriedImpulse / patch.impulses[i], 1.0f);
            patch.impulses[i] *= share;
            point.tangentImpulses *= share;
            patch.normals[i].Apply(motion, patch.impulses[i]);
            for (const size_t k : {0, 1}) point.tangents[k].Apply(motion, point.tangentImpulses[k]);
        }
        motion.Store(patch.bodies);
    }
}

Float4 ContactSolver::GetTargets(const Patch& patch, SolverPass pass, Float4 velocities) const {
    const Float4 zero = {}, toSurface = -patch.gaps / m_Settings.smallStep;
    Float4 rebound = patch.reboundSpeeds, apart = toSurface, inside = zero;
    if (pass == SolverPass::kRelax) {
        // What doesn't touch yet, or only by rounding, must not brake the bodies before the next small step.
        const Mask4 isUntouched = (patch.impulses == zero) & (patch.gaps > zero - kRounding);
        // Several impacts at once would add energy to a row of balls.
        const Mask4 bouncesLater =
            patch.impulses * patch.inverseMasses - velocities > patch.slowestLaterImpacts;
        const Mask4 isLater = (isUntouched | bouncesLater) & (patch.masses > zero);
        apart = isLater ? zero - kUnlimited : toSurface;
        inside = isLater ? zero - kUnlimited : zero;
    } else {
        const Float4 push = -patch.gaps * patch.spring.pushRate;
        rebound -= patch.turningSpeeds;
        // What scripts have moved in goes back as fast as it came.
        inside = (push > kFastestPush ? zero + kFastestPush : push) + patch.entrySpeed;
        inside = inside < toSurface ? inside : toSurface;
    }
    return patch.reboundSpeeds > zero ? rebound : patch.gaps > zero ? apart : inside;
}

// The resistance of points that yield like a spring instead of keeping to their targets, or 0.
Float4 ContactSolver::GetSoftnesses(const Patch& patch, SolverPass pass) const {
    const Float4 zero = {};
    if (pass != SolverPass::kMove) return zero;
    const Float4 softnesses = patch.inverseMasses * patch.spring.softness;
    // What a script moves into a wall would creep on by as much as a spring yields.
    const float rigidFrom = patch.entrySpeed > 0 ? -kFastestPush * m_Settings.smallStep : -kUnlimited;
    return patch.reboundSpeeds > zero || patch.gaps > zero || patch.gaps < rigidFrom ? zero : softnesses;
}

// The velocities along all normals. This and what calls it is inline, so that velocities stay in registers.
inline Float4 ContactSolver::GetNormalVelocities(const Patch& patch, const PairMotion& motion) {
    const auto getParts = [&](size_t i) { return patch.normals[i].GetVelocityParts(motion); };
    return SumThree(getParts(0), getParts(1), getParts(2), getParts(3));
}

inline float ContactSolver::SolveNormals(Patch& patch, PairMotion& motion, SolverPass pass) const {
    const Float4 zero = {};
    const Float4 softnesses = GetSoftnesses(patch, pass);
    const Float4 velocities = GetNormalVelocities(patch, motion);
    Float4 residuals = GetTargets(patch, pass, velocities) - velocities - softnesses * patch.impulses;
    if (!IsAny((residuals > zero) | (patch.impulses > zero))) return 0;
    const float rigidity = patch.spring.rigidity;
    const Float4 masses = softnesses > zero ? patch.masses * rigidity : patch.masses;
    Float4 impulses = patch.impulses;
    for (int round = patch.count > 1 ? kBalancingRounds : 1; round > 0; --round) {
#pragma GCC unroll 4
        for (int i = 0; i < kMaxPoints; ++i) {
            const Mask4 isPoint = Mask4{0, 1, 2, 3} == i;
            const Float4 wanted = residuals * masses, least = -impulses;
            const Float4 changes = wanted < least ? least : wanted;
            impulses += isPoint ? changes : zero;
            residuals -= (patch.couplings[i] + (isPoint ? softnesses : zero)) * changes[i];
        }
    }
    const Float4 changes = impulses - patch.impulses;
    patch.impulses = impulses;
    for (size_t i = 0; i < kMaxPoints; ++i) patch.normals[i].Apply(motion, changes[i]);
    const Float4 speeds = (changes < zero ? -changes : changes) * patch.inverseMasses;
    return std::max({speeds[0], speeds[1], speeds[2], speeds[3]});
}

// Each impulse is spread over the connected bodies before the next one.
float ContactSolver::SolveHeld(Patch& patch, SolverPass pass) const {
    float largestChange = 0;
    for (size_t i = 0; i < patch.count; ++i) {
        PairMotion motion(patch.bodies);
        const float softness = GetSoftnesses(patch, pass)[i], impulse = patch.impulses[i];
        const float rigidity = softness > 0 ? patch.spring.rigidity : 1;
        const Float4 velocities = GetNormalVelocities(patch, motion);
        const float residual = GetTargets(patch, pass, velocities)[i] - velocities[i] - softness * impulse;
        patch.impulses[i] += std::max(residual * (patch.masses[i] * rigidity), -impulse);
        const float change = patch.impulses[i] - impulse;
        // Friction comes first, or else it would answer the speed that this impulse gives the light body
        // until its load holds it.
        SolveFriction(patch.points[i], patch.impulses[i], motion);
        patch.normals[i].Apply(motion, change);
        motion.Store(patch.bodies);
        largestChange = std::max(largestChange, std::abs(change) * patch.inverseMasses[i]);
        patch.group->Solve(pass);
        if (change == 0) continue;
        // The body may turn about its joint within the step, and no longer feels the load behind it. The
        // impulse for that load would fling it away.
        constexpr float kTolerance = 2;
        const float response = (patch.normals[i].GetVelocity(patch.bodies) - velocities[i]) / change;
        if (!(response > patch.inverseMasses[i] * kTolerance)) continue;
        patch.inverseMasses[i] = response;
        patch.masses[i] = 1 / response;
    }
    return largestChange;
}

static float GetSquaredLength(Float4 tangent) {
    const Float4 squares = tangent * tangent;
    return squares[0] + squares[1];
}

inline void ContactSolver::SolveFriction(Point& point, float normalImpulse, PairMotion& motion) {
    const Float4 zero = {};
    if (normalImpulse == 0 && !IsAny(point.tangentImpulses != zero)) return;
    const auto& [first, second] = point.tangents;
    const Float4 a = first.GetVelocityParts(motion), b = second.GetVelocityParts(motion);
    const Float4 velocities = SumThree(a, b, a, b);
    Float4 impulses = point.tangentImpulses - velocities * point.tangentMasses;
    const float most = point.friction * normalImpulse;
    if (GetSquaredLength(impulses) > most * most) {
        // What slides is braked straight against its way, though it may yield more easily in one direction.
        impulses = point.tangentImpulses - velocities * point.slidingMass;
        const float squaredLength = GetSquaredLength(impulses);
        if (squaredLength > most * most) impulses *= most / std::sqrt(squaredLength);
    }
    const Float4 changes = impulses - point.tangentImpulses;
    first.Apply(motion, changes[0]);
    second.Apply(motion, changes[1]);
    point.tangentImpulses = impulses;
}

inline float ContactSolver::SolvePatch(Patch& patch, SolverPass pass) const {
    PairMotion motion(patch.bodies);
    const float change = SolveNormals(patch, motion, pass);
    for (size_t i = 0; i < patch.count; ++i) SolveFriction(patch.points[i], patch.impulses[i], motion);
    motion.Store(patch.bodies);
    return change;
}

ContactSolver::Changes ContactSolver::Solve(SolverPass pass, bool onlyChanged) {
    Changes largest;
    for (Patch& patch : m_Patches) {
        const auto hasChanged = [&](const SolverBody& body) {
            return body.IsMovable() && body.lastChange > patch.lastVisit;
        };
        auto& [first, second] = patch.bodies;
        // Only the world has no rigid body.
        if (pass == SolverPass::kHold && first->rigid && second->rigid) continue;
        if (onlyChanged && !hasChanged(*first) && !hasChanged(*second)) continue;
        patch.lastVisit = m_Changes;
        const float change = patch.group ? SolveHeld(patch, pass) : SolvePatch(patch, pass);
        if (change < m_Settings.relaxedChange) continue;
        first->lastChange = second->lastChange = ++m_Changes;
        largest.any = std::max(largest.any, change);
        if (first->group || second->group) largest.ofConnected = std::max(largest.ofConnected, change);
    }
    return largest;
}

void ContactSolver::OnMoved() {
    for (Patch& patch : m_Patches) {
        patch.gaps += GetNormalVelocities(patch, PairMotion(patch.bodies)) * m_Settings.smallStep;
        // Joints, too, respond as the bodies lie now. Otherwise the impulse that stops the load on a thin
        // post would spin the post about its own axis.
        if (patch.group) UpdateResponses(patch);
    }
}

void ContactSolver::FinishSmallStep() {
    for (Patch& patch : m_Patches) {
        if (patch.drum) TurnWithDrum(patch, m_Settings.smallStep);
        patch.totalImpulses += patch.impulses;
        for (size_t i = 0; i < patch.count; ++i) {
            // The impulse of an impact says nothing about the next small step.
            if (patch.reboundSpeeds[i] == 0) continue;
            patch.impulses[i] = 0;
            patch.points[i].tangentImpulses = Float4{};
        }
    }
}

void ContactSolver::Finish() {
    for (const Patch& patch : m_Patches) {
        for (size_t i = 0; i < patch.count; ++i) {
            const Point& point = patch.points[i];
            btManifoldPoint& source = *point.source;
            source.m_appliedImpulse = patch.totalImpulses[i];
            GetStartingImpulse(source) = patch.impulses[i];
            source.m_appliedImpulseLateral1 = point.tangentImpulses[0];
            source.m_appliedImpulseLateral2 = point.tangentImpulses[1];
        }
    }
}

}  // namespace PhysicsKit
