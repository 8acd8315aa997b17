#pragma once

#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/Kit/Shape.h"
#include "Runtime/Math/Ray.h"

namespace PhysicsKit {

struct GeometryHit {
    float distance = 0;
    Vector3f normal;
    // kNoTriangle unless a mesh or a height field was hit.
    uint32_t triangle = kNoTriangle;
};

// Takes a ray in the shape's space with a unit direction. Only entering from outside counts as a hit.
bool RaycastGeometry(const Shape& shape, const Ray& ray, float distance, GeometryHit& hit,
                     bool hitsBacks = false);

}  // namespace PhysicsKit
