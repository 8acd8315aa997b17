#include "Runtime/Dynamics/Kit/MeshPairAlgorithm.h"

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btCollisionCreateFunc.h>
#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionShapes/btCollisionShape.h>

#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Shape.h"

namespace PhysicsKit {

// Null unless the object is a mesh on a dynamic body.
static const CollisionMesh* FindDynamicMesh(const btCollisionObjectWrapper& object) {
    if (object.getCollisionObject()->isStaticOrKinematicObject()) return nullptr;
    const auto* shape = static_cast<const Shape*>(object.getCollisionShape()->getUserPointer());
    const auto* geometry = std::get_if<MeshGeometry>(&shape->GetGeometry());
    return geometry ? geometry->mesh.get() : nullptr;
}

namespace {

class MeshPairAlgorithm final : public btCollisionAlgorithm {
 public:
    using btCollisionAlgorithm::btCollisionAlgorithm;
    ~MeshPairAlgorithm() override {
        if (!m_HullAlgorithm) return;
        m_HullAlgorithm->~btCollisionAlgorithm();
        m_dispatcher->freeCollisionAlgorithm(m_HullAlgorithm);
    }

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                          const btDispatcherInfo& info, btManifoldResult* result) override {
        const CollisionMesh* meshA = FindDynamicMesh(*a);
        const CollisionMesh* meshB = FindDynamicMesh(*b);
        if (!meshA && !meshB) return;
        // Of two bodies the larger one keeps its triangles: it may be a cart that carries the other.
        const bool isAHull = !meshB || (meshA && meshA->GetMoments().volume <= meshB->GetMoments().volume);
        const btCollisionShape* hullShape = (isAHull ? meshA : meshB)->GetHullShape();
        if (!hullShape) return;

        const btCollisionObjectWrapper*& replaced = isAHull ? a : b;
        const btCollisionObjectWrapper hull(replaced, hullShape, replaced->getCollisionObject(),
                                            replaced->getWorldTransform(), replaced->m_partId,
                                            replaced->m_index);
        replaced = &hull;
        if (!m_HullAlgorithm)
            m_HullAlgorithm = m_dispatcher->findAlgorithm(a, b, nullptr, BT_CONTACT_POINT_ALGORITHMS);
        m_HullAlgorithm->processCollision(a, b, info, result);
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& manifolds) override {
        if (m_HullAlgorithm) m_HullAlgorithm->getAllContactManifolds(manifolds);
    }

 private:
    btCollisionAlgorithm* m_HullAlgorithm = nullptr;
};

struct MeshPairFactory final : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper*,
                                                   const btCollisionObjectWrapper*) override {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(MeshPairAlgorithm)))
            MeshPairAlgorithm(info);
    }
};

}  // namespace

void RegisterMeshPairAlgorithm(btCollisionDispatcher& dispatcher) {
    static MeshPairFactory factory;
    constexpr int kMesh = TRIANGLE_MESH_SHAPE_PROXYTYPE, kHeightField = FAST_CONCAVE_MESH_PROXYTYPE;
    dispatcher.registerCollisionCreateFunc(kMesh, kMesh, &factory);
    dispatcher.registerCollisionCreateFunc(kMesh, kHeightField, &factory);
    dispatcher.registerCollisionCreateFunc(kHeightField, kMesh, &factory);
}

}  // namespace PhysicsKit
