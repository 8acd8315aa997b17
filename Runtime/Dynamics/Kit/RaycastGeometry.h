#pragma once

#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Shape.h"
#include "Runtime/Math/Ray.h"

namespace PhysicsKit {

struct GeometryHit {
    float distance = 0;
    Vector3f normal;
    // Of a mesh; kNoTriangle for all else.
    uint32_t triangle = kNoTriangle;
};

// A ray in the shape's own space, with a direction of length 1. Only what it enters from outside counts.
bool RaycastGeometry(const Shape& shape, const Ray& ray, float distance, GeometryHit& hit);

}  // namespace PhysicsKit
