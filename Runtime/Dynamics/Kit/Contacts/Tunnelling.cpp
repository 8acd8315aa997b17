#include "Runtime/Dynamics/Kit/Contacts/Tunnelling.h"

#include <algorithm>
#include <vector>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// A shape whose centre moves by less than this share of its inner radius cannot pass a surface unnoticed.
constexpr float kSmallMove = 0.25f;
// A shape that is taken back to one surface may get behind another.
constexpr int kMaxSurfaces = 4;

// Returns where a point that was fixed to the ground before the step is now.
static Vector3f MoveWithGround(const Actor& ground, const Vector3f& point) {
    return point + ground.GetDisplacement(point);
}

// Returns where the centre of the shape may be.
static Vector3f StopAtSurfaces(const Shape& shape, const Vector3f& from, Vector3f to) {
    RayQuery query;
    query.caster = &shape;
    query.hitsDynamic = false;
    for (int i = 0; i < kMaxSurfaces; ++i) {
        query.distance = Magnitude(to - from);
        query.ray = {from, NormalizeVector3fSafe(to - from)};
        RayHit hit;
        if (!(query.distance > 0) || !shape.GetActor().GetScene()->Raycast(query, hit)) return to;
        // A fast lift may be past the start, but has taken the body along.
        const Vector3f start = MoveWithGround(hit.shape->GetActor(), from);
        if (Dot(hit.normal, start - hit.point) < 0) return to;
        to += hit.normal * (shape.GetInnerRadius() - Dot(hit.normal, to - hit.point));
    }
    return from;
}

// The bodies that have to move together, or else their joints would part. If some joint leads to something
// immovable, the others correct themselves.
static std::vector<Body*> FindCompanions(Body& body) {
    std::vector<Body*> companions{&body};
    for (size_t i = 0; i < companions.size(); ++i) {
        for (const Joint* joint : companions[i]->GetJoints()) {
            if (joint->IsBroken()) continue;
            for (const int end : {0, 1}) {
                Body* other = joint->GetEnd(end).body;
                if (!other || !other->IsDynamic()) return {&body};
                if (std::ranges::find(companions, other) == companions.end()) companions.push_back(other);
            }
        }
    }
    return companions;
}

void PreventTunnelling(Body& body, const Pose& poseBeforeStep) {
    const Pose pose = body.GetPose();
    for (const std::unique_ptr<Shape>& shape : body.GetShapes()) {
        if (shape->IsTrigger() || !shape->GetBulletShape()) continue;
        const Vector3f center = shape->GetPose().TransformPoint(shape->GetCenter());
        const Vector3f from = poseBeforeStep.TransformPoint(center), to = pose.TransformPoint(center);
        const float move = Magnitude(to - from) + shape->TakeDepthInGround();
        if (move < kSmallMove * shape->GetInnerRadius()) continue;
        const Vector3f allowed = StopAtSurfaces(*shape, from, to);
        if (allowed == to) continue;
        for (Body* companion : FindCompanions(body)) {
            const Pose old = companion->GetPose();
            companion->SetPose({old.position + allowed - to, old.rotation});
        }
        return;
    }
}

}  // namespace PhysicsKit
