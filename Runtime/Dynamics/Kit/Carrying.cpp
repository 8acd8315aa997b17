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

// What moves faster than this many metres per second was put elsewhere, and leaves behind what it has
// touched.
constexpr float kFastestLift = 30;
// In seconds. Shorter frames allow no shorter ways.
constexpr float kTypicalFrame = 1.0f / 30;
// A body stands on surfaces whose normals rise by at least this much, and is pushed by others.
constexpr float kSmallestSlope = 0.6f;
// Actors that are further apart than this many metres don't touch.
constexpr float kLargestGap = 0.01f;
// In metres.
constexpr float kTolerance = 1e-4f;
// Bounds the time for bodies that push each other in turns.
constexpr int kMaxRounds = 32;

constexpr float kNoSupport = -std::numeric_limits<float>::infinity();

namespace {

// Something that a body stands on, hangs from or is pushed by.
struct Touch {
    // Null for the world.
    Actor* actor;
    Body* body;
    // Towards the body.
    Vector3f normal;
    // How far the actor has been placed along the normal without the body, in metres.
    float way;
};

// How far a body is carried, in metres.
struct Load {
    // As far as the support that has risen most.
    float rise = kNoSupport;
    Vector3f push;
};

class Carrier {
 public:
    Carrier(const Vector3f& up, float frameTime)
        : m_Up(up), m_LongestWay(kFastestLift * std::max(frameTime, kTypicalFrame)) {}

    void AddContacts(const btPersistentManifold& manifold);
    void Add(Actor& actor, Actor& body, const Vector3f& point, const Vector3f& normal);
    // In metres.
    float GetLongestWay() const;
    void AddJoints();
    void FindLoads();
    void MoveBodies(float longestPush) const;

 private:
    bool IsCarried(const Actor* actor) const;
    bool Update(const Touch& touch);

    const Vector3f m_Up;
    const float m_LongestWay;
    std::vector<Touch> m_Touches;
    std::unordered_map<Body*, Load> m_Loads;
};

}  // namespace

void Carrier::AddContacts(const btPersistentManifold& manifold) {
    const btCollisionObject &a = *manifold.getBody0(), &b = *manifold.getBody1();
    if (manifold.getNumContacts() == 0) return;
    Vector3f point, normal, offset;
    for (int i = 0; i < manifold.getNumContacts(); ++i) {
        const btManifoldPoint& contact = manifold.getContactPoint(i);
        point += FromBullet(contact.getPositionWorldOnB());
        normal += FromBullet(contact.m_normalWorldOnB);
        offset += FromBullet(a.getWorldTransform() * contact.m_localPointA -
                             b.getWorldTransform() * contact.m_localPointB);
    }
    point /= static_cast<float>(manifold.getNumContacts());
    offset /= static_cast<float>(manifold.getNumContacts());
    normal = NormalizeVector3fSafe(normal);
    auto &first = *static_cast<Actor*>(a.getUserPointer()),
         &second = *static_cast<Actor*>(b.getUserPointer());
    // What has bounced or jumped off in the last step goes its own way.
    const Vector3f offsetBefore = offset - first.GetDisplacement(point) + second.GetDisplacement(point);
    if (Dot(offsetBefore, normal) > kLargestGap) return;
    Add(first, second, point, -normal);
    Add(second, first, point, normal);
}

void Carrier::Add(Actor& actor, Actor& body, const Vector3f& point, const Vector3f& normal) {
    const Vector3f placed = actor.GetDisplacement(point), own = body.GetDisplacement(point);
    if (!body.IsDynamic() || Magnitude(placed - own) > m_LongestWay) return;
    // What a script has moved along itself goes only the rest of the way. What it has moved against something
    // fixed stays there, or else it would climb every slope.
    const float way = Dot(placed, normal);
    const float done = std::clamp(Dot(own, normal), std::min(way, 0.0f), std::max(way, 0.0f));
    m_Touches.push_back({&actor, static_cast<Body*>(&body), normal, way - done});
}

float Carrier::GetLongestWay() const {
    float longest = 0;
    for (const Touch& touch : m_Touches) longest = std::max(longest, std::abs(touch.way));
    return longest;
}

