#include "Runtime/Dynamics/Kit/Scene.h"

#include <BulletCollision/CollisionShapes/btCollisionShape.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/SurfaceContact.h"
#include "Runtime/Dynamics/Kit/TouchReports.h"
#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Runtime/Dynamics/Kit/World.h"

namespace PhysicsKit {

// How long a body has to be slow before it falls asleep, in seconds.
constexpr float kTimeUntilSleep = 0.4f;

// The usual 6 iterations of the solver are the usual 10 rounds of Bullet's. Joints are stiffer than contacts.
constexpr int GetSolverRounds(int iterations, bool hasJoints) {
    return hasJoints ? iterations * 5 : iterations * 10 / 6;
}

constexpr int kDirectedFriction = SOLVER_USE_2_FRICTION_DIRECTIONS | SOLVER_ENABLE_FRICTION_DIRECTION_CACHING;

// Decides in each step about every pair of objects whose boxes overlap.
static void CollidePair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                        const btDispatcherInfo& info) {
    const auto getObject = [](const btBroadphaseProxy* proxy) {
        return static_cast<const btCollisionObject*>(proxy->m_clientObject);
    };
    const btCollisionObject* a = getObject(pair.m_pProxy0);
    const btCollisionObject* b = getObject(pair.m_pProxy1);
    // An actor does not meet its own triggers.
    if (a->getUserPointer() == b->getUserPointer()) return;
    const auto* shapeA = static_cast<const Shape*>(a->getCollisionShape()->getUserPointer());
    const auto* shapeB = static_cast<const Shape*>(b->getCollisionShape()->getUserPointer());
    // Compounds have no shape of ours; their children are asked one by one.
    if (shapeA && shapeB && !Shape::MayCollide(*shapeA, *shapeB)) return;
    btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

void DynamicsWorld::integrateTransforms(btScalar timeStep) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& body = *m_nonStaticRigidBodies[i];
        if (body.isActive()) static_cast<Body*>(body.getUserPointer())->LimitAngularVelocity();
    }
    btDiscreteDynamicsWorld::integrateTransforms(timeStep);
}

Scene::Scene() : m_World(std::make_unique<World>()), m_Reports(std::make_unique<TouchReports>()) {
    InstallSurfaceCallbacks();
    gDeactivationTime = kTimeUntilSleep;
    m_World->dispatcher.setNearCallback(&CollidePair);
    m_World->dynamics.setForceUpdateAllAabbs(false);
}

Scene::~Scene() {
    while (!m_Actors.empty()) m_Actors.back()->LeaveScene();
}

void Scene::SetGravity(const Vector3f& gravity) {
    if (gravity == m_Gravity || !IsFinite(gravity)) return;
    m_Gravity = gravity;
    m_World->dynamics.setGravity(ToBullet(gravity));
    // Sleepers feel it too.
    for (Body* body : m_Bodies) {
        if (!body->GetUsesGravity()) continue;
        body->SetUsesGravity(true);
        body->WakeUp();
    }
}

void Scene::Simulate(float deltaTime) {
    m_Reports->Clear();
    m_BrokenJoints.clear();
    if (!(deltaTime > 0)) return;
    btContactSolverInfo& solver = m_World->dynamics.getSolverInfo();
    solver.m_linearSlop = settings.allowedPenetration;
    solver.m_restitutionVelocityThreshold = settings.bounceThreshold;
    int iterations = 1;
    for (Body* body : m_Bodies) {
        body->PrepareStep(deltaTime);
        // All bodies are solved together.
        if (body->IsAwake()) iterations = std::max(iterations, body->GetSolverIterations());
    }
    solver.m_numIterations = GetSolverRounds(iterations, !m_Joints.empty());
    solver.m_solverMode &= ~kDirectedFriction;
    for (Joint* joint : m_Joints) joint->PrepareStep(deltaTime);
    m_World->dynamics.stepSimulation(deltaTime, 0);
    for (Body* body : m_Bodies) body->FinishStep();
    m_Reports->Collect(m_World->dispatcher);
    BreakJoints(deltaTime);
}

void Scene::BreakJoints(float deltaTime) {
    std::vector<Joint*> broken;
    for (Joint* joint : m_Joints) {
        float impulse = 0;
        if (!joint->FinishStep(deltaTime, impulse)) continue;
        broken.push_back(joint);
        m_BrokenJoints.push_back({joint->GetComponent(), impulse});
    }
    for (Joint* joint : broken) joint->Break();
}

void Scene::AddJoint(Joint& joint, btTypedConstraint& constraint) {
    m_Joints.push_back(&joint);
    m_World->dynamics.addConstraint(&constraint, true);
    // What is tied together no longer collides.
    DropContacts(constraint.getRigidBodyA());
    DropContacts(constraint.getRigidBodyB());
}

void Scene::RemoveJoint(Joint& joint, btTypedConstraint& constraint) {
    std::erase(m_Joints, &joint);
    m_World->dynamics.removeConstraint(&constraint);
}

void Scene::UseDirectedFriction() {
    m_World->dynamics.getSolverInfo().m_solverMode |= kDirectedFriction;
}

void Scene::AddActor(Actor& actor) {
    m_Actors.push_back(&actor);
    if (Body* body = dynamic_cast<Body*>(&actor)) m_Bodies.push_back(body);
}

void Scene::RemoveActor(Actor& actor) {
    m_Reports->ForgetActor(actor);
    for (const std::unique_ptr<Shape>& shape : actor.GetShapes()) ForgetShape(*shape);
    std::erase(m_Actors, &actor);
    std::erase_if(m_Bodies, [&](const Body* body) { return body == &actor; });
}

void Scene::ForgetShape(const Shape& shape) {
    m_Reports->ForgetShape(shape);
    for (const Body* body : m_Bodies)
        for (const std::unique_ptr<Shape>& part : body->GetShapes())
            if (Wheel* wheel = part->GetWheel()) wheel->ForgetGround(shape);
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
    if (proxy)
        m_World->broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &m_World->dispatcher);
}

void Scene::WakeAround(const btCollisionObject& object) {
    if (m_Bodies.empty() || !object.getBroadphaseHandle()) return;
    struct Waker : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            auto* neighbour = static_cast<btCollisionObject*>(proxy->m_clientObject);
            const bool sleeps = neighbour->getActivationState() == ISLAND_SLEEPING;
            if (sleeps && !neighbour->isStaticOrKinematicObject()) neighbour->activate(true);
            return true;
        }
    } waker;
    const btBroadphaseProxy* proxy = object.getBroadphaseHandle();
    m_World->broadphase.aabbTest(proxy->m_aabbMin, proxy->m_aabbMax, waker);
}

}  // namespace PhysicsKit
