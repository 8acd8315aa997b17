#include "Runtime/Dynamics/Kit/Solver/ConstraintSolver.h"

#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>
#include <BulletDynamics/ConstraintSolver/btContactSolverInfo.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintLink.h"
#include "Runtime/Dynamics/Kit/Solver/HeldBodies.h"
#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"
#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

// In each step. Joints are slow to solve, and do with these.
constexpr float kFewestSmallSteps = 4;
// In seconds: 1/30 s has six. In longer ones stacks sway for ever, and slim towers fall.
constexpr float kLongestSmallStep = 0.0056f;
// In metres per second. While contacts change the velocity of a connected body by more than this, joints and
// wheels take turns with them. Lower values cost time, for each turn solves all joints anew. Higher ones end
// the turns too early: then a wall flings the carts of a train, a weight is pressed into a light seesaw, and
// a car is thrown by the loose slab that lifts it. Wheels give way, and do with fewer turns than joints.
constexpr float kHardChangeForJoints = 0.2f, kHardChangeForWheels = 0.5f;
constexpr int kMostMovingRounds = 3, kMostRelaxingRounds = 16, kMostHoldingRounds = 4;
// In metres per second. Where something is squeezed, a small step begins with impulses that give the whole
// island no more than this.
constexpr float kMostCarriedSpeed = 0.5f;
// Of a link that trembles as fast as a small step can resolve. What swings on the chain hardly feels it.
constexpr float kTremblingLoss = 0.02f;
// In metres per second. A script drives a body if it changes its velocity by more than this in a step.
constexpr float kSlowestDrive = 0.01f;

// The gyroscopic torque makes a body tumble whose moments of inertia differ. One step of Newton's method on
// the implicit midpoint rule keeps the energy, and is stable for any spin.
static void ApplyGyroscopicTorque(SolverBody& body, float deltaTime) {
    const Vector3f& inverse = body.principalInverseInertia;
    const bool isRound = inverse.x == inverse.y && inverse.y == inverse.z;
    if (isRound || inverse.x == 0 || inverse.y == 0 || inverse.z == 0) return;
    const btVector3 inertia(1 / inverse.x, 1 / inverse.y, 1 / inverse.z);
    const btMatrix3x3 axes(ToBullet(body.pose.rotation));
    const btVector3 spin = ToBullet(body.GetAngularVelocity()) * axes, momentum = inertia * spin;
    btMatrix3x3 crossSpin, crossMomentum;
    spin.getSkewSymmetricMatrix(&crossSpin[0], &crossSpin[1], &crossSpin[2]);
    momentum.getSkewSymmetricMatrix(&crossMomentum[0], &crossMomentum[1], &crossMomentum[2]);
    const btMatrix3x3 diagonal(inertia.x(), 0, 0, 0, inertia.y(), 0, 0, 0, inertia.z());
    const btMatrix3x3 derivative = diagonal + (crossSpin * diagonal - crossMomentum) * (deltaTime / 2);
    const btVector3 change = derivative.solve33(spin.cross(momentum) * deltaTime);
    // The method alone would change the angular momentum of what spins fast.
    const btVector3 newSpin = spin - change;
    const btScalar newLength = (inertia * newSpin).length();
    if (newLength > 0)
        body.angularVelocity = ToFloat4(FromBullet(axes * newSpin * (momentum.length() / newLength)));
}

static void LimitAngularVelocity(SolverBody& body) {
    const float speed = Magnitude(body.GetAngularVelocity());
    if (speed > body.maxAngularVelocity) body.angularVelocity *= body.maxAngularVelocity / speed;
}

