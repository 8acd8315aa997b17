#include "Runtime/Dynamics/Kit/Contacts/PairAlgorithm.h"

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <BulletCollision/CollisionDispatch/btCollisionCreateFunc.h>
#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>
#include <map>
#include <memory>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Contacts/ContactData.h"
#include "Runtime/Dynamics/Kit/Contacts/ContactFinder.h"
#include "Runtime/Dynamics/Kit/Contacts/InnerEdges.h"
#include "Runtime/Dynamics/Kit/Contacts/SurfaceContact.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Shape.h"
#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"
#include "Runtime/Utilities/ParallelFor.h"

namespace PhysicsKit {

static Shape& GetShape(const btCollisionObjectWrapper& object) {
    return *static_cast<Shape*>(object.getCollisionShape()->getUserPointer());
}

// Where two meshes meet, that of a dynamic body counts as its convex hull. Null if the shape has none.
static const Solid* FindSolid(const btCollisionObjectWrapper& object) {
    if (object.getCollisionShape()->isConvex()) return static_cast<const Solid*>(object.getCollisionShape());
    const auto* geometry = std::get_if<MeshGeometry>(&GetShape(object).GetGeometry());
    const bool isDynamic = !object.getCollisionObject()->isStaticOrKinematicObject();
    return geometry && isDynamic ? geometry->mesh->GetHull() : nullptr;
}

// The bulkier shape is the second, whose faces count more: a floor's, or things would slide off it as they
// rock. The larger of two dynamic meshes keeps its triangles: it may be a cart that carries the other.
static float GetBulk(const btCollisionObjectWrapper& object) {
    if (object.getCollisionShape()->isConvex())
        return object.getCollisionObject()->isStaticOrKinematicObject() ? FLT_MIN : 0;
    return FindSolid(object) ? GetShape(object).GetMoments().volume : BT_LARGE_FLOAT;
}

// How the step takes an object on.
static Displacement GetDisplacement(const btCollisionObject& object, btScalar timeStep) {
    const btRigidBody* body = btRigidBody::upcast(&object);
    if (!body) return {};
    return {body->getLinearVelocity() * timeStep, body->getAngularVelocity() * timeStep,
            body->getCenterOfMassPosition()};
}

static Displacement GetWay(const btTransform& from, const btTransform& to) {
    const btQuaternion turn = to.getRotation() * from.getRotation().inverse();
    return {to.getOrigin() - from.getOrigin(), ToBullet(ToRotationVector(FromBullet(turn))),
            from.getOrigin()};
}

// The point of the last step that was at the same place.
static btManifoldPoint* FindOldPoint(std::vector<btManifoldPoint>& oldPoints, const btManifoldPoint& point) {
    constexpr float kNear = 0.02f;  // in metres
    constexpr float kSameContactCosine = 0.9f;
    btScalar nearest = kNear * kNear;
    btManifoldPoint* found = nullptr;
    for (btManifoldPoint& old : oldPoints) {
        const bool isUsed = old.m_lifeTime < 0;
        if (isUsed || old.m_normalWorldOnB.dot(point.m_normalWorldOnB) < kSameContactCosine) continue;
        const btScalar distance = std::min(old.m_localPointA.distance2(point.m_localPointA),
                                           old.m_localPointB.distance2(point.m_localPointB));
        if (distance >= nearest) continue;
        nearest = distance;
        found = &old;
    }
    if (found) found->m_lifeTime = -1;
    return found;
}

// How deep a shape may be in others. More would hide a thin body in the floor, or let it through.
static btScalar GetAllowedDepth(const Shape& shape) {
    const Actor& actor = shape.GetActor();
    const float allowed = actor.GetScene()->settings.allowedPenetration;
    return actor.IsDynamic() ? std::min(allowed, shape.GetInnerRadius() / 4) : allowed;
}

static void AddPoint(btPersistentManifold& manifold, const Contact& contact,
                     std::vector<btManifoldPoint>& oldPoints, Shape& first, Shape& second) {
    btManifoldPoint point;
    point.m_positionWorldOnB = contact.place;
    point.m_positionWorldOnA = contact.place + contact.normal * contact.distance;
    point.m_normalWorldOnB = contact.normal;
    point.m_distance1 = contact.distance;
    point.m_localPointA = manifold.getBody0()->getWorldTransform().invXform(contact.pointOnFirst);
    point.m_localPointB = manifold.getBody1()->getWorldTransform().invXform(contact.pointOnSecond);
    GetMeeting(point) = contact.meeting;
    GetAllowedDepth(point) = GetReachedDepth(point) =
        std::min(GetAllowedDepth(first), GetAllowedDepth(second));
    if (btManifoldPoint* old = FindOldPoint(oldPoints, point)) {
        GetReachedDepth(point) = GetReachedDepth(*old);
        point.m_appliedImpulse = old->m_appliedImpulse;
        GetStartingImpulse(point) = GetStartingImpulse(*old);
        point.m_appliedImpulseLateral1 = old->m_appliedImpulseLateral1;
        point.m_appliedImpulseLateral2 = old->m_appliedImpulseLateral2;
    }
    // GetContactShapes reads these.
    point.m_partId0 = first.GetIndexInActor();
    point.m_partId1 = second.GetIndexInActor();
    if (!first.IsTrigger() && !second.IsTrigger()) {
        if (manifold.getBody1()->isStaticObject()) first.NoteGroundContact(-contact.distance);
        if (manifold.getBody0()->isStaticObject()) second.NoteGroundContact(-contact.distance);
        ApplySurfaces(point, manifold, first, second);
    }
    manifold.addManifoldPoint(point);
}

// How far apart two objects may be to meet within the step. One end of what turns moves up to twice as fast
// as its middle.
static btScalar GetReach(const Displacement& a, const Displacement& b) {
    return kContactReach + 2 * (a.linear - b.linear).length();
}

// The children of a compound that may meet another shape within the step.
static std::vector<int> FindNearChildren(const btCollisionObjectWrapper& object,
                                         const btCollisionObjectWrapper& other, btScalar timeStep) {
    const btScalar reach = GetReach(GetDisplacement(*object.getCollisionObject(), timeStep),
                                    GetDisplacement(*other.getCollisionObject(), timeStep));
    const btVector3 around(reach, reach, reach);
    btVector3 min, max;
    other.getCollisionShape()->getAabb(object.getWorldTransform().inverseTimes(other.getWorldTransform()),
                                       min, max);
    struct : btDbvt::ICollide {
        void Process(const btDbvtNode* leaf) override { children.push_back(leaf->dataAsInt); }
        std::vector<int> children;
    } found;
    const btDbvt& tree =
        *static_cast<const btCompoundShape*>(object.getCollisionShape())->getDynamicAabbTree();
    tree.collideTV(tree.m_root, btDbvtVolume::FromMM(min - around, max + around), found);
    return found.children;
}

namespace {

class PairAlgorithm;

// Those whose shapes may touch in the present step.
std::vector<PairAlgorithm*> s_SolidPairs, s_TriggerPairs;
thread_local ContactFinder s_Finder;  // kept to save allocations

// Finds the contacts of two shapes, or of the children of compounds.
class PairAlgorithm final : public btCollisionAlgorithm {
 public:
    // Bullet frees algorithms by btAlignedFree.
    BT_DECLARE_ALIGNED_ALLOCATOR();
    using btCollisionAlgorithm::btCollisionAlgorithm;
    ~PairAlgorithm() override {
        m_Sides.clear();
        ResizeManifolds();
        std::erase(s_TriggerPairs, this);
    }

