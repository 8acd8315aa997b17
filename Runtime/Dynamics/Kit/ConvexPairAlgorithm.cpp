#include "Runtime/Dynamics/Kit/ConvexPairAlgorithm.h"

#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btManifoldResult.h>

#include "Runtime/Dynamics/Kit/ContactFinder.h"

namespace PhysicsKit {

namespace {

class ConvexPairAlgorithm final : public btCollisionAlgorithm {
 public:
    ConvexPairAlgorithm(const btCollisionAlgorithmConstructionInfo& info, const btCollisionObjectWrapper& a,
                        const btCollisionObjectWrapper& b)
        : btCollisionAlgorithm(info), m_Manifold(info.m_manifold), m_OwnsManifold(!info.m_manifold) {
        if (!m_Manifold)
            m_Manifold = m_dispatcher->getNewManifold(a.getCollisionObject(), b.getCollisionObject());
    }
    ~ConvexPairAlgorithm() override {
        if (m_OwnsManifold) m_dispatcher->releaseManifold(m_Manifold);
    }

    void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                          const btDispatcherInfo& info, btManifoldResult* result) override {
        // Kept to save allocations.
        static ContactFinder finder;
        static std::vector<btManifoldPoint> oldPoints;
        static std::vector<Contact> contacts;
        result->setPersistentManifold(m_Manifold);
        oldPoints.clear();
        contacts.clear();
        for (int i = 0; i < m_Manifold->getNumContacts(); ++i)
            oldPoints.push_back(m_Manifold->getContactPoint(i));
        const Solid first(static_cast<const btConvexShape&>(*a->getCollisionShape()), a->getWorldTransform());
        const Solid second(static_cast<const btConvexShape&>(*b->getCollisionShape()),
                           b->getWorldTransform());
        const btScalar reach =
            GetContactReach(*a->getCollisionObject(), *b->getCollisionObject(), info.m_timeStep);
        finder.FindContacts(first, second, reach, m_Normal, contacts);
        ReduceContacts(contacts, a->getWorldTransform());
        RenewManifold(*m_Manifold, oldPoints, contacts, *a, *b);
    }

    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }

    void getAllContactManifolds(btManifoldArray& manifolds) override {
        if (m_OwnsManifold) manifolds.push_back(m_Manifold);
    }

 private:
    btPersistentManifold* m_Manifold;
    const bool m_OwnsManifold;
    // Of the last step, or zero.
    btVector3 m_Normal{0, 0, 0};
};

struct ConvexPairFactory final : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override {
        return new (info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(ConvexPairAlgorithm)))
            ConvexPairAlgorithm(info, *a, *b);
    }
};

}  // namespace

void RegisterConvexPairAlgorithm(btCollisionDispatcher& dispatcher) {
    static ConvexPairFactory factory;
    constexpr int kSolids[] = {BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE, CAPSULE_SHAPE_PROXYTYPE,
                               SPHERE_SHAPE_PROXYTYPE};
    for (const int a : kSolids)
        for (const int b : kSolids) dispatcher.registerCollisionCreateFunc(a, b, &factory);
}

}  // namespace PhysicsKit
