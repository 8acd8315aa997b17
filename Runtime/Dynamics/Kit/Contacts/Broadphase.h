#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/BroadphaseCollision/btBroadphaseInterface.h>
#include <BulletCollision/BroadphaseCollision/btOverlappingPairCache.h>

#include "Runtime/Dynamics/Kit/Contacts/BoundsTree.h"
#include "Runtime/Utilities/IntrusiveList.h"

namespace PhysicsKit {

// Two objects form a pair when the mask of each has the group of the other.
enum CollisionGroup {
    kFixedSolid = 1,
    kKinematicSolid = 2,
    kDynamicSolid = 4,
    kFixedTrigger = 8,
    kMovingTrigger = 16,

    kFixedGroups = kFixedSolid | kFixedTrigger,
    kMovingGroups = kKinematicSolid | kDynamicSolid | kMovingTrigger,
    kAllGroups = kFixedGroups | kMovingGroups,
};

// Finds the pairs of objects whose bounds overlap. Unlike Bullet's broadphases, it adds and removes an object
// without looking at all other objects or pairs.
class Broadphase final : public btBroadphaseInterface {
 public:
    btBroadphaseProxy* createProxy(const btVector3& min, const btVector3& max, int shapeType, void* object,
                                   int group, int mask, btDispatcher*) override;
    void destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    void setAabb(btBroadphaseProxy* proxy, const btVector3& min, const btVector3& max,
                 btDispatcher*) override;
    void getAabb(btBroadphaseProxy* proxy, btVector3& min, btVector3& max) const override;

    void rayTest(const btVector3& from, const btVector3& to, btBroadphaseRayCallback& callback,
                 const btVector3& sweptMin = {0, 0, 0}, const btVector3& sweptMax = {0, 0, 0}) override;
    void aabbTest(const btVector3& min, const btVector3& max, btBroadphaseAabbCallback& callback) override;
    // Like aabbTest, without the fixed objects.
    void FindMoving(const btVector3& min, const btVector3& max, btBroadphaseAabbCallback& callback) const;

    void calculateOverlappingPairs(btDispatcher* dispatcher) override;
    btOverlappingPairCache* getOverlappingPairCache() override { return &m_Pairs; }
    const btOverlappingPairCache* getOverlappingPairCache() const override { return &m_Pairs; }
    void getBroadphaseAabb(btVector3& min, btVector3& max) const override;
    void printStats() override {}

 private:
    struct Proxy;
    class PairCache final : public btHashedOverlappingPairCache {
        void cleanProxyFromPairs(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    };

    BoundsTree& GetTree(const Proxy& proxy);
    void InsertLeaf(Proxy& proxy);
    void AddPair(Proxy& a, Proxy& b);
    void RemovePair(Proxy& a, Proxy& b, btDispatcher* dispatcher);

    // Fixed objects never pair with each other, however many overlap.
    BoundsTree m_Fixed;
    BoundsTree m_Moving;
    // The proxies whose leaves have changed since the pairs were last updated.
    IntrusiveList<Proxy> m_Moved;
    PairCache m_Pairs;
    int m_LastProxyID = 0;
};

}  // namespace PhysicsKit
