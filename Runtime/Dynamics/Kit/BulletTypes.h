#pragma once

// Included by the sources of Kit only.

#include <LinearMath/btTransform.h>

#include "Runtime/Dynamics/Kit/Pose.h"

namespace PhysicsKit {

inline btVector3 ToBullet(const Vector3f& v) {
    return {v.x, v.y, v.z};
}
inline btQuaternion ToBullet(const Quaternionf& q) {
    return {q.x, q.y, q.z, q.w};
}
inline btTransform ToBullet(const Pose& pose) {
    return btTransform(ToBullet(pose.rotation), ToBullet(pose.position));
}

inline Vector3f FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}
inline Quaternionf FromBullet(const btQuaternion& q) {
    return {q.x(), q.y(), q.z(), q.w()};
}
inline Pose FromBullet(const btTransform& transform) {
    return {FromBullet(transform.getOrigin()), FromBullet(transform.getRotation())};
}

}  // namespace PhysicsKit
