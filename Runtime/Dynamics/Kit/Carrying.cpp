#include "Runtime/Dynamics/Kit/Carrying.h"

#include <BulletCollision/BroadphaseCollision/btDispatcher.h>
#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/NarrowPhaseCollision/btPersistentManifold.h>

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Joint.h"
#include "Runtime/Dynamics/Kit/Wheel.h"

namespace PhysicsKit {

// A body stands on surfaces whose normals rise by at least this much, and is pushed by others.
constexpr float kSmallestSlope = 0.6f;
// What stands still stops a body on its way if the way and the surface's normal are nearer than this cosine.
constexpr float kStoppingCosine = 0.5f;
// In metres.
constexpr float kTolerance = 1e-4f;
// Bodies that are wedged in could push each other for ever.
constexpr int kMaxMoves = 8;

constexpr float kNoSupport = -std::numeric_limits<float>::infinity();

namespace {

struct Touch {
    Actor* other;
    // Towards the other.
    Vector3f normal;
};

struct TouchNode {
    std::vector<Touch> touches;
    int moves = 0;
};

using TouchGraph = std::unordered_map<const Actor*, TouchNode>;

}  // namespace

static TouchGraph FindTouches(btDispatcher& dispatcher, const std::vector<Wheel*>& wheels, float jump) {
    TouchGraph graph;
    const auto add = [&](Actor& first, Actor& second, const Vector3f& point, const Vector3f& normal) {
        if (Magnitude(first.GetDisplacement(point) - second.GetDisplacement(point)) > jump) return;
        graph[&first].touches.push_back({&second, normal});
        graph[&second].touches.push_back({&first, -normal});
    };
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        const btCollisionObject &a = *manifold.getBody0(), &b = *manifold.getBody1();
        if (manifold.getNumContacts() == 0 || !dispatcher.needsResponse(&a, &b)) continue;
        const btManifoldPoint& contact = manifold.getContactPoint(0);
        add(*static_cast<Actor*>(b.getUserPointer()), *static_cast<Actor*>(a.getUserPointer()),
            FromBullet(contact.getPositionWorldOnB()), FromBullet(contact.m_normalWorldOnB));
    }
    for (const Wheel* wheel : wheels)
        if (const WheelContact& ground = wheel->GetContact(); ground.shape)
            add(ground.shape->GetActor(), wheel->GetActor(), ground.point, ground.normal);
    return graph;
}

// Returns how far a body still has to go. What has moved along already goes only the rest of the way.
static float GetRest(float distance, const Vector3f& direction, const Vector3f& displacement) {
    return distance -
           std::clamp(Dot(displacement, direction), std::min(distance, 0.0f), std::max(distance, 0.0f));
}

// Returns how far the highest of the surfaces that a body stands on has risen.
static float GetRise(const Actor& body, const std::vector<Touch>& touches, const Vector3f& up) {
    float rise = kNoSupport;
    for (const auto& [support, down] : touches) {
        if (Dot(down, up) > -kSmallestSlope) continue;
        const Vector3f position = body.GetPose().position, displacement = support->GetDisplacement(position);
        const float height = Dot(displacement, up);
        // A slope that moves sideways rises below the body, unless the body moves with it.
        const Vector3f way = displacement - up * height, direction = NormalizeVector3fSafe(way);
        const float slip = GetRest(Magnitude(way), direction, body.GetDisplacement(position));
        // What a wall pushes takes its load along, instead of sliding out below it.
        const Vector3f normal = support->IsDynamic() ? up : -down;
        rise = std::max(rise, height + slip * Dot(direction, normal) / Dot(up, normal));
    }
    return rise;
}

// Returns the bodies that stand on nothing and are connected to the given one.
static std::vector<Body*> FindHanging(const Body& body, TouchGraph& graph, const Vector3f& up) {
    std::vector<Body*> hanging;
    for (const Joint* joint : body.GetJoints()) {
        Body* other = joint->GetOther(body);
        if (other && other->IsDynamic() && !joint->IsBroken() &&
            GetRise(*other, graph[other].touches, up) == kNoSupport)
            hanging.push_back(other);
    }
    return hanging;
}

void CarryBodies(IntrusiveList<Actor>& placed, btDispatcher& dispatcher, const std::vector<Wheel*>& wheels,
                 const Vector3f& gravity, float jump) {
    if (placed.IsEmpty()) return;
    TouchGraph graph = FindTouches(dispatcher, wheels, jump);
    const Vector3f up = NormalizeVector3fSafe(-gravity);
    std::vector<const Actor*> moved;
    for (const Actor& actor : placed) moved.push_back(&actor);
    const auto carry = [&](Body& body, const Vector3f& direction, float distance) {
        const Vector3f displacement = body.GetDisplacement(body.GetPose().position);
        // A body that a script has lifted itself is where it should be.
        if (std::abs(Dot(displacement - body.GetCarriedDisplacement(), up)) > kTolerance) return;
        // What a script has moved against something stays there, or else it would climb every slope.
        distance = GetRest(distance, direction, displacement);
        for (const auto& [other, normal] : graph[&body].touches) {
            const float towards = Dot(normal, direction) * distance;
            if (other->StandsStill() && towards > kStoppingCosine * std::abs(distance)) return;
        }
        if (std::abs(distance) < kTolerance || ++graph[&body].moves > kMaxMoves) return;
        body.Carry(direction * distance);
        moved.push_back(&body);
    };
    for (size_t i = 0; i < moved.size(); ++i) {
        const Actor& actor = *moved[i];
        const Body* carrier = actor.IsDynamic() ? static_cast<const Body*>(&actor) : nullptr;
        const Vector3f carried = carrier ? carrier->GetCarriedDisplacement() : Vector3f::zero;
        const Vector3f pushed = carried - up * Dot(carried, up);
        for (const auto& [other, normal] : graph[&actor].touches) {
            if (!other->IsDynamic()) continue;
            Body& body = static_cast<Body&>(*other);
            const float slope = Dot(normal, up);
            if (slope >= kSmallestSlope) {
                carry(body, up, GetRise(body, graph[&body].touches, up));
                carry(body, NormalizeVector3fSafe(pushed), Magnitude(pushed));
            } else if (slope > -kSmallestSlope) {
                // A player that a script moves does not push whatever its mass is.
                const Vector3f displacement =
                    carrier ? carried : actor.GetDisplacement(body.GetPose().position);
                // A tilted wall that pushed along its normal would lift things over its top.
                const Vector3f sideways = NormalizeVector3f(normal - up * slope);
                carry(body, sideways, std::max(Dot(displacement, normal), 0.0f) / Dot(sideways, normal));
            }
        }
        if (!carrier) continue;
        for (Body* other : FindHanging(*carrier, graph, up)) carry(*other, up, Dot(carried, up));
    }
}

}  // namespace PhysicsKit
