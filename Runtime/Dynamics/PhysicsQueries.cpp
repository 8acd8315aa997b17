// The spatial queries of the physics manager.

#include <algorithm>

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Utilities/Report.h"

using PhysicsKit::RayHit;
using PhysicsKit::RayQuery;

RaycastHit ConvertRaycastHit(const RayHit& hit) {
    return {hit.point, hit.normal, hit.triangle, hit.distance, {hit.u, hit.v}, hit.shape->GetCollider()};
}

bool PhysicsManager::Raycast(const Ray& ray, float distance, uint32_t layerMask, RaycastHit& hit,
                             RayTargets targets) const {
    RayHit found;
    const bool hitsTriggers = targets == RayTargets::kAllColliders;
    if (!GetPhysicsScene().Raycast({ray, distance, layerMask, hitsTriggers}, found)) return false;
    hit = ConvertRaycastHit(found);
    return true;
}

std::vector<RaycastHit> PhysicsManager::RaycastAll(const Ray& ray, float distance, uint32_t layerMask) const {
    std::vector<RayHit> found;
    GetPhysicsScene().RaycastAll({ray, distance, layerMask}, found);
    std::vector<RaycastHit> hits(found.size());
    std::transform(found.begin(), found.end(), hits.begin(), ConvertRaycastHit);
    return hits;
}

std::vector<Collider*> PhysicsManager::OverlapSphere(const Vector3f& center, float radius,
                                                     uint32_t layerMask) const {
    std::vector<PhysicsKit::Shape*> shapes;
    GetPhysicsScene().FindOverlaps(center, center, radius, layerMask, shapes);
    std::vector<Collider*> colliders;
    for (const PhysicsKit::Shape* shape : shapes) colliders.push_back(shape->GetCollider());
    return colliders;
}

bool PhysicsManager::CheckCapsule(const Vector3f& start, const Vector3f& end, float radius,
                                  uint32_t layerMask) const {
    return GetPhysicsScene().OverlapsAny(start, end, radius, layerMask);
}

void PhysicsManager::IgnoreCollision(const Collider& a, const Collider& b, bool ignore) {
    if (!a.GetShape() || !b.GetShape()) {
        ReportError(
            "Ignore collision failed. Both colliders need to be activated when calling this IgnoreCollision");
        return;
    }
    PhysicsKit::Shape::SetIgnoresCollision(*a.GetShape(), *b.GetShape(), ignore);
}