// Fixed objects share the immovable world. Dynamic bodies remember their index until Bullet begins the next
// step; kinematic ones can't, for they may belong to several islands.
void ConstraintSolver::AddBody(const btCollisionObject& object, float deltaTime) {
    auto* rigid = const_cast<btRigidBody*>(btRigidBody::upcast(&object));
    const CapsuleController* character =
        rigid ? nullptr : static_cast<const Actor*>(object.getUserPointer())->AsCharacter();
    if (character && character->GetCarrierInStep()) {
        AddPassenger(*character, object);
        return;
    }
    if (!rigid || rigid->isStaticObject()) {
        m_MeetsWorld = true;
        return;
    }
    const bool isKinematic = rigid->isKinematicObject();
    const bool isNew = isKinematic ? m_KinematicBodies.try_emplace(rigid, m_Bodies.size()).second
                                   : rigid->getCompanionId() < 0;
    if (!isNew) return;
    if (!isKinematic) rigid->setCompanionId(static_cast<int>(m_Bodies.size()));
    SolverBody& body = m_Bodies.emplace_back();
    body.rigid = rigid;
    body.pose = FromBullet(rigid->getWorldTransform());
    body.velocity = ToFloat4(FromBullet(rigid->getLinearVelocity()));
    body.angularVelocity = ToFloat4(FromBullet(rigid->getAngularVelocity()));
    const Body& owner = body.GetOwner();
    const Vector3f way =
        owner.GetDisplacement(FromBullet(rigid->getCenterOfMassPosition())) - owner.GetCarriedDisplacement();
    if (Magnitude(way) < owner.GetScene()->GetJumpInFrame()) {
        body.placingVelocity = way / deltaTime;
        body.placingAngularVelocity = ToRotationVector(owner.GetTurn()) / deltaTime;
    }
    if (isKinematic) {
        m_IsDriven |=
            !owner.IsPinned() && Magnitude(body.GetVelocity() + body.placingVelocity) > kSlowestDrive;
        return;
    }
    body.isPinned = owner.IsPinned();
    body.inverseMass = rigid->getInvMass();
    body.principalInverseInertia = FromBullet(rigid->getInvInertiaDiagLocal() * rigid->getAngularFactor());
    body.acceleration = FromBullet(rigid->getGravity()) + owner.GetSteadyForce() * body.inverseMass;
    body.push = (FromBullet(rigid->getTotalForce()) * body.inverseMass - body.acceleration) * deltaTime;
    body.twist = FromBullet(rigid->getTotalTorque()) * deltaTime;
    // Steady forces act like the weight, but drive the body like a push.
    const Vector3f steadyPush = owner.GetSteadyForce() * body.inverseMass * deltaTime;
    const Vector3f change = body.push + steadyPush + owner.GetKick() + body.placingVelocity;
    // What is woken within the step has no weight yet, which only looks like a push.
    m_IsDriven |= !body.isPinned && !owner.WasAsleep() && Magnitude(change) > kSlowestDrive;
    body.maxAngularVelocity = owner.GetMaxAngularVelocity();
    body.remainder = owner.GetPositionRemainder();
    body.UpdateInverseInertia();
}

// What stands beside a passenger would stop at him like at a rock if he had no velocity.
void ConstraintSolver::AddPassenger(const CapsuleController& character, const btCollisionObject& object) {
    if (!m_KinematicBodies.try_emplace(&object, m_Bodies.size()).second) return;
    SolverBody& passenger = m_Bodies.emplace_back();
    passenger.rigid = &character.GetCarrierInStep()->GetRigid();
    passenger.pose = FromBullet(object.getWorldTransform());
    passenger.velocity = ToFloat4(character.GetCarrierVelocityInStep());
}

SolverBody& ConstraintSolver::FindBody(const btCollisionObject& object) {
    if (object.getCompanionId() >= 0) {
        const auto index = static_cast<size_t>(object.getCompanionId());
        ORVEL_ASSERT(index < m_Bodies.size() && m_Bodies[index].rigid == &object);
        return m_Bodies[index];
    }
    const auto kinematic = m_KinematicBodies.find(&object);
    return kinematic == m_KinematicBodies.end() ? m_World : m_Bodies[kinematic->second];
}

using LinksOfBodies = std::vector<std::vector<ConstraintLink*>>;

