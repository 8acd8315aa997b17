#include "Runtime/Dynamics/Kit/BoxPart.h"

#include <LinearMath/btAabbUtil2.h>

#include <algorithm>

namespace PhysicsKit {

BoxPart::BoxPart(const btBoxShape& box, const btTransform& boxPose, const btVector3& min,
                 const btVector3& max)
    : shape(box.getHalfExtentsWithMargin()), pose(boxPose) {
    const btVector3 whole = box.getHalfExtentsWithMargin();
    btVector3 localMin, localMax;
    btTransformAabb(min, max, 0, boxPose.inverse(), localMin, localMax);
    // What has sunk into the box must still be nearer to one of its faces than to a cut.
    const btVector3 size = localMax - localMin;
    const float margin = 2 * std::max(size[size.maxAxis()], whole[whole.minAxis()]);
    btVector3 center(0, 0, 0), halfExtents = whole;
    for (int axis = 0; axis < 3; ++axis) {
        const float low = std::max(localMin[axis] - margin, -whole[axis]);
        const float high = std::min(localMax[axis] + margin, whole[axis]);
        if (!(low < high)) continue;
        center[axis] = (low + high) / 2;
        halfExtents[axis] = (high - low) / 2;
    }
    if (halfExtents != whole) {
        shape = btBoxShape(halfExtents);
        pose.setOrigin(boxPose * center);
    }
    shape.setMargin(0);
}

}  // namespace PhysicsKit
