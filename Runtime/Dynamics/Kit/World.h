#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include "Runtime/Dynamics/Kit/Contacts/Broadphase.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// Bullet leads through a step (`stepSimulation`) and calls, in this order:
// 1. `updateAabbs`: the bounds of all that moves, with the way of the step;
// 2. `Broadphase::calculateOverlappingPairs`: which objects may touch;
// 3. `PairAlgorithm` for each pair: which of their shapes may touch;
// 4. `FindContacts`: where these touch, on several threads;
// 5. `KeepContacts`: corrects the contacts together and keeps the few that count;
// 6. `solveConstraints`: a `ConstraintSolver` solves each island and moves its bodies;
// 7. `integrateTransforms`: kinematic bodies arrive.
// `Scene::Simulate` has what comes before and after.
class DynamicsWorld final : public btDiscreteDynamicsWorld {
 public:
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

    // Bodies remember their index, where Bullet would search all of them for the one to remove.
    using btDiscreteDynamicsWorld::addRigidBody;
    void addRigidBody(btRigidBody* body, int group, int mask) override;
    void removeRigidBody(btRigidBody* body) override;

 private:
    // Body sets the velocities of kinematic bodies, and PairAlgorithm foresees what a fast one will meet.
    void saveKinematicState(btScalar) override {}
    void createPredictiveContacts(btScalar) override {}
    void updateAabbs() override;
    void performDiscreteCollisionDetection() override;
    void solveConstraints(btContactSolverInfo& info) override;
    // The solver has moved all but the kinematic bodies.
    void integrateTransforms(btScalar) override;
};

class Dispatcher final : public btCollisionDispatcher {
 public:
    using btCollisionDispatcher::btCollisionDispatcher;
    // A part that pushed the body it is attached to would fly off with it.
    bool needsResponse(const btCollisionObject* a, const btCollisionObject* b) override;
};

struct Scene::World {
    btDefaultCollisionConfiguration configuration;
    Dispatcher dispatcher{&configuration};
    Broadphase broadphase;
    // Without one of our own, Bullet makes a solver that nothing uses.
    DynamicsWorld dynamics{&dispatcher, &broadphase, nullptr, &configuration};
};

}  // namespace PhysicsKit
