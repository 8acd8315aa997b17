#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "Runtime/Dynamics/Kit/SceneSettings.h"
#include "Runtime/Dynamics/Kit/Surface.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Utilities/IntrusiveList.h"

class btCollisionObject;
class btTypedConstraint;
struct AABB;
namespace Orvel {
class Joint;
}

namespace PhysicsKit {

class Actor;
class Body;
class CapsuleController;
class Joint;
class Shape;
class TouchReports;
class Wheel;

constexpr uint32_t kAllLayers = 0xFFFFFFFF;

struct RayQuery {
    // The direction must be a unit vector.
    Ray ray;
    float distance = std::numeric_limits<float>::infinity();
    uint32_t layerMask = kAllLayers;
    bool hitsTriggers = true;
    // A ray that belongs to a shape hits only what that shape would collide with.
    const Shape* caster = nullptr;
    bool hitsDynamic = true;
    // Whether it hits the triangles of a mesh from both sides, as bodies do.
    bool hitsBacks = false;
};

struct RayHit {
    Shape* shape = nullptr;
    Vector3f point;
    Vector3f normal;
    float distance = 0;
    // kNoTriangle unless a mesh or a height field was hit.
    uint32_t triangle = 0;
    float u = 0, v = 0;
};
constexpr uint32_t kNoTriangle = 0xFFFFFFFF;

// In metres. A kinematic body that would have to move further within a physics step has jumped, and hits
// nothing.
constexpr float GetJumpInStep(float deltaTime) {
    constexpr float kHighestSpeed = 100;  // in metres per second
    return kHighestSpeed * deltaTime;
}

// The first contact of a swept shape.
struct SweepHit {
    Shape* shape = nullptr;
    Vector3f point;
    Vector3f normal;
    // The fraction of the displacement, from 0 to 1.
    float fraction = 1;
};

// Returns whether a shape counts as an obstacle.
using ShapeFilter = std::function<bool(const Shape&)>;

struct JointBreak {
    Orvel::Joint* component;
    float impulse;
};

// Simulates a set of actors and answers queries about their shapes.
class Scene {
 public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    SceneSettings settings;
    // For shapes that have no surface of their own.
    Surface defaultSurface;
    // Returns the next body or character above an actor in the engine's hierarchy, or null.
    std::function<const Actor*(const Actor&)> findParent = [](const Actor&) { return nullptr; };
    // Returns the nearest body or character at a shape's collider or above it, or null.
    std::function<const Actor*(const Shape&)> findOwner = [](const Shape&) { return nullptr; };

    // Call this before scripts move things, with the length of the frame in seconds. The steps until the next
    // frame carry these along.
    void BeginFrame(float length) {
        m_FrameLength = length;
        if (m_StepCount != m_StepsBeforeFrame) ++m_FrameCount;
        m_StepsBeforeFrame = m_StepCount;
    }
    // Leaves out the frames of a pause, and all but one of those between two steps.
    uint32_t GetFrameCount() const { return m_FrameCount; }
    // In metres. What a script has moved further within a frame has jumped: it was put elsewhere.
    float GetJumpInFrame() const;

    const Vector3f& GetGravity() const { return m_Gravity; }
    void SetGravity(const Vector3f& gravity);
    bool IsEmpty() const { return m_Actors.IsEmpty(); }

    // Call this when a surface has changed that shapes may have.
    void WakeOn(const Surface& surface);

    // Advances by one step. Its reports and broken joints can be read until the next.
    void Simulate(float deltaTime);
    uint32_t GetStepCount() const { return m_StepCount; }
    const TouchReports& GetReports() const { return *m_Reports; }
    // The joints that broke in the last step.
    const std::vector<JointBreak>& GetBrokenJoints() const { return m_BrokenJoints; }

    // These find the nearest hit, or all hits unsorted. A ray does not hit a shape that it starts in.
    bool Raycast(const RayQuery& query, RayHit& hit) const;
    void RaycastAll(const RayQuery& query, std::vector<RayHit>& hits) const;
    bool RaycastShape(const Shape& shape, const Ray& ray, float distance, RayHit& hit,
                      bool hitsBacks = false) const;
    // These test a capsule from start to end, which is a sphere if the two are equal.
    bool OverlapsAny(const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask) const;
    void FindOverlaps(const Vector3f& start, const Vector3f& end, float radius, uint32_t layerMask,
                      std::vector<Shape*>& shapes) const;
    // Finds the bodies and characters whose bounds overlap the box.
    std::vector<Actor*> FindMoving(const AABB& box) const;

    // Sweeps the unrotated shape along a line and finds its first contact with a solid of another actor.
    bool Sweep(const Shape& shape, const Vector3f& position, const Vector3f& displacement,
               const ShapeFilter& filter, SweepHit& hit) const;
    // Returns the displacement that resolves the shape's deepest overlap with a solid of another actor.
    Vector3f GetWayOut(const Shape& shape, const Vector3f& position, const ShapeFilter& filter) const;

    // For the actors.
    void AddActor(Actor& actor);
    void RemoveActor(Actor& actor);
    void AddPendingActor(Actor& actor);
    void AddPlacedActor(Actor& actor);
    void RegisterShape(const Shape& shape);
    void ForgetShape(const Shape& shape);
    void AddJoint(Joint& joint, btTypedConstraint& constraint);
    void RemoveJoint(Joint& joint, btTypedConstraint& constraint);
    // For one step, between bodies that still collide with each other.
    void AddLink(btTypedConstraint& link);
    void RemoveLink(btTypedConstraint& link);
    void AddObject(btCollisionObject& object, int group, int mask);
    void RemoveObject(btCollisionObject& object);
    void UpdateBounds(btCollisionObject& object);
    void DropContacts(btCollisionObject& object);
    // Wakes the dynamic bodies whose bounds overlap the object's, and vehicles whose wheels may touch it.
    void WakeAround(const btCollisionObject& object);

 private:
    struct World;

    // Lets the pending actors enter, so that the world is complete for a step or a query.
    World& GetCurrentWorld() const;
    void BreakJoints(float deltaTime);
    void PushCharacters();

    template <class Visit>
    void VisitAlongRay(const RayQuery& query, Visit visit) const;

    std::unique_ptr<World> m_World;
    std::unique_ptr<TouchReports> m_Reports;
    IntrusiveList<Actor> m_Actors;
    mutable IntrusiveList<Actor> m_PendingActors;
    IntrusiveList<Actor> m_PlacedActors;
    IntrusiveList<Body> m_Bodies;
    IntrusiveList<CapsuleController> m_Characters;
    std::vector<Wheel*> m_Wheels;
    std::vector<Joint*> m_Joints;
    std::vector<JointBreak> m_BrokenJoints;
    Vector3f m_Gravity;
    float m_FrameLength = 0;
    uint32_t m_FrameCount = 0, m_StepCount = 0, m_StepsBeforeFrame = 0;
};

}  // namespace PhysicsKit
