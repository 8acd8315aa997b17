#include "Runtime/Dynamics/Kit/Scene.h"

#include <BulletCollision/CollisionDispatch/btSimulationIslandManager.h>
#include <BulletCollision/CollisionShapes/btCollisionShape.h>
#include <BulletDynamics/ConstraintSolver/btContactSolverInfo.h>
#include <BulletDynamics/ConstraintSolver/btTypedConstraint.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CapsuleController.h"
#include "Runtime/Dynamics/Kit/Carrying.h"
#include "Runtime/Dynamics/Kit/Companions.h"
#include "Runtime/Dynamics/Kit/Contacts/PairAlgorithm.h"
#include "Runtime/Dynamics/Kit/Contacts/TouchReports.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Solver/ConstraintSolver.h"
#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"
#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Runtime/Dynamics/Kit/World.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Utilities/Assert.h"
#include "Runtime/Utilities/ParallelFor.h"

namespace PhysicsKit {

// How long a body has to be slow before it falls asleep, in seconds.
constexpr float kTimeUntilSleep = 0.4f;

// The default of 6 iterations is one round in each small step.
constexpr int GetSolverRounds(int iterations) {
    constexpr int kIterationsPerRound = 6;
    return (iterations + kIterationsPerRound - 1) / kIterationsPerRound;
}

bool Dispatcher::needsResponse(const btCollisionObject* a, const btCollisionObject* b) {
    const auto &first = *static_cast<const Actor*>(a->getUserPointer()),
               &second = *static_cast<const Actor*>(b->getUserPointer());
    return btCollisionDispatcher::needsResponse(a, b) && !AreCompanions(first, second);
}

// Called in each step for every pair of objects whose bounds overlap.
static void CollidePair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                        const btDispatcherInfo& info) {
    const auto getActor = [](const btBroadphaseProxy* proxy) {
        return static_cast<const btCollisionObject*>(proxy->m_clientObject)->getUserPointer();
    };
    // An actor does not collide with its own triggers.
    if (getActor(pair.m_pProxy0) != getActor(pair.m_pProxy1))
        btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

// Bullet takes the ways of dynamic bodies into account only, and not those of their triggers.
void DynamicsWorld::updateAabbs() {
    btDiscreteDynamicsWorld::updateAabbs();
    const auto includeTarget = [&](btCollisionObject& object, const btTransform& target) {
        btBroadphaseProxy* proxy = object.getBroadphaseHandle();
        if (!proxy) return;
        btVector3 min, max;
        object.getCollisionShape()->getAabb(target, min, max);
        min.setMin(proxy->m_aabbMin);
        max.setMax(proxy->m_aabbMax);
        getBroadphase()->setAabb(proxy, min, max, getDispatcher());
    };
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& body = *m_nonStaticRigidBodies[i];
        if (!body.isActive()) continue;
        const btTransform& target = body.getInterpolationWorldTransform();
        if (body.isKinematicObject()) includeTarget(body, target);
        for (const std::unique_ptr<Shape>& shape : static_cast<Actor*>(body.getUserPointer())->GetShapes())
            if (btCollisionObject* trigger = shape->GetTriggerObject())
                includeTarget(*trigger,
                              target * body.getWorldTransform().inverseTimes(trigger->getWorldTransform()));
    }
}

void DynamicsWorld::integrateTransforms(btScalar) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& body = *m_nonStaticRigidBodies[i];
        if (body.isKinematicObject()) body.setWorldTransform(body.getInterpolationWorldTransform());
    }
}

void DynamicsWorld::performDiscreteCollisionDetection() {
    btDiscreteDynamicsWorld::performDiscreteCollisionDetection();
    FindContacts(getDispatchInfo().m_timeStep);
    KeepContacts(*getDispatcher());
}

static int GetIsland(const btTypedConstraint* link) {
    const int island = link->getRigidBodyA().getIslandTag();
    return island >= 0 ? island : link->getRigidBodyB().getIslandTag();
}

