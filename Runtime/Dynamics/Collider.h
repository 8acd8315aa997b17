#pragma once

#include <memory>
#include <optional>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Dynamics/Kit/Actor.h"

class PhysicMaterial;
class Rigidbody;
class Transform;
struct Ray;
struct RaycastHit;

// Makes a collider create its shape again, for example on another body.
extern const MessageIdentifier kForceRecreateCollider;

// Gives its game object a shape for physics. The shape belongs to the nearest rigid body, on the game object
// itself or above it; where there is none, it stands still until the transform is moved.
class Collider : public Component {
    ENGINE_ABSTRACT_CLASS(Collider, Component, 56)
    ENGINE_FIELDS

    using Component::Component;
    ~Collider() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnEventInterestChanged(int32_t mask) override;
    void OnGameObjectActivated() override { Recreate(); }
    void OnGameObjectDeactivated(int32_t) override { ReleaseShape(); }

    // Makes the shape anew from the present settings.
    virtual void CreateShape();
    virtual void ReleaseShape();

    // The body that the shape belongs to, if any.
    Rigidbody* GetRigidbody() const;
    // Null while the collider takes part in nothing.
    PhysicsKit::Shape* GetShape() const { return m_Shape; }

    bool GetIsTrigger() const { return m_IsTrigger; }
    void SetIsTrigger(bool isTrigger);
    PhysicMaterial* GetSharedMaterial() const;
    void SetSharedMaterial(PhysicMaterial* material);
    // A copy of the material that belongs to this collider alone; made at the first call.
    PhysicMaterial* GetInstantiatedMaterial();

    // Against this collider only.
    bool Raycast(const Ray& ray, float distance, RaycastHit& hit) const;
    // In the world. Without a shape, a point at the transform's place.
    AABB GetBounds() const;
    Vector3f ClosestPointOnBounds(const Vector3f& point) const;

 protected:
    // The shape in the world's scale; none where there is nothing to collide with.
    virtual std::optional<PhysicsKit::Geometry> MakeGeometry() { return std::nullopt; }
    // Where the shape is in the space of the transform, which scales the position.
    virtual PhysicsKit::Pose GetPlacement() const { return {}; }
    virtual void OnTransformChanged(int32_t changeMask);
    virtual void OnScaleChanged() { UpdateGeometry(); }
    void OnLayersChanged();

    // For settings that have changed; nothing without a shape.
    void UpdateGeometry();
    void UpdatePose();

    // The local bounds of what the game object renders, or else a cube with the given half size.
    AABB GetRenderedBounds(float fallbackExtent) const;
    static constexpr float kUnitCubeExtent = 0.5f;

    Transform& GetTransform() const;
    void SetShape(PhysicsKit::Shape* shape) { m_Shape = shape; }

 private:
    void Recreate();
    Rigidbody* FindAttachedRigidbody() const;
    PhysicsKit::Pose GetPoseOn(const Rigidbody& body) const;
    PhysicsKit::Pose GetWorldPose() const;

    PPtr<PhysicMaterial> m_Material;
    bool m_IsTrigger = false;
    PhysicsKit::Shape* m_Shape = nullptr;
    // Holds the shape where no body does.
    std::unique_ptr<PhysicsKit::Actor> m_FixedActor;
};
