#pragma once

// Included by the sources of this folder only.

#include <BulletCollision/CollisionShapes/btBoxShape.h>

namespace PhysicsKit {

// The part of a box that lies around some bounds in world space, with sharp edges. Bullet's search for the
// distance loses its precision between a long box and a small shape.
struct BoxPart {
    BoxPart(const btBoxShape& box, const btTransform& boxPose, const btVector3& min, const btVector3& max);

    btBoxShape shape;
    btTransform pose;
};

}  // namespace PhysicsKit