// Breadth first.
static std::vector<ConstraintLink*> FindConnected(ConstraintLink& start, const LinksOfBodies& linksOfBodies,
                                                  int search) {
    start.lastSearch = search;
    std::vector<ConstraintLink*> connected{&start};
    for (size_t next = 0; next < connected.size(); ++next) {
        for (const int end : {0, 1}) {
            const int body = connected[next]->GetRigid(end).getCompanionId();
            if (body < 0) continue;
            for (ConstraintLink* link : linksOfBodies[static_cast<size_t>(body)])
                if (std::exchange(link->lastSearch, search) != search) connected.push_back(link);
        }
    }
    return connected;
}

// Each group is ordered by a breadth-first search from a link at its rim, which keeps its matrix narrow.
void ConstraintSolver::AddGroups(std::span<btTypedConstraint*> links) {
    LinksOfBodies linksOfBodies(m_Bodies.size());
    for (btTypedConstraint* constraint : links) {
        auto* link = static_cast<ConstraintLink*>(constraint);
        link->lastSearch = 0;
        for (const int end : {0, 1}) {
            const int body = link->GetRigid(end).getCompanionId();
            if (body >= 0 && m_Bodies[static_cast<size_t>(body)].IsMovable())
                linksOfBodies[static_cast<size_t>(body)].push_back(link);
        }
    }
    for (btTypedConstraint* constraint : links) {
        auto& start = *static_cast<ConstraintLink*>(constraint);
        if (start.lastSearch != 0) continue;
        // The hinge of a pinned door moves nothing.
        if (!FindBody(start.GetRigid(0)).IsMovable() && !FindBody(start.GetRigid(1)).IsMovable()) continue;
        const std::vector<ConstraintLink*> connected =
            FindConnected(*FindConnected(start, linksOfBodies, 1).back(), linksOfBodies, 2);
        if (m_SpareGroups.empty()) m_SpareGroups.emplace_back();
        m_Groups.splice(m_Groups.end(), m_SpareGroups, m_SpareGroups.begin());
        ConstraintGroup& group = m_Groups.back();
        for (ConstraintLink* link : connected)
            group.Add(*link, {&FindBody(link->GetRigid(0)), &FindBody(link->GetRigid(1))});
    }
}

// A force on a lever turns a body like a torsion spring of force times lever. For a light link that carries a
// heavy load, that spring is too stiff for the small step, and the chain would shake itself apart. Such a
// body gets the inertia that the small step can resolve, until the step ends; all others keep their own.
void ConstraintSolver::StabilizeInertia(const Island& island, float smallStep) {
    const auto addLever = [&](SolverBody& body, const Vector3f& lever) {
        const Vector3f squares = Scale(lever, lever);
        body.neededInertia += Vector3f{std::sqrt(squares.y + squares.z), std::sqrt(squares.z + squares.x),
                                       std::sqrt(squares.x + squares.y)} *
                              (smallStep * smallStep);
    };
    for (btTypedConstraint* constraint : island.links) {
        const auto& link = *static_cast<ConstraintLink*>(constraint);
        for (const int end : {0, 1}) {
            SolverBody& body = FindBody(link.GetRigid(end));
            const float load = link.GetConstraint().GetLoad();
            if (!body.IsMovable() || load == 0) continue;
            body.load = std::max(body.load, load);
            addLever(body, link.GetConstraint().GetLever(end) * load);
        }
    }
    // A taut rope presses its links against the post that it runs round.
    for (const btPersistentManifold* manifold : island.manifolds) {
        for (const bool isFirst : {true, false}) {
            SolverBody& body = FindBody(isFirst ? *manifold->getBody0() : *manifold->getBody1());
            for (int i = 0; body.load > 0 && i < manifold->getNumContacts(); ++i) {
                const btManifoldPoint& point = manifold->getContactPoint(i);
                addLever(body, FromBullet(isFirst ? point.m_localPointA : point.m_localPointB) * body.load);
            }
        }
    }
    for (SolverBody& body : m_Bodies) {
        const Vector3f own = body.principalInverseInertia;
        for (int axis = 0; axis < 3; ++axis) {
            if (body.neededInertia[axis] * own[axis] <= 1) continue;
            body.principalInverseInertia[axis] = 1 / body.neededInertia[axis];
            body.spinLoss[axis] = kTremblingLoss;
        }
        if (body.principalInverseInertia != own) body.UpdateInverseInertia();
    }
}

