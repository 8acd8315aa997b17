// Ray casts, overlap tests and sweeps. Each asks the broadphase for candidates and tests their shapes one by
// one.

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <LinearMath/btAabbUtil2.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Companions.h"
#include "Runtime/Dynamics/Kit/Contacts/ContactFinder.h"
#include "Runtime/Dynamics/Kit/HeightField.h"
#include "Runtime/Dynamics/Kit/RaycastGeometry.h"
#include "Runtime/Dynamics/Kit/World.h"
#include "Runtime/Math/Intersection.h"
#include "Runtime/Utilities/Report.h"

namespace PhysicsKit {

// In metres. Bullet's ray tests lose precision on longer rays.
constexpr float kLongestRay = 1000000;
// In metres. A ray that only grazes a shape's bounds may hit the shape.
constexpr float kBoundsMargin = 0.01f;

// Visits the object's shape or its compound's children.
template <class Visit>
static void VisitShapes(const btCollisionObject& object, Visit visit) {
    const btCollisionShape* shape = object.getCollisionShape();
    if (!shape->isCompound()) return visit(*static_cast<Shape*>(shape->getUserPointer()));
    const auto* compound = static_cast<const btCompoundShape*>(shape);
    for (int i = 0; i < compound->getNumChildShapes(); ++i)
        visit(*static_cast<Shape*>(compound->getChildShape(i)->getUserPointer()));
}

// Leaves out the children whose bounds are outside a box: a ship may have hundreds.
template <class Visit>
static void VisitShapes(btCollisionObject& object, const btVector3& min, const btVector3& max, Visit visit) {
    if (!object.getCollisionShape()->isCompound()) return VisitShapes(object, visit);
    auto* compound = static_cast<btCompoundShape*>(object.getCollisionShape());
    btVector3 localMin, localMax;
    btTransformAabb(min, max, 0, object.getWorldTransform().inverse(), localMin, localMax);
    const btDbvtVolume box = btDbvtVolume::FromMM(localMin, localMax);
    for (int i = 0; i < compound->getNumChildShapes(); ++i)
        if (Intersect(compound->getChildList()[i].m_node->volume, box))
            visit(*static_cast<Shape*>(compound->getChildShape(i)->getUserPointer()));
}

static bool IsInLayers(const Shape& shape, uint32_t layerMask) {
    return (layerMask >> (shape.GetLayer() & 31) & 1) != 0;
}

static bool MayHit(const RayQuery& query, const Shape& shape) {
    if (!IsInLayers(shape, query.layerMask) || (shape.IsTrigger() && !query.hitsTriggers)) return false;
    if (!query.hitsDynamic && shape.GetActor().IsDynamic()) return false;
    if (!query.caster) return true;
    const Actor &own = query.caster->GetActor(), &other = shape.GetActor();
    return &own != &other && !shape.IsTrigger() && own.GetDetectsCollisions() &&
           other.GetDetectsCollisions() && Shape::MayCollide(*query.caster, shape) &&
           !AreCompanions(own, other);
}

bool Scene::RaycastShape(const Shape& shape, const Ray& ray, float distance, RayHit& hit,
                         bool hitsBacks) const {
    // Clips the ray to the shape's bounds, to keep precision.
    AABB bounds = shape.GetBounds();
    bounds.m_Extent += Vector3f::one * kBoundsMargin;
    float enter = 0, exit = 0;
    if (!IntersectRayAABB(ray, bounds, enter, exit)) return false;
    enter = std::max(enter, 0.0f);
    exit = std::min(exit, std::min(distance, kLongestRay));
    if (!(exit > enter)) return false;

    const Pose pose = shape.GetWorldPose();
    const Ray nearRay{pose.InverseTransformPoint(ray.origin + ray.direction * enter),
                      QuaternionRotateVector(QuaternionInverse(pose.rotation), ray.direction)};
    GeometryHit found;
    if (!RaycastGeometry(shape, nearRay, exit - enter, found, hitsBacks)) return false;
    hit = {};
    hit.shape = const_cast<Shape*>(&shape);
    hit.distance = enter + found.distance;
    hit.point = ray.origin + ray.direction * hit.distance;
    hit.normal = QuaternionRotateVector(pose.rotation, found.normal);
    hit.triangle = found.triangle;
    if (const MeshGeometry* mesh = std::get_if<MeshGeometry>(&shape.GetGeometry()))
        mesh->mesh->GetBarycentric(hit.triangle, pose.InverseTransformPoint(hit.point), hit.u, hit.v);
    return true;
}

namespace {

// Collects the objects whose bounds overlap a box.
struct BoxCollector : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
        candidates.push_back(static_cast<btCollisionObject*>(proxy->m_clientObject));
        return true;
    }
    std::vector<btCollisionObject*> candidates;
};