// A body that stands on nothing is carried by those that it is connected to.
void Carrier::AddJoints() {
    std::vector<Body*> bodies;
    const auto add = [&](Body* body) {
        if (m_Loads.try_emplace(body).second) bodies.push_back(body);
    };
    for (const Touch& touch : m_Touches)
        if (Dot(touch.normal, m_Up) >= kSmallestSlope) add(touch.body);
    const size_t standing = bodies.size();
    for (size_t i = 0; i < bodies.size(); ++i) {
        for (const Joint* joint : bodies[i]->GetJoints()) {
            if (joint->IsBroken()) continue;
            Body* other = joint->GetEnd(joint->GetEnd(0).body == bodies[i] ? 1 : 0).body;
            if (other && other->IsDynamic()) add(other);
            if (i >= standing) m_Touches.push_back({other, bodies[i], m_Up, 0});
        }
    }
}

// A body that a script has lifted itself is where it should be. One that was moved sideways is still carried.
bool Carrier::IsCarried(const Actor* actor) const {
    return actor && actor->IsDynamic() &&
           std::abs(Dot(actor->GetDisplacement(actor->GetPose().position), m_Up)) < kTolerance;
}

// Returns whether that has changed the load of the touched body.
bool Carrier::Update(const Touch& touch) {
    Load& load = m_Loads[touch.body];
    const Load old = load;
    const bool isCarried = IsCarried(touch.actor);
    const Load support = isCarried ? m_Loads[static_cast<Body*>(touch.actor)] : Load{0, {}};
    const float slope = Dot(touch.normal, m_Up);
    if (slope >= kSmallestSlope) {
        load.rise = std::max(load.rise, isCarried ? support.rise : touch.way / slope);
        if (SqrMagnitude(support.push) > SqrMagnitude(load.push)) load.push = support.push;
    } else if (slope > -kSmallestSlope) {
        const bool isDynamic = touch.actor->IsDynamic();
        const float way = isDynamic ? Dot(touch.normal, support.push) : touch.way;
        // Unlike a wall, a body that is not pushed itself holds up nothing.
        if (isDynamic && way < kTolerance) return false;
        const float push = way - Dot(touch.normal, load.push);
        const Vector3f sideways = touch.normal - m_Up * slope;
        if (push > kTolerance) load.push += sideways * (push / SqrMagnitude(sideways));
    }
    return load.rise > old.rise + kTolerance || Magnitude(load.push - old.push) > kTolerance;
}

void Carrier::FindLoads() {
    bool isSettled = false;
    for (int round = 0; round < kMaxRounds && !isSettled; ++round) {
        isSettled = true;
        for (const Touch& touch : m_Touches)
            if (Update(touch)) isSettled = false;
        // A tall stack settles in two rounds, whether its bodies are listed from below or from above.
        std::ranges::reverse(m_Touches);
    }
}

void Carrier::MoveBodies(float longestPush) const {
    for (const auto& [body, load] : m_Loads) {
        // Closing doors would squeeze a body out between them in no time.
        const float push = std::max(Magnitude(load.push), longestPush);
        const float rise = load.rise > kNoSupport ? load.rise : 0;
        const Vector3f way = m_Up * rise + load.push * (longestPush / push);
        if (IsCarried(body) && Magnitude(way) > kTolerance) body->Carry(way);
    }
}

void CarryBodies(IntrusiveList<Actor>& placed, btDispatcher& dispatcher, const std::vector<Wheel*>& wheels,
                 const Vector3f& gravity, float frameTime) {
    if (placed.IsEmpty()) return;
    Carrier carrier(NormalizeVector3fSafe(-gravity), frameTime);
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        if (dispatcher.needsResponse(manifold.getBody0(), manifold.getBody1())) carrier.AddContacts(manifold);
    }
    for (const Wheel* wheel : wheels)
        if (const WheelContact& ground = wheel->GetContact(); ground.shape)
            carrier.Add(ground.shape->GetActor(), wheel->GetActor(), ground.point, ground.normal);
    const float longestWay = carrier.GetLongestWay();
    if (longestWay < kTolerance) return;
    carrier.AddJoints();
    carrier.FindLoads();
    carrier.MoveBodies(longestWay);
}

}  // namespace PhysicsKit