namespace {

// Collects the islands, which Bullet would solve one after the other.
struct IslandCollector final : btSimulationIslandManager::IslandCallback {
    explicit IslandCollector(DynamicsWorld& world) {
        for (int i = 0; i < world.getNumConstraints(); ++i) links.push_back(world.getConstraint(i));
        std::ranges::stable_sort(links, {}, GetIsland);
    }

    void processIsland(btCollisionObject** bodies, int bodyCount, btPersistentManifold** manifolds,
                       int manifoldCount, int island) override {
        islands.push_back({{bodies, bodies + bodyCount},
                           {manifolds, static_cast<size_t>(manifoldCount)},
                           std::ranges::equal_range(links, island, {}, GetIsland)});
        const size_t count = islands.back().manifolds.size() + islands.back().links.size();
        sharedCount += std::min(count, greatestCount);
        greatestCount = std::max(count, greatestCount);
    }

    std::vector<Island> islands;
    // By island.
    std::vector<btTypedConstraint*> links;
    // Of links and touching pairs in the largest island, and in all others together.
    size_t greatestCount = 0, sharedCount = 0;
};

}  // namespace

void DynamicsWorld::solveConstraints(btContactSolverInfo& info) {
    // In seconds, for a link or a touching pair.
    constexpr float kUsualTime = 2e-6f;
    IslandCollector collector(*this);
    getSimulationIslandManager()->buildAndProcessIslands(getDispatcher(), getCollisionWorld(), &collector);
    const auto solve = [&](size_t island) {
        // It keeps its memory.
        thread_local ConstraintSolver solver;
        solver.Solve(collector.islands[island], info);
    };
    ParallelFor(collector.islands.size(), kUsualTime * static_cast<float>(collector.sharedCount), solve);
}

void DynamicsWorld::addRigidBody(btRigidBody* body, int group, int mask) {
    body->setUserIndex(m_nonStaticRigidBodies.size());
    btDiscreteDynamicsWorld::addRigidBody(body, group, mask);
}

void DynamicsWorld::removeRigidBody(btRigidBody* body) {
    const int index = body->getUserIndex();
    ORVEL_ASSERT(m_nonStaticRigidBodies[index] == body);
    m_nonStaticRigidBodies[m_nonStaticRigidBodies.size() - 1]->setUserIndex(index);
    m_nonStaticRigidBodies.removeAtIndex(index);
    btCollisionWorld::removeCollisionObject(body);
}

Scene::Scene() : m_World(std::make_unique<World>()), m_Reports(std::make_unique<TouchReports>()) {
    gDeactivationTime = kTimeUntilSleep;
    m_World->dispatcher.setNearCallback(&CollidePair);
    RegisterPairAlgorithm(m_World->dispatcher);
    m_World->dynamics.setForceUpdateAllAabbs(false);
    // The bounds include where the step will take the bodies.
    m_World->dynamics.getDispatchInfo().m_useContinuous = true;
}

Scene::~Scene() {
    for (Actor& actor : m_Actors) actor.LeaveScene();
}

Scene::World& Scene::GetCurrentWorld() const {
    while (!m_PendingActors.IsEmpty()) m_PendingActors.First().GetOwner()->EnterWorld();
    return *m_World;
}

float Scene::GetJumpInFrame() const {
    constexpr float kHighestSpeed = 60;  // in metres per second
    // In seconds. In a shorter frame, a jump is no shorter.
    constexpr float kTypicalFrame = 1.0f / 30;
    return kHighestSpeed * std::max(m_FrameLength, kTypicalFrame);
}

void Scene::SetGravity(const Vector3f& gravity) {
    if (gravity == m_Gravity || !IsFinite(gravity)) return;
    m_Gravity = gravity;
    m_World->dynamics.setGravity(ToBullet(gravity));
    // Sleeping bodies must react to the new gravity too.
    for (Body& body : m_Bodies) {
        if (!body.GetUsesGravity()) continue;
        body.SetUsesGravity(true);
        body.WakeUnlessPinned();
    }
}