// Collects the objects whose bounds a ray meets.
struct RayCollector : btBroadphaseRayCallback {
    struct Candidate {
        const btCollisionObject* object;
        // Where the ray enters the bounds, in metres.
        float enter;
    };

    RayCollector(const btVector3& origin, const btVector3& direction, float length) : from(origin) {
        for (int axis = 0; axis < 3; ++axis) {
            m_rayDirectionInverse[axis] = direction[axis] == 0 ? BT_LARGE_FLOAT : 1 / direction[axis];
            m_signs[axis] = m_rayDirectionInverse[axis] < 0;
        }
        m_lambda_max = length;
    }
    bool process(const btBroadphaseProxy* proxy) override {
        const btVector3 margin(kBoundsMargin, kBoundsMargin, kBoundsMargin);
        const btVector3 bounds[] = {proxy->m_aabbMin - margin, proxy->m_aabbMax + margin};
        float enter = 0;
        if (btRayAabb2(from, m_rayDirectionInverse, m_signs, bounds, enter, 0, m_lambda_max))
            candidates.push_back({static_cast<const btCollisionObject*>(proxy->m_clientObject), enter});
        return true;
    }

    btVector3 from;
    std::vector<Candidate> candidates;
};

}  // namespace

// Passes each hit to the visitor, which returns the distance up to which further hits matter.
template <class Visit>
void Scene::VisitAlongRay(const RayQuery& query, Visit visit) const {
    if (!(query.distance > 0)) {
        // In a pause, a bullet looks no distance ahead.
        if (query.distance != 0) ReportError("A ray needs a distance greater than 0.");
        return;
    }
    float reach = std::min(query.distance, kLongestRay);
    const btVector3 from = ToBullet(query.ray.origin), direction = ToBullet(query.ray.direction);
    RayCollector collector(from, direction, reach);
    GetCurrentWorld().broadphase.rayTest(from, from + direction * reach, collector);
    // Of things that lie in one place, a ray always hits the same one.
    std::ranges::sort(collector.candidates, {}, [](const RayCollector::Candidate& candidate) {
        return std::pair(candidate.enter,
                         static_cast<Actor*>(candidate.object->getUserPointer())->GetNumber());
    });
    for (const auto& [object, enter] : collector.candidates) {
        if (enter > reach) return;
        VisitShapes(*object, [&](const Shape& shape) {
            RayHit hit;
            if (MayHit(query, shape) && RaycastShape(shape, query.ray, reach, hit, query.hitsBacks))
                reach = visit(hit);
        });
    }
}

bool Scene::Raycast(const RayQuery& query, RayHit& nearest) const {
    bool isHit = false;
    VisitAlongRay(query, [&](const RayHit& hit) {
        nearest = hit;
        isHit = true;
        return hit.distance;
    });
    return isHit;
}

void Scene::RaycastAll(const RayQuery& query, std::vector<RayHit>& hits) const {
    hits.clear();
    VisitAlongRay(query, [&](const RayHit& hit) {
        hits.push_back(hit);
        return query.distance;
    });
}

