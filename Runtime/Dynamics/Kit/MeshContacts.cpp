#include "Runtime/Dynamics/Kit/MeshContacts.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionShapes/btConvexShape.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <numeric>
#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/SurfaceContact.h"
#include "Runtime/Math/FloatConversion.h"

namespace PhysicsKit {

// Points within this many metres of a plane lie in it.
constexpr float kPlaneTolerance = 0.002f;
constexpr float kSameNormalCosine = 0.9999f;
// In metres per second. A slower solid gathers enough points over a few steps, and rests better on those.
constexpr float kRestingSpeed = 0.5f;
// In metres. Bullet merges the points within a distance that grows with the solid, a fiftieth of its radius.
// Where that spans whole triangles, each point is dragged along to the next, and no solid gathers enough.
constexpr float kLongMergeDistance = 0.1f;
// The corners of a solid are its extreme points in this many directions, which lean away from the normal by
// this slope.
constexpr int kCornerDirections = 8;
constexpr float kCornerSlope = 0.2f;

static std::span<const btManifoldPoint> GetPoints(const btPersistentManifold& manifold) {
    return {&manifold.getContactPoint(0), static_cast<size_t>(manifold.getNumContacts())};
}

static bool IsInPlane(const btManifoldPoint& point, const btVector3& origin, const btVector3& normal) {
    return btFabs(normal.dot(point.getPositionWorldOnB() - origin)) < kPlaneTolerance;
}

static bool HaveSameNormal(const btManifoldPoint& a, const btManifoldPoint& b) {
    return a.m_normalWorldOnB.dot(b.m_normalWorldOnB) >= kSameNormalCosine;
}

// A solid that has sunk into one triangle also touches the edges of the flat neighbours, with slanted normals
// that would deflect it. Such a contact lies in the plane of a deeper one.
static void RemoveInnerEdgeContacts(btPersistentManifold& manifold) {
    for (int i = manifold.getNumContacts() - 1; i >= 0; --i) {
        const btManifoldPoint& point = manifold.getContactPoint(i);
        const auto hidesPoint = [&](const btManifoldPoint& other) {
            return other.getDistance() < point.getDistance() && !HaveSameNormal(point, other) &&
                   IsInPlane(point, other.getPositionWorldOnB(), other.m_normalWorldOnB);
        };
        if (std::ranges::any_of(GetPoints(manifold), hidesPoint)) manifold.removeContactPoint(i);
    }
}

static bool IsResting(const btPersistentManifold& manifold) {
    return std::ranges::all_of(GetPoints(manifold), [&](const btManifoldPoint& point) {
        return HaveSameNormal(point, manifold.getContactPoint(0)) &&
               GetRelativeVelocity(point, *manifold.getBody0(), *manifold.getBody1()).length() <
                   kRestingSpeed;
    });
}

// A triangle mesh meets another as its hull.
static const btConvexShape& GetConvexShape(const Shape& solid) {
    const btCollisionShape* shape = solid.GetBulletShape();
    if (!shape->isConvex()) shape = std::get<MeshGeometry>(solid.GetGeometry()).mesh->GetHullShape();
    return static_cast<const btConvexShape&>(*shape);
}

// Finds the surface that lies at a point, as seen along a direction.
static bool FindSurface(const Shape& mesh, const btVector3& point, const btVector3& direction, RayHit& hit) {
    const Ray ray{FromBullet(point - direction * kPlaneTolerance), FromBullet(direction)};
    return mesh.GetActor().GetScene()->RaycastShape(mesh, ray, 2 * kPlaneTolerance, hit);
}

// The points of the solid that reach furthest against the normal.
static std::vector<btVector3> FindCorners(const Shape& solid, const btVector3& normal) {
    const btConvexShape& convex = GetConvexShape(solid);
    const btTransform transform = ToBullet(solid.GetWorldPose());
    btVector3 u, v;
    btPlaneSpace1(normal, u, v);
    std::vector<btVector3> corners;
    for (int i = 0; i < kCornerDirections; ++i) {
        const float angle = 2 * kPI * static_cast<float>(i) / kCornerDirections;
        const btVector3 direction = (u * btCos(angle) + v * btSin(angle)) * kCornerSlope - normal;
        const btVector3 core = convex.localGetSupportingVertexWithoutMargin(direction * transform.getBasis());
        const btVector3 corner = transform * core - normal * convex.getMargin();
        if (std::ranges::find(corners, corner) == corners.end()) corners.push_back(corner);
    }
    return corners;
}

static btVector3 GetMiddle(const std::vector<btVector3>& points) {
    return std::accumulate(points.begin(), points.end(), btVector3(0, 0, 0)) /
           static_cast<float>(points.size());
}

// A point close to the outline adds no support, and would take a corner's place among the four contacts.
static bool LiesWellOutside(const btVector3& point, const std::vector<btVector3>& outline) {
    // A share of the point's distance from the outline's middle.
    constexpr float kMinLead = 0.25f;
    const btVector3 outwards = point - GetMiddle(outline);
    return std::ranges::all_of(outline, [&](const btVector3& corner) {
        return outwards.dot(point - corner) > kMinLead * outwards.length2();
    });
}

// Moves the corners that overhang the mesh's flat part back to its rim, each towards the nearest corner that
// doesn't, or towards their middle if all do. The result is empty if that overhangs too.
static std::vector<btVector3> ClipToSurface(const std::vector<btVector3>& corners,
                                            std::span<const btManifoldPoint> contacts, const Shape& mesh,
                                            const btVector3& origin, const btVector3& normal) {
    constexpr int kBisections = 6;
    const auto isSupported = [&](const btVector3& point) {
        RayHit hit;
        return FindSurface(mesh, point - normal * normal.dot(point - origin), -normal, hit);
    };
    std::vector<btVector3> supported, overhanging;
    for (const btVector3& corner : corners) (isSupported(corner) ? supported : overhanging).push_back(corner);
    std::vector<btVector3> clipped = supported;
    if (supported.empty()) {
        const btVector3 middle = GetMiddle(corners);
        if (!isSupported(middle)) return {};
        supported.push_back(middle);
    }
    for (btVector3 outside : overhanging) {
        btVector3 inside =
            std::ranges::min(supported, {}, [&](const btVector3& p) { return p.distance2(outside); });
        for (int i = 0; i < kBisections; ++i) {
            const btVector3 middle = (inside + outside) / 2;
            (isSupported(middle) ? inside : outside) = middle;
        }
        clipped.push_back(inside);
    }
    // The surface may have gaps, and the search for its rim misses what lies beyond them.
    if (overhanging.empty()) return clipped;
    const std::vector<btVector3> outline = clipped;
    for (const btManifoldPoint& contact : contacts)
        if (LiesWellOutside(contact.getPositionWorldOnA(), outline))
            clipped.push_back(contact.getPositionWorldOnA());
    return clipped;
}

// Where a solid touches only one plane of the mesh, its lowest corners replace Bullet's points. Those lie
// anywhere, so that a solid that lands flat would spin, and one that slides would trip.
static bool PlaceContactsAtCorners(btPersistentManifold& manifold, const Shape& solid, const Shape& mesh) {
    const std::span points = GetPoints(manifold);
    const btManifoldPoint deepest = std::ranges::min(points, {}, &btManifoldPoint::getDistance);
    const btVector3& origin = deepest.getPositionWorldOnB();
    const btVector3 fromCenter = origin - ToBullet(solid.GetBounds().m_Center);
    RayHit hit;
    if (fromCenter.fuzzyZero() || !FindSurface(mesh, origin, fromCenter.normalized(), hit)) return false;
    const btVector3 normal = ToBullet(hit.normal) * (fromCenter.dot(ToBullet(hit.normal)) < 0 ? 1.0f : -1.0f);
    float impulse = 0;
    for (const btManifoldPoint& point : points) {
        if (!IsInPlane(point, origin, normal)) return false;
        impulse += point.getAppliedImpulse();
    }

    btPersistentManifold corrected = manifold;
    corrected.clearManifold();
    const float reach = manifold.getContactBreakingThreshold();
    // The corners at one end of a long, narrow solid must not be merged, or it would rock.
    corrected.setContactBreakingThreshold(std::min(reach, kLongMergeDistance));
    for (const btVector3& corner : ClipToSurface(FindCorners(solid, normal), points, mesh, origin, normal)) {
        btManifoldPoint point = deepest;
        point.m_distance1 = normal.dot(corner - origin);
        point.m_normalWorldOnB = normal;
        point.m_positionWorldOnA = corner;
        point.m_positionWorldOnB = corner - normal * point.m_distance1;
        point.m_localPointA = manifold.getBody0()->getWorldTransform().invXform(point.m_positionWorldOnA);
        point.m_localPointB = manifold.getBody1()->getWorldTransform().invXform(point.m_positionWorldOnB);
        if (point.m_distance1 > reach || corrected.getCacheEntry(point) >= 0) continue;
        // A corner that is much deeper than any contact has gone round the mesh's rim, or through a hole.
        if (point.m_distance1 < deepest.getDistance() - reach) return false;
        corrected.addManifoldPoint(point);
    }
    if (corrected.getNumContacts() == 0) return false;

    // The solver starts from the impulses of the last step.
    for (int i = 0; i < corrected.getNumContacts(); ++i)
        corrected.getContactPoint(i).m_appliedImpulse =
            impulse / static_cast<float>(corrected.getNumContacts());
    corrected.setContactBreakingThreshold(reach);
    manifold = corrected;
    return true;
}

void CorrectMeshContacts(btPersistentManifold& manifold) {
    // Bullet puts the mesh second.
    if (manifold.getNumContacts() == 0 || manifold.getBody1()->getCollisionShape()->isConvex()) return;
    const auto [solid, mesh] = GetContactShapes(manifold, manifold.getContactPoint(0));
    if (!mesh->GetBulletShape()->isConcave()) return;
    const bool hasCorners = !std::holds_alternative<SphereGeometry>(solid->GetGeometry());
    const bool gathersPoints =
        manifold.getContactBreakingThreshold() < kLongMergeDistance && IsResting(manifold);
    if (hasCorners && !gathersPoints && PlaceContactsAtCorners(manifold, *solid, *mesh)) return;
    RemoveInnerEdgeContacts(manifold);
}

}  // namespace PhysicsKit
