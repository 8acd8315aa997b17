#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>
#include <variant>
#include <vector>

#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Dynamics/Kit/Surface.h"
#include "Runtime/Dynamics/Kit/VolumeMoments.h"
#include "Runtime/Math/AABB.h"

class Collider;
class btCollisionObject;
class btCollisionShape;

namespace PhysicsKit {

class Actor;
class CollisionMesh;
class HeightField;
class Wheel;

struct BoxGeometry {
    Vector3f halfExtents;
};
struct SphereGeometry {
    float radius;
};
// The axis is y; the height is the distance between the centres of the caps.
struct CapsuleGeometry {
    float radius;
    float height;
};
struct MeshGeometry {
    std::shared_ptr<const CollisionMesh> mesh;
    // Whether balls roll over its triangles as over a round surface.
    bool isSmooth = false;
};
struct HeightFieldGeometry {
    std::shared_ptr<const HeightField> field;
};
// Has no volume and finds the ground with a ray; see Wheel.h.
struct WheelGeometry {
    float radius;
};
using Geometry = std::variant<BoxGeometry, SphereGeometry, CapsuleGeometry, MeshGeometry, HeightFieldGeometry,
                              WheelGeometry>;

// Whether all sizes are finite and not negative.
bool IsUsable(const Geometry& geometry);

// Shapes of this layer pass through each other.
constexpr uint32_t kLayerWithoutInnerCollisions = 3;

struct ShapeDescription {
    Geometry geometry;
    // Relative to the actor.
    Pose pose;
    Collider* collider = nullptr;
    uint32_t layer = 0;
    bool isTrigger = false;
    // Null selects the scene's default surface.
    std::shared_ptr<const Surface> surface;
};

// A solid part of an actor, or a trigger: a volume that reports overlaps and blocks nothing.
class Shape {
 public:
    Shape(Actor& actor, const ShapeDescription& description);
    ~Shape();
    Shape(const Shape&) = delete;
    Shape& operator=(const Shape&) = delete;

    Actor& GetActor() const { return m_Actor; }
    Collider* GetCollider() const { return m_Description.collider; }
    const Geometry& GetGeometry() const { return m_Description.geometry; }
    void SetGeometry(const Geometry& geometry);
    const Pose& GetPose() const { return m_Description.pose; }
    void SetPose(const Pose& pose);
    Pose GetWorldPose() const;
    bool IsTrigger() const { return m_Description.isTrigger; }
    void SetTrigger(bool isTrigger);
    uint32_t GetLayer() const { return m_Description.layer; }
    void SetLayer(uint32_t layer);
    const Surface* GetSurface() const { return m_Description.surface.get(); }
    void SetSurface(std::shared_ptr<const Surface> surface);

    // The tight bounds in world space.
    AABB GetBounds() const;
    VolumeMoments GetMoments() const;
    // Relative to the shape, the middle of its bounds and the smallest distance from there to them.
    const Vector3f& GetCenter() const { return m_Center; }
    float GetInnerRadius() const { return m_InnerRadius; }

    // The greatest depth in something fixed since the depth was last taken. Several threads may note depths.
    void NoteGroundContact(float depth) {
        for (float deepest = m_DepthInGround; depth > deepest;)
            if (m_DepthInGround.compare_exchange_weak(deepest, depth)) break;
    }
    float TakeDepthInGround() { return m_DepthInGround > 0 ? m_DepthInGround.exchange(0) : 0; }
    // Null for wheels.
    const btCollisionShape* GetBulletShape() const { return m_BulletShape.get(); }
    // Null for others. Each trigger is a collision object of its own.
    btCollisionObject* GetTriggerObject() const { return m_TriggerObject.get(); }
    // Null unless the shape is a wheel.
    Wheel* GetWheel() const { return m_Wheel.get(); }

    // Lets two shapes pass through each other until either is destroyed.
    static void SetIgnoresCollision(Shape& a, Shape& b, bool ignores);
    static bool MayCollide(const Shape& a, const Shape& b);

    // A serial number, so that reports have the same order in every run.
    uint32_t GetNumber() const { return m_Number; }
    // Valid during a step.
    int GetIndexInActor() const { return m_IndexInActor; }

 private:
    friend class Actor;

    void MakeBulletShape();

    Actor& m_Actor;
    ShapeDescription m_Description;
    const uint32_t m_Number;
    int m_IndexInActor = 0;
    std::unique_ptr<btCollisionShape> m_BulletShape;
    Vector3f m_Center;
    float m_InnerRadius = 0;
    std::atomic<float> m_DepthInGround = 0;
    std::unique_ptr<btCollisionObject> m_TriggerObject;
    std::unique_ptr<Wheel> m_Wheel;
    std::vector<Shape*> m_Ignored;
};

}  // namespace PhysicsKit
