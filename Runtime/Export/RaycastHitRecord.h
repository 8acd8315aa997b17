#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/RaycastHit.h"
#include "Runtime/Mono/ManagedWrapper.h"
#include "Runtime/Mono/ScriptValues.h"

// A RaycastHit as scripts have it: the same fields with the collider's managed counterpart.
struct RaycastHitRecord {
    Vector3f point;
    Vector3f normal;
    uint32_t triangleIndex;
    float distance;
    Vector2f barycentric;
    MonoObject* collider;

    void Set(const RaycastHit& hit) {
        point = hit.point;
        normal = hit.normal;
        triangleIndex = hit.triangleIndex;
        distance = hit.distance;
        barycentric = hit.barycentric;
        SetScriptReference(collider, GetOrCreateManagedWrapper(hit.collider));
    }
};
