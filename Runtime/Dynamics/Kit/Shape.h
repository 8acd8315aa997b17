#pragma once

#include <cstdint>
#include <memory>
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
// Along y, with the height between the centres of the caps.
struct CapsuleGeometry {
    float radius;
    float height;
};
struct MeshGeometry {
    std::shared_ptr<const CollisionMesh> mesh;
    bool isSmooth;
};
struct HeightFieldGeometry {
    std::shared_ptr<const HeightField> field;
};
// Touches the ground by a ray only; see Wheel.h.
struct WheelGeometry {
    float radius;
};
using Geometry = std::variant<BoxGeometry, SphereGeometry, CapsuleGeometry, MeshGeometry, HeightFieldGeometry,
                              WheelGeometry>;

// Whether all sizes are numbers that a solid can have.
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
    // Null for the scene's default.
    std::shared_ptr<const Surface> surface;
};

// One solid of an actor, or a trigger: a region that notices what enters it and stops nothing.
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
    void SetSurface(std::shared_ptr<const Surface> surface) { m_Description.surface = std::move(surface); }

    // In the world; tight around the shape.
    AABB GetBounds() const;
    VolumeMoments GetMoments() const;
    // Null for wheels.
    const btCollisionShape* GetBulletShape() const { return m_BulletShape.get(); }
    // Null for all but wheels.
    Wheel* GetWheel() const { return m_Wheel.get(); }

    // Lets two shapes pass through each other, until one of them is gone.
    static void SetIgnoresCollision(Shape& a, Shape& b, bool ignores);
    static bool MayCollide(const Shape& a, const Shape& b);

    // Counts up, so that reports have an order which is the same in every run.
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
    // Triggers stand in the world by themselves.
    std::unique_ptr<btCollisionObject> m_TriggerObject;
    std::unique_ptr<Wheel> m_Wheel;
    std::vector<Shape*> m_Ignored;
};

}  // namespace PhysicsKit
