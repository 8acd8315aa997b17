#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>

namespace PhysicsKit {

// Contacts keep these in fields that only Bullet's own solvers would use otherwise.

// The share of the step after which the shapes meet; 0 for those that were near from the start.
inline float& GetMeeting(btManifoldPoint& point) {
    return point.m_contactMotion1;
}
// How deep the shapes may rest in each other, in metres.
inline float& GetAllowedDepth(btManifoldPoint& point) {
    return point.m_contactMotion2;
}
// How much of that depth they may use in this step.
inline float& GetReachedDepth(btManifoldPoint& point) {
    return point.m_contactERP;
}
// The normal impulse with which the solver begins the next step.
inline float& GetStartingImpulse(btManifoldPoint& point) {
    return point.m_prevRHS;
}

}  // namespace PhysicsKit
