#pragma once

// Included by the sources of this folder only.

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>
#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

class DynamicsWorld final : public btDiscreteDynamicsWorld {
 public:
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

 private:
    void integrateTransforms(btScalar timeStep) override;
};

struct Scene::World {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    DynamicsWorld dynamics{&dispatcher, &broadphase, &solver, &configuration};
};

}  // namespace PhysicsKit