// The forces of scripts often depend on the place. If they acted on while the body moves, they would add
// energy, so they act as a whole in the first small step.
void ConstraintSolver::ApplyForces(float smallStep) {
    for (SolverBody& body : m_Bodies) {
        if (!body.IsMovable()) continue;
        body.velocity += ToFloat4(body.acceleration * smallStep + std::exchange(body.push, {}));
        const Vector3f twist = std::exchange(body.twist, {});
        for (int axis = 0; axis < 3; ++axis) body.angularVelocity += body.inverseInertia[axis] * twist[axis];
        LimitAngularVelocity(body);
        if (body.spinLoss == Vector3f::zero) continue;
        const Quaternionf& axes = body.pose.rotation;
        const Vector3f spin = QuaternionRotateVector(QuaternionInverse(axes), body.GetAngularVelocity());
        body.angularVelocity -= ToFloat4(QuaternionRotateVector(axes, Scale(spin, body.spinLoss)));
    }
}

// What is squeezed between a door and a wall is pushed harder and harder, and would be flung away as soon as
// it slips free. Without things that nothing stops, impulses find their balance, and may be many times the
// weight, as in cups that stand in each other.
float ConstraintSolver::GetMostCarriedImpulse() const {
    if (!IsSqueezed()) return kUnlimited;
    float totalMass = 0;
    for (const SolverBody& body : m_Bodies)
        if (body.IsMovable()) totalMass += 1 / body.inverseMass;
    return totalMass * kMostCarriedSpeed;
}

// Velocities count as solved once they change by little beside the fastest one, in metres per second. What is
// left of greater changes would make a slow stack rock for ever.
float ConstraintSolver::GetRelaxedChange() const {
    constexpr float kShare = 0.1f, kLeast = 0.001f, kMost = 0.1f;
    float fastest = 0;
    for (const SolverBody& body : m_Bodies) fastest = std::max(fastest, Magnitude(body.GetVelocity()));
    return std::clamp(fastest * kShare, kLeast, kMost);
}

void ConstraintSolver::SolveGroups(SolverPass pass) {
    for (ConstraintGroup& group : m_Groups) group.Solve(pass);
}

void ConstraintSolver::SolveSmallStep(float smallStep, int rounds, bool isLast) {
    m_Contacts.FindRebounds();
    for (ConstraintGroup& group : m_Groups) group.FindRebounds();
    ApplyForces(smallStep);
    m_Contacts.ApplyImpulses();
    for (ConstraintGroup& group : m_Groups) group.ApplyForces();

    SolveGroups(SolverPass::kMove);
    const bool hasJoints = std::ranges::any_of(m_Groups, &ConstraintGroup::HasJoints);
    const float hardChange = hasJoints ? kHardChangeForJoints : kHardChangeForWheels;
    const int mostRounds = hasJoints ? kMostMovingRounds : 0;
    ContactSolver::Changes changes;
    for (int round = 0; round < rounds || (round < mostRounds && changes.ofConnected > hardChange); ++round) {
        changes = m_Contacts.Solve(SolverPass::kMove);
        SolveGroups(SolverPass::kMove);
    }
    // Nothing stops a kinematic body. What it squeezes gives way to it, and not to the world.
    const auto isMoving = [](const SolverBody& body) {
        return !body.IsMovable() && IsAny((body.velocity != Float4{}) | (body.angularVelocity != Float4{}));
    };
    const bool isPushed = IsSqueezed() && std::ranges::any_of(m_Bodies, isMoving);
    for (int round = 0; isPushed && round < kMostHoldingRounds; ++round)
        if (m_Contacts.Solve(SolverPass::kHold).any == 0) break;
    for (SolverBody& body : m_Bodies) body.Displace(smallStep);
    m_Contacts.OnMoved();
    for (SolverBody& body : m_Bodies) ApplyGyroscopicTorque(body, smallStep);
    for (ConstraintGroup& group : m_Groups) group.OnMoved(isLast);

    // Heavy bodies that squeeze light ones keep some of the push that parts them, and would bounce, unless
    // this is repeated.
    bool onlyChanged = false;
    for (int round = 0; round < kMostRelaxingRounds; ++round) {
        changes = m_Contacts.Solve(SolverPass::kRelax, onlyChanged);
        if (changes.any == 0) break;
        onlyChanged = changes.ofConnected < hardChange;
        if (!onlyChanged) SolveGroups(SolverPass::kRelax);
    }
    SolveGroups(SolverPass::kRelax);
    m_Contacts.FinishSmallStep();
    for (ConstraintGroup& group : m_Groups) group.FinishSmallStep();
}