static std::vector<Contact> FindContacts(const Solid& solid, const btTransform& pose, const Shape& shape) {
    ContactFinder finder;
    btVector3 normal(0, 0, 0);
    finder.Find(solid, pose, *shape.GetBulletShape(), ToBullet(shape.GetWorldPose()), normal);
    return finder.contacts;
}

void Scene::FindOverlaps(const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask,
                         std::vector<Shape*>& shapes) const {
    shapes.clear();
    if (!IsFinite(start) || !IsFinite(end) || !(radius >= 0) || !std::isfinite(radius)) return;
    const Solid capsule(Solid::MakeLine(Magnitude(end - start)), radius);
    const btTransform pose =
        ToBullet(Pose{(start + end) * 0.5f, QuaternionFromToRotationSafe(Vector3f::yAxis, end - start)});
    btVector3 min, max;
    capsule.getAabb(pose, min, max);
    BoxCollector collector;
    GetCurrentWorld().broadphase.aabbTest(min, max, collector);
    for (btCollisionObject* object : collector.candidates)
        VisitShapes(*object, min, max, [&](Shape& shape) {
            const bool isFound = IsInLayers(shape, layerMask) && !FindContacts(capsule, pose, shape).empty();
            if (isFound) shapes.push_back(&shape);
        });
}

bool Scene::OverlapsAny(const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask) const {
    std::vector<Shape*> shapes;
    FindOverlaps(start, end, radius, layerMask, shapes);
    return !shapes.empty();
}

std::vector<Actor*> Scene::FindMoving(const AABB& box) const {
    BoxCollector collector;
    GetCurrentWorld().broadphase.FindMoving(ToBullet(box.GetMin()), ToBullet(box.GetMax()), collector);
    std::vector<Actor*> actors;
    for (const btCollisionObject* object : collector.candidates)
        if (object->hasContactResponse()) actors.push_back(static_cast<Actor*>(object->getUserPointer()));
    return actors;
}

// Visits the solids within a box that the shape may collide with.
template <class Visit>
static void VisitObstacles(btBroadphaseInterface& broadphase, const Shape& shape, const btVector3& min,
                           const btVector3& max, const ShapeFilter& filter, Visit visit) {
    BoxCollector collector;
    broadphase.aabbTest(min, max, collector);
    for (btCollisionObject* object : collector.candidates) {
        const Actor& actor = *static_cast<Actor*>(object->getUserPointer());
        if (&actor == &shape.GetActor() || !object->hasContactResponse() || !actor.GetDetectsCollisions())
            continue;
        VisitShapes(*object, min, max, [&](Shape& obstacle) {
            if (Shape::MayCollide(shape, obstacle) && filter(obstacle)) visit(obstacle);
        });
    }
}

// A height field offers all triangles in the bounds of a sweep, and coarser ones if those are many. A long
// way over it is therefore swept in pieces.
static float CountSweepPieces(const Shape& shape, const Shape& obstacle, const Vector3f& displacement) {
    constexpr float kCellsInPiece = 16;
    constexpr float kMaxPieces = 256;
    const auto* ground = std::get_if<HeightFieldGeometry>(&obstacle.GetGeometry());
    if (!ground) return 1;
    const Vector3f& spacing = ground->field->GetSpacing();
    const float length =
        std::max(kCellsInPiece * std::min(spacing.x, spacing.z), 2 * shape.GetBounds().m_Extent.x);
    return 1 + std::floor(std::fmin(std::hypot(displacement.x, displacement.z) / length, kMaxPieces));
}

