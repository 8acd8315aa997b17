#include "Runtime/Dynamics/Kit/RaycastGeometry.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <span>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/Solid.h"
#include "Runtime/Dynamics/Kit/HeightField.h"

namespace PhysicsKit {

// In metres. A ray that passes a side of a solid this closely hits it, so that none slips between two tiles:
// where they meet is rounded.
constexpr float kSeamWidth = 0.0001f;

static bool RaycastFaces(std::span<const Face> faces, const Ray& ray, float distance, GeometryHit& hit) {
    float enter = 0, exit = distance;
    const Face* entered = nullptr;
    const btVector3 origin = ToBullet(ray.origin), direction = ToBullet(ray.direction);
    for (const Face& face : faces) {
        const float above = face.normal.dot(origin - face.outline[0]);
        const float approach = -face.normal.dot(direction);
        if (approach <= 0) {
            if (above > kSeamWidth) return false;
            if (approach < 0) exit = std::min(exit, (above - kSeamWidth) / approach);
        } else if (above >= 0 && above / approach >= enter) {
            enter = above / approach;
            entered = &face;
        }
    }
    if (!entered || enter > exit) return false;
    hit.distance = enter;
    hit.normal = FromBullet(entered->normal);
    return true;
}

// Finds where a ray enters a sphere or, with vectors projected along an axis, an infinite cylinder.
static bool EnterRound(const Vector3f& origin, const Vector3f& direction, float radius, float& distance) {
    const float squaredSpeed = SqrMagnitude(direction);
    if (!(squaredSpeed > 0)) return false;
    // Measures from the ray's closest point to the centre, to keep precision.
    const float nearest = -Dot(origin, direction) / squaredSpeed;
    const float depth = radius * radius - SqrMagnitude(origin + direction * nearest);
    if (depth < 0) return false;
    distance = nearest - std::sqrt(depth / squaredSpeed);
    return distance >= 0;
}

static bool RaycastCapsule(float radius, float height, const Ray& ray, float distance, GeometryHit& hit) {
    const float halfHeight = height / 2;
    // A ray that starts inside does not hit.
    const float nearestY = std::clamp(ray.origin.y, -halfHeight, halfHeight);
    if (SqrMagnitude(ray.origin - Vector3f{0, nearestY, 0}) < radius * radius) return false;

    const auto acceptSide = [&](float along) {
        return std::abs(ray.origin.y + ray.direction.y * along) <= halfHeight;
    };
    const auto flatten = [](const Vector3f& v) { return Vector3f{v.x, 0, v.z}; };
    float nearest = std::numeric_limits<float>::infinity(), along = 0;
    if (EnterRound(flatten(ray.origin), flatten(ray.direction), radius, along) && acceptSide(along))
        nearest = along;
    for (const float y : {halfHeight, -halfHeight})
        if (EnterRound(ray.origin - Vector3f{0, y, 0}, ray.direction, radius, along))
            nearest = std::min(nearest, along);
    if (!(nearest <= distance)) return false;

    const Vector3f point = ray.origin + ray.direction * nearest;
    hit.distance = nearest;
    hit.normal = NormalizeVector3fSafe(point - Vector3f{0, std::clamp(point.y, -halfHeight, halfHeight), 0});
    return true;
}

namespace {

struct TriangleRay final : btTriangleRaycastCallback {
    TriangleRay(const btVector3& from, const btVector3& to, bool hitsBacks)
        : btTriangleRaycastCallback(from, to, hitsBacks ? kF_None : kF_FilterBackfaces) {}

    btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int triangleIndex) override {
        normal = hitNormal;
        triangle = triangleIndex;
        return fraction;
    }

    btVector3 normal;
    int triangle = -1;
};

}  // namespace

static bool RaycastTriangles(const btCollisionShape& shape, const Ray& ray, float distance, GeometryHit& hit,
                             bool hitsBacks) {
    const btVector3 from = ToBullet(ray.origin), to = from + ToBullet(ray.direction) * distance;
    TriangleRay result(from, to, hitsBacks);
    // The ray cast only reads the tree, but is not declared const.
    auto& mesh = const_cast<btBvhTriangleMeshShape&>(static_cast<const btBvhTriangleMeshShape&>(shape));
    mesh.performRaycast(&result, from, to);
    if (result.triangle < 0) return false;
    hit.distance = distance * result.m_hitFraction;
    hit.normal = NormalizeVector3fSafe(FromBullet(result.normal));
    hit.triangle = static_cast<uint32_t>(result.triangle);
    return true;
}

bool RaycastGeometry(const Shape& shape, const Ray& ray, float distance, GeometryHit& hit, bool hitsBacks) {
    const Geometry& geometry = shape.GetGeometry();
    if (const auto* sphere = std::get_if<SphereGeometry>(&geometry))
        return RaycastCapsule(sphere->radius, 0, ray, distance, hit);
    if (const auto* capsule = std::get_if<CapsuleGeometry>(&geometry))
        return RaycastCapsule(capsule->radius, capsule->height, ray, distance, hit);
    const btCollisionShape* solid = shape.GetBulletShape();
    if (!solid) return false;
    if (solid->isConvex())
        return RaycastFaces(static_cast<const Solid*>(solid)->GetFaces(), ray, distance, hit);
    // A surface on which the ray begins or ends would be left out.
    const float margin = hitsBacks ? 0 : kSeamWidth, length = distance + 2 * margin;
    const Ray longer{ray.origin - ray.direction * margin, ray.direction};
    const auto* ground = std::get_if<HeightFieldGeometry>(&geometry);
    const bool isHit = ground ? ground->field->Raycast(longer, length, hit)
                              : RaycastTriangles(*solid, longer, length, hit, hitsBacks);
    hit.distance = std::clamp(hit.distance - margin, 0.0f, distance);
    return isHit;
}

}  // namespace PhysicsKit
