#include "Runtime/Dynamics/Kit/Contacts/Broadphase.h"

#include <map>

namespace PhysicsKit {

// A leaf is larger than its object by this many metres, so that small movements leave the tree alone.
constexpr float kLeafMargin = 0.05f;

struct Broadphase::Proxy : btBroadphaseProxy {
    using btBroadphaseProxy::btBroadphaseProxy;

    BoundsTree::Node leaf;
    // By ID and not by address: the order of pairs decides the result of a step.
    std::map<int, Proxy*> partners;
    IntrusiveListNode<Proxy> movedNode{this};
};

static auto Overlaps(const btDbvtVolume& bounds) {
    return [bounds](const btDbvtVolume& other) { return Intersect(bounds, other); };
}

static auto ReportTo(btBroadphaseAabbCallback& callback) {
    return [&callback](const btBroadphaseProxy& proxy) { callback.process(&proxy); };
}

// ---- Proxies

BoundsTree& Broadphase::GetTree(const Proxy& proxy) {
    return proxy.m_collisionFilterGroup & kFixedGroups ? m_Fixed : m_Moving;
}

void Broadphase::InsertLeaf(Proxy& proxy) {
    proxy.leaf.bounds = btDbvtVolume::FromMM(proxy.m_aabbMin, proxy.m_aabbMax);
    proxy.leaf.bounds.Expand({kLeafMargin, kLeafMargin, kLeafMargin});
    GetTree(proxy).Insert(proxy.leaf);
    m_Moved.Append(proxy.movedNode);
}

btBroadphaseProxy* Broadphase::createProxy(const btVector3& min, const btVector3& max, int, void* object,
                                           int group, int mask, btDispatcher*) {
    Proxy* proxy = new Proxy(min, max, object, group, mask);
    proxy->m_uniqueId = ++m_LastProxyID;
    proxy->leaf.proxy = proxy;
    InsertLeaf(*proxy);
    return proxy;
}

void Broadphase::destroyProxy(btBroadphaseProxy* base, btDispatcher* dispatcher) {
    Proxy* proxy = static_cast<Proxy*>(base);
    while (!proxy->partners.empty()) RemovePair(*proxy, *proxy->partners.begin()->second, dispatcher);
    GetTree(*proxy).Remove(proxy->leaf);
    delete proxy;
}

void Broadphase::setAabb(btBroadphaseProxy* base, const btVector3& min, const btVector3& max, btDispatcher*) {
    Proxy& proxy = *static_cast<Proxy*>(base);
    proxy.m_aabbMin = min;
    proxy.m_aabbMax = max;
    if (proxy.leaf.bounds.Contain(btDbvtVolume::FromMM(min, max))) return;
    GetTree(proxy).Remove(proxy.leaf);
    InsertLeaf(proxy);
}

void Broadphase::getAabb(btBroadphaseProxy* proxy, btVector3& min, btVector3& max) const {
    min = proxy->m_aabbMin;
    max = proxy->m_aabbMax;
}

void Broadphase::getBroadphaseAabb(btVector3& min, btVector3& max) const {
    max.setValue(BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT);
    min = -max;
}

// ---- Queries

void Broadphase::rayTest(const btVector3& from, const btVector3&, btBroadphaseRayCallback& callback,
                         const btVector3& sweptMin, const btVector3& sweptMax) {
    const auto isHit = [&](const btDbvtVolume& bounds) {
        const btVector3 corners[] = {bounds.Mins() - sweptMax, bounds.Maxs() - sweptMin};
        btScalar distance = 0;
        return btRayAabb2(from, callback.m_rayDirectionInverse, callback.m_signs, corners, distance, 0,
                          callback.m_lambda_max);
    };
    m_Moving.Query(isHit, ReportTo(callback));
    m_Fixed.Query(isHit, ReportTo(callback));
}

void Broadphase::aabbTest(const btVector3& min, const btVector3& max, btBroadphaseAabbCallback& callback) {
    FindMoving(min, max, callback);
    m_Fixed.Query(Overlaps(btDbvtVolume::FromMM(min, max)), ReportTo(callback));
}

void Broadphase::FindMoving(const btVector3& min, const btVector3& max,
                            btBroadphaseAabbCallback& callback) const {
    m_Moving.Query(Overlaps(btDbvtVolume::FromMM(min, max)), ReportTo(callback));
}

// ---- Pairs

void Broadphase::AddPair(Proxy& a, Proxy& b) {
    if (&a == &b || a.partners.contains(b.m_uniqueId) || !m_Pairs.addOverlappingPair(&a, &b)) return;
    a.partners.try_emplace(b.m_uniqueId, &b);
    b.partners.try_emplace(a.m_uniqueId, &a);
}

void Broadphase::RemovePair(Proxy& a, Proxy& b, btDispatcher* dispatcher) {
    m_Pairs.removeOverlappingPair(&a, &b, dispatcher);
    a.partners.erase(b.m_uniqueId);
    b.partners.erase(a.m_uniqueId);
}

void Broadphase::calculateOverlappingPairs(btDispatcher* dispatcher) {
    for (Proxy& proxy : m_Moved) {
        for (auto next = proxy.partners.begin(); next != proxy.partners.end();) {
            Proxy& partner = *(next++)->second;
            if (!Intersect(proxy.leaf.bounds, partner.leaf.bounds)) RemovePair(proxy, partner, dispatcher);
        }
        const auto addPair = [&](btBroadphaseProxy& other) { AddPair(proxy, static_cast<Proxy&>(other)); };
        if (proxy.m_collisionFilterMask & kMovingGroups) m_Moving.Query(Overlaps(proxy.leaf.bounds), addPair);
        if (proxy.m_collisionFilterMask & kFixedGroups) m_Fixed.Query(Overlaps(proxy.leaf.bounds), addPair);
    }
    m_Moved.Clear();
}

void Broadphase::PairCache::cleanProxyFromPairs(btBroadphaseProxy* proxy, btDispatcher* dispatcher) {
    for (const auto& [id, partner] : static_cast<Proxy*>(proxy)->partners)
        cleanOverlappingPair(*findPair(proxy, partner), dispatcher);
}

}  // namespace PhysicsKit