void Scene::Simulate(float deltaTime) {
    m_Reports->Clear();
    m_BrokenJoints.clear();
    if (!(deltaTime > 0)) return;
    btContactSolverInfo& solver = GetCurrentWorld().dynamics.getSolverInfo();
    solver.m_linearSlop = settings.allowedPenetration;
    solver.m_restitutionVelocityThreshold = settings.bounceThreshold;
    CarryBodies(m_PlacedActors, m_World->dispatcher, m_Wheels, m_Gravity, GetJumpInFrame());
    // These may wake bodies, and need the kinematic ones where they were before the step.
    for (Joint* joint : m_Joints) joint->PrepareStep();
    for (Wheel* wheel : m_Wheels) wheel->PrepareStep(deltaTime);
    int iterations = 1;
    for (Body& body : m_Bodies) {
        body.PrepareStep(deltaTime);
        // The highest count applies to all.
        if (body.IsAwake()) iterations = std::max(iterations, body.GetSolverIterations());
    }
    for (CapsuleController& character : m_Characters) character.PrepareStep();
    solver.m_numIterations = GetSolverRounds(iterations);
    m_World->dynamics.stepSimulation(deltaTime, 0);
    for (Wheel* wheel : m_Wheels) wheel->FinishStep();
    for (Body& body : m_Bodies) body.FinishStep(deltaTime);
    PushCharacters();
    m_PlacedActors.Clear();
    ++m_StepCount;
    FindTriggerTouches();
    m_Reports->Collect(m_World->dispatcher);
    BreakJoints(deltaTime);
}

// Characters move only once a frame. Until then, what is fast would have passed through them.
void Scene::PushCharacters() {
    // The broadphase knows them where their last move has ended.
    float longestPush = 0;
    for (const CapsuleController& character : m_Characters)
        longestPush = std::max(longestPush, Magnitude(character.m_Push));
    for (const Actor& mover : m_PlacedActors) {
        if (mover.IsDynamic()) continue;
        for (const std::unique_ptr<Shape>& shape : mover.GetShapes()) {
            if (shape->IsTrigger() || !shape->GetBulletShape()) continue;
            AABB bounds = shape->GetBounds();
            const float turn = Magnitude(ToRotationVector(mover.GetTurn()));
            const float length =
                Magnitude(mover.GetDisplacement(bounds.m_Center)) + turn * Magnitude(bounds.m_Extent);
            if (length == 0) continue;
            bounds.m_Extent += Vector3f::one * (length + longestPush);
            for (Actor* actor : FindMoving(bounds))
                if (auto* character = dynamic_cast<CapsuleController*>(actor); character && actor != &mover)
                    character->GiveWay(*shape);
        }
    }
    for (CapsuleController& character : m_Characters) character.FinishStep();
}

void Scene::BreakJoints(float deltaTime) {
    std::vector<Joint*> broken;
    for (Joint* joint : m_Joints) {
        if (!joint->IsOverloaded()) continue;
        broken.push_back(joint);
        m_BrokenJoints.push_back({joint->GetComponent(), joint->GetForce() * deltaTime});
    }
    for (Joint* joint : broken) joint->Break();
}

void Scene::AddJoint(Joint& joint, btTypedConstraint& constraint) {
    m_Joints.push_back(&joint);
    m_World->dynamics.addConstraint(&constraint, true);
    // Bodies that share a joint no longer collide.
    DropContacts(constraint.getRigidBodyA());
    DropContacts(constraint.getRigidBodyB());
}

void Scene::RemoveJoint(Joint& joint, btTypedConstraint& constraint) {
    std::erase(m_Joints, &joint);
    m_World->dynamics.removeConstraint(&constraint);
}

void Scene::AddLink(btTypedConstraint& link) {
    m_World->dynamics.addConstraint(&link, false);
}

void Scene::RemoveLink(btTypedConstraint& link) {
    m_World->dynamics.removeConstraint(&link);
}