    void processCollision(const btCollisionObjectWrapper* first, const btCollisionObjectWrapper* second,
                          const btDispatcherInfo& info, btManifoldResult* result) override {
        if (first->getCollisionShape()->isCompound()) {
            CollideChildren(*first, *second, info, result);
        } else if (second->getCollisionShape()->isCompound()) {
            CollideChildren(*second, *first, info, result);
        } else if (Shape::MayCollide(GetShape(*first), GetShape(*second))) {
            if (GetBulk(*second) < GetBulk(*first)) std::swap(first, second);
            SetPair(*first, *second);
        }
    }
    // Bullet's dispatcher does not ask for these.
    btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                   btManifoldResult*) override {
        return 1;
    }
    void getAllContactManifolds(btManifoldArray&) override {}

    PairContacts& GetPair() { return m_Pair; }

    void FindContacts(btScalar timeStep) {
        const PairContacts::Side &first = m_Pair.first, &second = m_Pair.second;
        const Displacement next = GetDisplacement(*first.object, timeStep),
                           otherNext = GetDisplacement(*second.object, timeStep);
        m_OldPoints.clear();
        for (const btPersistentManifold* manifold : m_Manifolds) {
            for (int i = 0; i < manifold->getNumContacts(); ++i) {
                btManifoldPoint& point = m_OldPoints.emplace_back(manifold->getContactPoint(i));
                point.m_positionWorldOnB = second.object->getWorldTransform() * point.m_localPointB;
            }
        }
        s_Finder.Find(*first.convex, first.pose, *second.shape->GetBulletShape(), second.pose, m_Normal,
                      {GetReach(next, otherNext), next, otherNext, m_OldPoints});
        m_Pair.contacts = s_Finder.contacts;
        std::swap(m_Pair.triangles, s_Finder.triangles);
    }

