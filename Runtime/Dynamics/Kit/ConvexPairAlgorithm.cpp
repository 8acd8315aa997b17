#include "Runtime/Dynamics/Kit/ConvexPairAlgorithm.h"

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <optional>

#include "Runtime/Dynamics/Kit/BoxPart.h"

namespace PhysicsKit {

namespace {

// One of two colliding objects. A box is reduced to its part near the other object.
class NearObject {
 public:
    NearObject(const btCollisionObjectWrapper& object, const btCollisionObjectWrapper& other) {
        const btCollisionShape* shape = object.getCollisionShape();
        const btTransform* pose = &object.getWorldTransform();
        if (shape->getShapeType() == BOX_SHAPE_PROXYTYPE) {
            btVector3 min, max;
            other.getCollisionShape()->getAabb(other.getWorldTransform(), min, max);
            m_Part.emplace(static_cast<const btBoxShape&>(*shape), *pose, min, max);
            // Hulls need the margin around both shapes to find their contacts.
            if (other.getCollisionShape()->getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE)
                m_Part->shape.setMargin(shape->getMargin());
            shape = &m_Part->shape;
            pose = &m_Part->pose;
        }
        m_Wrapper.emplace(&object, shape, object.getCollisionObject(), *pose, object.m_partId,
                          object.m_index);
    }
    const btCollisionObjectWrapper* GetWrapper() const { return &*m_Wrapper; }

 private:
    std::optional<BoxPart> m_Part;
    std::optional<btCollisionObjectWrapper> m_Wrapper;
};

// Bullet finds one contact point of a capsule, somewhere along its side, and so a lying one would sink and
// spin. This adds a point below each end.
void AddCapsuleEnds(const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b, bool isCapsuleFirst,
                    btManifoldResult& result) {
    btGjkEpaPenetrationDepthSolver depthSolver;
    const btCollisionObjectWrapper& object = isCapsuleFirst ? a : b;
    const auto& capsule = static_cast<const btCapsuleShape&>(*object.getCollisionShape());
    const btPersistentManifold& manifold = *result.getPersistentManifold();
    const btVector3 axis = object.getWorldTransform().getBasis().getColumn(capsule.getUpAxis());
    constexpr float kLyingSine = 0.2f;
    if (manifold.getNumContacts() == 0 ||
        btFabs(manifold.getContactPoint(0).m_normalWorldOnB.dot(axis)) > kLyingSine)
        return;
    const btSphereShape end(capsule.getRadius());
    btDiscreteCollisionDetectorInterface::ClosestPointInput input;
    input.m_transformA = a.getWorldTransform();
    input.m_transformB = b.getWorldTransform();
    for (const float side : {-1.0f, 1.0f}) {
        btVoronoiSimplexSolver simplexSolver;
        const auto getShape = [&](const btCollisionObjectWrapper& wrapper) {
            return &wrapper == &object ? &end
                                       : static_cast<const btConvexShape*>(wrapper.getCollisionShape());
        };
        (isCapsuleFirst ? input.m_transformA : input.m_transformB)
            .setOrigin(object.getWorldTransform().getOrigin() + axis * (side * capsule.getHalfHeight()));
        btGjkPairDetector(getShape(a), getShape(b), &simplexSolver, &depthSolver)
            .getClosestPoints(input, result, nullptr);
    }
}

class ConvexPairAlgorithm final : public btConvexConvexAlgorithm {
 public:
    using btConvexConvexAlgorithm::btConvexConvexAlgorithm;

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                          const btDispatcherInfo& info, btManifoldResult* result) override {
        const NearObject nearA(*a, *b), nearB(*b, *a);
        btConvexConvexAlgorithm::processCollision(nearA.GetWrapper(), nearB.GetWrapper(), info, result);
        for (const btCollisionObjectWrapper* object : {a, b})
            if (object->getCollisionShape()->getShapeType() == CAPSULE_SHAPE_PROXYTYPE)
                AddCapsuleEnds(*nearA.GetWrapper(), *nearB.GetWrapper(), object == a, *result);
    }
};

struct ConvexPairFactory final : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(ConvexPairAlgorithm)))
            ConvexPairAlgorithm(info.m_manifold, info, a, b, &depthSolver, perturbations, wantedPoints);
    }

    btGjkEpaPenetrationDepthSolver depthSolver;
    // Bullet tries this many slightly tilted poses while a pair has too few points.
    int perturbations = 0;
    int wantedPoints = 0;
};

}  // namespace

void RegisterConvexPairAlgorithm(btCollisionDispatcher& dispatcher) {
    static ConvexPairFactory roundFactory, hullFactory;
    // Bullet finds one contact point of a hull in each step, so a hull that lands flat would start to spin.
    hullFactory.perturbations = 4;
    hullFactory.wantedPoints = 3;
    const auto registerPair = [&](int a, int b, ConvexPairFactory& factory) {
        dispatcher.registerCollisionCreateFunc(a, b, &factory);
        dispatcher.registerCollisionCreateFunc(b, a, &factory);
    };
    registerPair(BOX_SHAPE_PROXYTYPE, SPHERE_SHAPE_PROXYTYPE, roundFactory);
    registerPair(BOX_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE, roundFactory);
    registerPair(BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, hullFactory);
    registerPair(CONVEX_HULL_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE, roundFactory);
    registerPair(CONVEX_HULL_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, hullFactory);
}

}  // namespace PhysicsKit