void Scene::AddActor(Actor& actor) {
    m_Actors.Append(actor.m_SceneNode);
    if (Body* body = dynamic_cast<Body*>(&actor)) m_Bodies.Append(body->m_BodyNode);
    if (auto* character = dynamic_cast<CapsuleController*>(&actor)) {
        m_Characters.Append(character->m_CharacterNode);
        // Doors push new characters, too.
        character->m_FrameOfMove = m_FrameCount;
    }
    for (const std::unique_ptr<Shape>& shape : actor.GetShapes()) RegisterShape(*shape);
}

void Scene::RemoveActor(Actor& actor) {
    m_Reports->ForgetActor(actor);
    for (const std::unique_ptr<Shape>& shape : actor.GetShapes()) ForgetShape(*shape);
    actor.m_SceneNode.Unlink();
    actor.m_PendingNode.Unlink();
    actor.m_PlacedNode.Unlink();
    if (Body* body = dynamic_cast<Body*>(&actor)) body->m_BodyNode.Unlink();
    if (auto* character = dynamic_cast<CapsuleController*>(&actor)) character->m_CharacterNode.Unlink();
}

void Scene::AddPendingActor(Actor& actor) {
    if (!actor.m_PendingNode.IsLinked()) m_PendingActors.Append(actor.m_PendingNode);
}

void Scene::AddPlacedActor(Actor& actor) {
    m_PlacedActors.Append(actor.m_PlacedNode);
}

void Scene::RegisterShape(const Shape& shape) {
    if (Wheel* wheel = shape.GetWheel()) m_Wheels.push_back(wheel);
}

void Scene::ForgetShape(const Shape& shape) {
    m_Reports->ForgetShape(shape);
    if (Wheel* wheel = shape.GetWheel()) std::erase(m_Wheels, wheel);
    for (Wheel* wheel : m_Wheels) wheel->ForgetGround(shape);
}

void Scene::AddObject(btCollisionObject& object, int group, int mask) {
    if (btRigidBody* body = btRigidBody::upcast(&object)) {
        m_World->dynamics.addRigidBody(body, group, mask);
    } else {
        m_World->dynamics.addCollisionObject(&object, group, mask);
    }
}

void Scene::RemoveObject(btCollisionObject& object) {
    m_World->dynamics.removeCollisionObject(&object);
}

void Scene::UpdateBounds(btCollisionObject& object) {
    if (object.getBroadphaseHandle()) m_World->dynamics.updateSingleAabb(&object);
}

void Scene::DropContacts(btCollisionObject& object) {
    btBroadphaseProxy* proxy = object.getBroadphaseHandle();
    if (!proxy) return;
    m_World->broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &m_World->dispatcher);
    // Sleeping bodies would not find their contacts again, nor notice that their support is gone.
    if (object.hasContactResponse()) WakeAround(object);
}

void Scene::WakeOn(const Surface& surface) {
    for (Actor& actor : m_Actors) {
        const auto hasSurface = [&](const std::unique_ptr<Shape>& shape) {
            return shape->GetSurface() == &surface;
        };
        if (std::ranges::any_of(actor.GetShapes(), hasSurface)) WakeAround(actor.GetObject());
    }
}

void Scene::WakeAround(const btCollisionObject& object) {
    if (!object.getBroadphaseHandle()) return;
    struct Waker : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            // Also what is still awake: it may be about to fall asleep, and would do so in the air.
            static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
            return true;
        }
    } waker;
    const btBroadphaseProxy* proxy = object.getBroadphaseHandle();
    m_World->broadphase.FindMoving(proxy->m_aabbMin, proxy->m_aabbMax, waker);
    const AABB bounds{FromBullet((proxy->m_aabbMin + proxy->m_aabbMax) / 2),
                      FromBullet((proxy->m_aabbMax - proxy->m_aabbMin) / 2)};
    for (Wheel* wheel : m_Wheels) wheel->WakeVehicleNear(bounds);
}

}  // namespace PhysicsKit
