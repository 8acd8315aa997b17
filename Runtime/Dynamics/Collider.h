#pragma once

#include <memory>
#include <optional>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Dynamics/Kit/Actor.h"

class PhysicMaterial;
class Rigidbody;
class Transform;
enum TransformChange : int32_t;
struct Ray;
struct RaycastHit;

// Makes a collider create its shape again, for example on another body.
extern const MessageIdentifier kForceRecreateCollider;

// Gives its game object a collision shape. The shape belongs to the nearest rigid body on the game object or
// its ancestors; without one it is static and moves only with the transform.
class Collider : public Component {
    ENGINE_ABSTRACT_CLASS(Collider, Component, 56)
    ENGINE_FIELDS

    using Component::Component;
    ~Collider() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnEventInterestChanged(EventInterest mask) override;
    void OnGameObjectActivated() override { Recreate(); }
    void OnGameObjectDeactivated(DeactivationMode) override { ReleaseShape(); }

    // Replaces the shape with one made from the current settings.
    virtual void CreateShape();
    virtual void ReleaseShape();
    // Replaces the shape with one on the body that is the nearest now.
    void ChangeBody();

    // The body that the shape belongs to, if any.
    Rigidbody* GetRigidbody() const;
    // Null while the game object is inactive or there is no valid geometry.
    PhysicsKit::Shape* GetShape() const { return m_Shape; }

    bool GetIsTrigger() const { return m_IsTrigger; }
    void SetIsTrigger(bool isTrigger);
    const PPtr<PhysicMaterial>& GetSharedMaterial() const { return m_Material; }
    void SetSharedMaterial(PhysicMaterial* material);
    // Returns this collider's private copy of the material, which the first call creates.
    PhysicMaterial* GetInstantiatedMaterial();

    // Tests this collider only.
    bool Raycast(const Ray& ray, float distance, RaycastHit& hit) const;
    // The bounds in world space; without a shape, a point at the transform's position.
    AABB GetBounds() const;
    Vector3f ClosestPointOnBounds(const Vector3f& point) const;

 protected:
    // Returns the geometry with the world scale applied, or nothing if there is none.
    virtual std::optional<PhysicsKit::Geometry> MakeGeometry() { return std::nullopt; }
    // The shape's pose in the transform's local space.
    virtual PhysicsKit::Pose GetPlacement() const { return {}; }
    virtual void OnTransformChanged(TransformChange changes);
    virtual void OnScaleChanged() { UpdateGeometry(); }
    void OnLayersChanged();

    // These apply changed settings to the shape.
    void UpdateGeometry();
    void UpdatePose();
    // For setters: change what MakeGeometry or GetPlacement reads.
    template <class T>
    void ChangeGeometry(T& setting, const T& value) {
        setting = value;
        UpdateGeometry();
        MarkChanged();
    }
    template <class T>
    void ChangePlacement(T& setting, const T& value) {
        setting = value;
        UpdatePose();
        MarkChanged();
    }

    // The local bounds of what the game object renders, or else a cube with the given half size.
    AABB GetRenderedBounds(float fallbackExtent) const;
    static constexpr float kUnitCubeExtent = 0.5f;

    Transform& GetTransform() const;
    void SetShape(PhysicsKit::Shape* shape) { m_Shape = shape; }

 private:
    void Recreate();
    void RetryMissingShape();
    void RedistributeJoinedMass();
    Rigidbody* FindAttachedRigidbody() const;
    PhysicsKit::Pose GetPoseOn(const Rigidbody& body) const;
    PhysicsKit::Pose GetWorldPose() const;

    PPtr<PhysicMaterial> m_Material;
    bool m_IsTrigger = false;
    PhysicsKit::Shape* m_Shape = nullptr;
    // From CreateShape to ReleaseShape, whether or not the shape could be made.
    bool m_WantsShape = false;
    // When the shape last went from one body to another, or to none.
    int32_t m_FrameOfNewBody = -1;
    // Owns the shape while it belongs to no rigid body.
    std::unique_ptr<PhysicsKit::Actor> m_FixedActor;
};