    // Finds whether a trigger and another shape touch after the step, or have met on their way through it.
    void FindTriggerTouch() {
        const btTransform pose = ToBullet(m_Pair.first.shape->GetWorldPose()),
                          otherPose = ToBullet(m_Pair.second.shape->GetWorldPose());
        Displacement next, otherNext;
        // What touched before the step has left if it no longer does.
        const bool hasTouched = std::ranges::any_of(
            m_Pair.contacts, [](const Contact& contact) { return contact.distance <= 0; });
        if (!hasTouched) {
            next = GetWay(pose, m_Pair.first.pose);
            otherNext = GetWay(otherPose, m_Pair.second.pose);
        }
        // It has no old points: what passes through a trigger may leave it on the other side.
        s_Finder.Find(*m_Pair.first.convex, pose, *m_Pair.second.shape->GetBulletShape(), otherPose, m_Normal,
                      {GetReach(next, otherNext), next, otherNext, {}});
        for (Contact& contact : s_Finder.contacts) {
            // What else approaches may still pass the trigger.
            const bool arrives = contact.meeting > 0 || contact.distance < kTouching;
            if (arrives) contact.distance -= contact.approach;
            // What lies flush with a trigger is outside, and rounding must not let it come and go.
            contact.distance += hasTouched ? kTouching / 2 : kTouching;
        }
        m_Pair.contacts = s_Finder.contacts;
        SortContacts();
        ResizeManifolds();
        FillManifolds();
    }

    // Finds the sides from which the shapes touch, and the contacts that stand for each.
    void SortContacts() {
        // Contacts whose normals differ by less than this have to share four points.
        constexpr float kSameSideCosine = 0.95f;
        m_Sides.clear();
        for (std::span<Contact> contacts = m_Pair.contacts; !contacts.empty();) {
            const btVector3 normal = std::ranges::min_element(contacts, {}, &Contact::distance)->normal;
            const std::span<Contact> otherSides =
                std::ranges::partition(contacts, [&](const Contact& contact) {
                    return contact.normal == normal || contact.normal.dot(normal) >= kSameSideCosine;
                });
            const std::span<Contact> side = contacts.first(contacts.size() - otherSides.size());
            // Their normals are NaN.
            if (side.empty()) break;
            m_Sides.push_back(ReduceContacts(side, m_OldPoints));
            contacts = otherSides;
        }
    }

    // Pairs do this one after the other: the solver takes the manifolds in the order in which they were made.
    void ResizeManifolds() {
        while (m_Manifolds.size() < m_Sides.size())
            m_Manifolds.push_back(m_dispatcher->getNewManifold(m_Pair.first.object, m_Pair.second.object));
        for (; m_Manifolds.size() > m_Sides.size(); m_Manifolds.pop_back())
            m_dispatcher->releaseManifold(m_Manifolds.back());
    }

    // Hands the contacts of the step to the solver.
    void FillManifolds() {
        for (size_t i = 0; i < m_Sides.size(); ++i) {
            m_Manifolds[i]->clearManifold();
            for (const Contact& contact : m_Sides[i])
                AddPoint(*m_Manifolds[i], contact, m_OldPoints, *m_Pair.first.shape, *m_Pair.second.shape);
        }
    }