void ConstraintSolver::StoreBodies() {
    for (SolverBody& body : m_Bodies) {
        if (!body.IsMovable()) continue;
        LimitAngularVelocity(body);
        const Vector3f velocity = body.GetVelocity() + body.latePush;
        if (body.isPinned && body.GetOwner().GetPin().Resist(velocity, body.GetAngularVelocity())) continue;
        body.rigid->setLinearVelocity(ToBullet(velocity));
        body.rigid->setAngularVelocity(ToBullet(body.GetAngularVelocity()));
        body.rigid->setCenterOfMassTransform(ToBullet(body.pose));
        body.GetOwner().SetPositionRemainder(body.remainder);
    }
}

void ConstraintSolver::Solve(const Island& island, const btContactSolverInfo& info) {
    const float smallSteps = island.links.empty()
                                 ? std::max(std::ceil(info.m_timeStep / kLongestSmallStep), kFewestSmallSteps)
                                 : kFewestSmallSteps;
    const float smallStep = info.m_timeStep / smallSteps;
    m_Bodies.clear();
    m_KinematicBodies.clear();
    // Infinite impulses would give even the world a velocity, which is NaN.
    m_World = {};
    m_MeetsWorld = m_IsDriven = false;
    for (const btCollisionObject* body : island.bodies) AddBody(*body, info.m_timeStep);
    for (const btPersistentManifold* manifold : island.manifolds)
        for (const auto* body : {manifold->getBody0(), manifold->getBody1()}) AddBody(*body, info.m_timeStep);
    for (btTypedConstraint* link : island.links) {
        AddBody(link->getRigidBodyA(), info.m_timeStep);
        AddBody(link->getRigidBodyB(), info.m_timeStep);
    }

    HoldPinnedBodies(island.manifolds, info.m_timeStep);
    HoldInTheAir(m_Bodies, info.m_timeStep, smallStep);
    if (!island.links.empty()) StabilizeInertia(island, smallStep);
    AddGroups(island.links);
    const bool canBreak = std::ranges::any_of(island.links, [](const btTypedConstraint* link) {
        return static_cast<const ConstraintLink*>(link)->GetConstraint().CanBreak();
    });
    m_Contacts.Reset({info.m_timeStep, smallStep, info.m_linearSlop, canBreak,
                      info.m_restitutionVelocityThreshold, GetMostCarriedImpulse(), GetRelaxedChange()});
    // Bullet's normals point from its second body to the first.
    for (btPersistentManifold* manifold : island.manifolds) {
        const BodyPair bodies{&FindBody(*manifold->getBody1()), &FindBody(*manifold->getBody0())};
        if (bodies.first->IsMovable() || bodies.second->IsMovable()) m_Contacts.Add(*manifold, bodies);
    }
    for (ConstraintGroup& group : m_Groups) group.Prepare(smallStep);
    m_Contacts.FindHeldMasses();
    // Nothing takes turns with joints that have no contacts.
    const int rounds = island.manifolds.empty() ? 0 : info.m_numIterations;
    for (int i = 1; i <= smallSteps; ++i) SolveSmallStep(smallStep, rounds, i == smallSteps);
    for (ConstraintGroup& group : m_Groups) group.Finish(info.m_timeStep);
    m_Contacts.Finish();
    UnpinPushedBodies(island, info.m_timeStep);
    StoreBodies();
    for (ConstraintGroup& group : m_Groups) group.Clear();
    m_SpareGroups.splice(m_SpareGroups.begin(), m_Groups);
}

}  // namespace PhysicsKit
