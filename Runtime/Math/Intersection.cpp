#include "Runtime/Math/Intersection.h"

#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Math/Sphere.h"

bool IntersectAABBAABB(const AABB& a, const AABB& b) {
    const Vector3f distance = Abs(b.m_Center - a.m_Center);
    const Vector3f reach = a.m_Extent + b.m_Extent;
    return distance.x < reach.x && distance.y < reach.y && distance.z < reach.z;
}

bool IntersectSphereAABB(const Sphere& sphere, const AABB& box) {
    return AABB::SqrDistance(sphere.center, box) < sphere.radius * sphere.radius;
}

bool IntersectRayAABB(const Ray& ray, const AABB& box, float& tEnter) {
    float tExit;
    return IntersectRayAABB(ray, box, tEnter, tExit);
}

// The slab method. Along an axis on which the ray does not advance, the distances are infinite, or NaN if the
// ray lies in a face; comparisons with NaN leave the interval as it is.
bool IntersectRayAABB(const Ray& ray, const AABB& box, float& tEnter, float& tExit) {
    float tNear = -Vector3f::infinity, tFar = Vector3f::infinity;
    const Vector3f toCenter = box.m_Center - ray.origin;
    for (int axis = 0; axis < 3; ++axis) {
        const float inverse = 1 / ray.direction[axis];
        const float t1 = inverse * (toCenter[axis] + box.m_Extent[axis]);
        const float t2 = inverse * (toCenter[axis] - box.m_Extent[axis]);
        const float nearer = t1 < t2 ? t1 : t2;
        const float farther = t1 < t2 ? t2 : t1;
        if (nearer > tNear) tNear = nearer;
        if (farther < tFar) tFar = farther;
        if (tFar < tNear || tFar < 0) return false;
    }
    tEnter = tNear;
    tExit = tFar;
    return true;
}