 private:
    void CollideChildren(const btCollisionObjectWrapper& object, const btCollisionObjectWrapper& other,
                         const btDispatcherInfo& info, btManifoldResult* result) {
        const auto& compound = static_cast<const btCompoundShape&>(*object.getCollisionShape());
        const std::vector<int> near = FindNearChildren(object, other, info.m_timeStep);
        std::erase_if(m_Children,
                      [&](const auto& child) { return std::ranges::count(near, child.first) == 0; });
        for (const int index : near) {
            const btTransform childPose = object.getWorldTransform() * compound.getChildTransform(index);
            const btCollisionObjectWrapper child(&object, compound.getChildShape(index),
                                                 object.getCollisionObject(), childPose, -1, index);
            std::unique_ptr<PairAlgorithm>& algorithm = m_Children[index];
            if (!algorithm) algorithm.reset(new PairAlgorithm({m_dispatcher, 0}));
            algorithm->processCollision(&child, &other, info, result);
        }
    }

    void SetPair(const btCollisionObjectWrapper& first, const btCollisionObjectWrapper& second) {
        const Solid* solid = FindSolid(first);
        if (!solid) return;
        const btCollisionShape& shape = *second.getCollisionShape();
        const Solid* other = shape.isConvex() ? static_cast<const Solid*>(&shape) : nullptr;
        m_Pair.first = {first.getCollisionObject(), &GetShape(first), solid, first.getWorldTransform()};
        m_Pair.second = {second.getCollisionObject(), &GetShape(second), other, second.getWorldTransform()};
        const bool hasTrigger = m_Pair.first.shape->IsTrigger() || m_Pair.second.shape->IsTrigger();
        (hasTrigger ? s_TriggerPairs : s_SolidPairs).push_back(this);
    }

    // Those of a compound that are near the other shape, by index.
    std::map<int, std::unique_ptr<PairAlgorithm>> m_Children;
    // In the last step that brought the shapes near each other.
    PairContacts m_Pair;
    std::vector<btManifoldPoint> m_OldPoints;
    // The contacts of each side from which the solid touches, and their manifolds.
    std::vector<std::span<Contact>> m_Sides;
    std::vector<btPersistentManifold*> m_Manifolds;
    // Between two solids, that of the last step, or zero.
    btVector3 m_Normal{0, 0, 0};
};

struct AlgorithmFactory final : btCollisionAlgorithmCreateFunc {
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper*,
                                                   const btCollisionObjectWrapper*) override {
        return new PairAlgorithm(info);
    }
};

}  // namespace

static void ForSolidPairs(const auto& call) {
    constexpr float kUsualTime = 4e-7f;  // in seconds, for a pair
    ParallelFor(s_SolidPairs.size(), kUsualTime * static_cast<float>(s_SolidPairs.size()),
                [&](size_t i) { call(*s_SolidPairs[i]); });
}

void FindContacts(btScalar timeStep) {
    ForSolidPairs([&](PairAlgorithm& algorithm) { algorithm.FindContacts(timeStep); });
}

void KeepContacts(btDispatcher& dispatcher) {
    std::vector<PairContacts*> pairs;
    for (PairAlgorithm* algorithm : s_SolidPairs) {
        PairContacts& pair = algorithm->GetPair();
        if (dispatcher.needsResponse(pair.first.object, pair.second.object)) pairs.push_back(&pair);
    }
    CorrectInnerEdges(pairs);
    ForSolidPairs([](PairAlgorithm& algorithm) { algorithm.SortContacts(); });
    for (PairAlgorithm* algorithm : s_SolidPairs) algorithm->ResizeManifolds();
    ForSolidPairs([](PairAlgorithm& algorithm) { algorithm.FillManifolds(); });
    s_SolidPairs.clear();
}

void FindTriggerTouches() {
    for (PairAlgorithm* algorithm : s_TriggerPairs) algorithm->FindTriggerTouch();
    s_TriggerPairs.clear();
}

void RegisterPairAlgorithm(btCollisionDispatcher& dispatcher) {
    static AlgorithmFactory factory;
    constexpr int kTypes[] = {CUSTOM_CONVEX_SHAPE_TYPE, TRIANGLE_MESH_SHAPE_PROXYTYPE,
                              FAST_CONCAVE_MESH_PROXYTYPE, COMPOUND_SHAPE_PROXYTYPE};
    for (const int a : kTypes)
        for (const int b : kTypes) dispatcher.registerCollisionCreateFunc(a, b, &factory);
}

}  // namespace PhysicsKit
