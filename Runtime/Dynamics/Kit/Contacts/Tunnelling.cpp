#include "Runtime/Dynamics/Kit/Contacts/Tunnelling.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

// A shape whose centre moves by less than this share of its inner radius cannot pass a surface unnoticed.
constexpr float kSmallMove = 0.9f;
// A shape that is taken back to one surface may get behind another.
constexpr int kMaxSurfaces = 4;
// In metres, to go on behind a surface.
constexpr float kBehind = 0.001f;

// Whether a shape was just made with its centre right on the surface that a ray has hit. Then the centre may
// begin a little behind, and leaves by the front. What is pressed in from behind does not.
static bool LeavesByFront(const Shape& shape, const Vector3f& from, RayQuery query, const RayHit& hit) {
    constexpr float kOnSurface = 0.05f;  // as a share of the inner radius
    if (!shape.GetActor().IsPlaced() ||
        std::abs(Dot(hit.normal, from - hit.point)) >= kOnSurface * shape.GetInnerRadius())
        return false;
    query.hitsBacks = false;
    RayHit front;
    return !shape.GetActor().GetScene()->Raycast(query, front) || front.distance >= hit.distance + kBehind;
}

// Returns where the centre of the shape may be.
static Vector3f StopAtSurfaces(const Shape& shape, const Vector3f& from, Vector3f to, float deltaTime) {
    const Body& body = static_cast<const Body&>(shape.GetActor());
    const auto wasSlow = [&](const Actor& actor) {
        return Magnitude(actor.GetVelocityBeforeStep()) * deltaTime < kSmallMove * shape.GetInnerRadius();
    };
    RayQuery query;
    query.caster = &shape;
    query.hitsBacks = true;
    // Loose things stop what flies by contacts. These are not foreseen for a body that is struck only now.
    query.hitsDynamic = wasSlow(body) && body.GetJoints().empty();
    Vector3f start = from;
    for (int i = 0; i < kMaxSurfaces; ++i) {
        query.distance = Magnitude(to - start);
        query.ray = {start, NormalizeVector3fSafe(to - start)};
        RayHit hit;
        if (!(query.distance > 0) || !body.GetScene()->Raycast(query, hit)) return to;
        const Actor& other = hit.shape->GetActor();
        // What has come there within the step may be what has struck the body. Joined bodies pass each other.
        const bool isNew = other.IsDynamic() && !wasSlow(other);
        if (isNew || body.IsJoinedTo(other) || LeavesByFront(shape, from, query, hit)) {
            start = hit.point + query.ray.direction * kBehind;
            continue;
        }
        // A fast lift may be past the start, but has taken the body along.
        if (Dot(hit.normal, from + other.GetDisplacement(from) - hit.point) < 0) return to;
        to += hit.normal * (shape.GetInnerRadius() - Dot(hit.normal, to - hit.point));
    }
    return from;
}

void PreventTunnelling(Body& body, const Pose& poseBeforeStep, float deltaTime) {
    const Pose pose = body.GetPose();
    for (const std::unique_ptr<Shape>& shape : body.GetShapes()) {
        if (shape->IsTrigger() || !shape->GetBulletShape()) continue;
        const Vector3f center = shape->GetPose().TransformPoint(shape->GetCenter());
        const Vector3f from = poseBeforeStep.TransformPoint(center), to = pose.TransformPoint(center);
        // What is thin may sink in by turning, and then pass the surface slowly.
        const float move = Magnitude(to - from) + shape->TakeDepthInGround();
        if (move < kSmallMove * shape->GetInnerRadius()) continue;
        const Vector3f allowed = StopAtSurfaces(*shape, from, to, deltaTime);
        if (allowed == to) continue;
        body.SetPose({pose.position + allowed - to, pose.rotation});
        return;
    }
}

}  // namespace PhysicsKit