// Visits the solids that a shape consists of, within some bounds in the world.
template <class Visit>
static void VisitSolids(const Shape& shape, const btVector3& min, const btVector3& max, Visit visit) {
    const btTransform pose = ToBullet(shape.GetWorldPose());
    if (shape.GetBulletShape()->isConvex()) {
        visit(PlacedSolid{static_cast<const Solid&>(*shape.GetBulletShape()), pose});
        return;
    }
    struct Callback final : btTriangleCallback {
        Callback(Visit& v, const btTransform& p) : visit(v), pose(p) {}
        void processTriangle(btVector3* corners, int, int) override {
            const Solid triangle({{{0, 0, 0}, {corners[0], corners[1], corners[2]}}});
            visit(PlacedSolid{triangle, pose});
        }
        Visit& visit;
        const btTransform& pose;
    } callback(visit, pose);
    btVector3 localMin, localMax;
    btTransformAabb(min, max, 0, pose.inverse(), localMin, localMax);
    static_cast<const btConcaveShape&>(*shape.GetBulletShape())
        .processAllTriangles(&callback, localMin, localMax);
}

// Returns the fraction of the way after which a solid meets another, or the limit.
static float Advance(PlacedSolid solid, const btVector3& way, const PlacedSolid& obstacle, float limit,
                     Separation& touch) {
    // A solid that starts in touch with a surface may move along it, though the normal is inexact.
    constexpr float kGrazingSine = 0.05f;
    solid.next.linear = way * limit;
    touch = FindSeparation(solid, obstacle);
    const float share = FindMeeting(solid, obstacle, touch);
    const btVector3 left = solid.next.linear * (1 - share);
    const float tolerance = share > 0 ? 0 : kGrazingSine * left.length();
    return -touch.normal.dot(left) <= std::max(touch.distance, tolerance) ? limit : share * limit;
}

bool Scene::Sweep(const Shape& shape, const Vector3f& position, const Vector3f& displacement,
                  const ShapeFilter& filter, SweepHit& hit) const {
    const auto& solid = static_cast<const Solid&>(*shape.GetBulletShape());
    const auto getBounds = [&](float from, float to, btVector3& min, btVector3& max) {
        btVector3 endMin, endMax;
        solid.getAabb(ToBullet(Pose{position + displacement * from}), min, max);
        solid.getAabb(ToBullet(Pose{position + displacement * to}), endMin, endMax);
        min.setMin(endMin);
        max.setMax(endMax);
    };
    hit = {};
    const auto meet = [&](Shape& obstacle, const PlacedSolid& part) {
        Separation touch;
        const float fraction =
            Advance({solid, ToBullet(Pose{position})}, ToBullet(displacement), part, hit.fraction, touch);
        if (fraction < hit.fraction)
            hit = {&obstacle, FromBullet(touch.point), FromBullet(touch.normal), fraction};
    };
    btVector3 min, max;
    getBounds(0, 1, min, max);
    VisitObstacles(GetCurrentWorld().broadphase, shape, min, max, filter, [&](Shape& obstacle) {
        const float pieces = CountSweepPieces(shape, obstacle, displacement);
        for (float piece = 0; piece < hit.fraction * pieces; ++piece) {
            getBounds(piece / pieces, (piece + 1) / pieces, min, max);
            VisitSolids(obstacle, min, max, [&](const PlacedSolid& part) { meet(obstacle, part); });
        }
    });
    return hit.shape != nullptr;
}

Vector3f Scene::GetWayOut(const Shape& shape, const Vector3f& position, const ShapeFilter& filter) const {
    const auto& solid = static_cast<const Solid&>(*shape.GetBulletShape());
    const btTransform pose = ToBullet(Pose{position});
    btVector3 min, max;
    solid.getAabb(pose, min, max);
    btVector3 wayOut(0, 0, 0);
    btScalar deepest = 0;
    VisitObstacles(GetCurrentWorld().broadphase, shape, min, max, filter, [&](Shape& obstacle) {
        for (const Contact& contact : FindContacts(solid, pose, obstacle)) {
            if (contact.distance >= deepest) continue;
            deepest = contact.distance;
            wayOut = contact.normal * -deepest;
        }
    });
    return FromBullet(wayOut);
}

}  // namespace PhysicsKit
