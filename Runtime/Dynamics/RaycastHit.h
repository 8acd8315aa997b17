#pragma once

#include <cstdint>

#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

class Collider;
namespace PhysicsKit {
struct RayHit;
}

// Where a ray hit a collider.
struct RaycastHit {
    Vector3f point;
    Vector3f normal;
    // For meshes: the triangle, and in `barycentric` the weights of its second and third corner.
    uint32_t triangleIndex = 0;
    float distance = 0;
    Vector2f barycentric;
    Collider* collider = nullptr;
};

RaycastHit ConvertRaycastHit(const PhysicsKit::RayHit& hit);
