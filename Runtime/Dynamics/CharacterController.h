#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Utilities/IntrusiveList.h"

namespace PhysicsKit {
class CapsuleController;
struct ControllerHit;
struct ControllerSettings;
enum CollisionSide : uint32_t;
}  // namespace PhysicsKit

// Moves its game object as an upright capsule where scripts direct it, as far as walls, steps and slopes
// allow. Forces don't affect it.
class CharacterController : public Collider {
    ENGINE_CLASS(CharacterController, Collider, 143)
    ENGINE_FIELDS

    explicit CharacterController(ObjectCreationMode mode);
    ~CharacterController() override;

    void ApplyDefaults() override;
    void CreateShape() override;
    void ReleaseShape() override;

    // Moves by a world-space displacement and returns the sides that collided. Scripts are notified of the
    // hits after the move, before this returns.
    PhysicsKit::CollisionSide Move(const Vector3f& displacement);
    // Moves at a velocity in metres per second and applies gravity. Only x and z are used, and only while
    // grounded. Returns whether the character is grounded.
    bool SimpleMove(const Vector3f& speed);

    // These describe the last move.
    bool IsGrounded() const;
    PhysicsKit::CollisionSide GetCollisionFlags() const { return m_CollisionFlags; }
    const Vector3f& GetVelocity() const { return m_Velocity; }

    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius) { Set(m_Radius, radius); }
    float GetHeight() const { return m_Height; }
    void SetHeight(float height) { Set(m_Height, height); }
    // The centre is scaled by the transform, but not rotated.
    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);
    // In degrees.
    float GetSlopeLimit() const { return m_SlopeLimit; }
    void SetSlopeLimit(float degrees) { Set(m_SlopeLimit, degrees); }
    float GetStepOffset() const { return m_StepOffset; }
    void SetStepOffset(float height) { Set(m_StepOffset, height); }
    bool GetDetectCollisions() const { return m_DetectCollisions; }
    void SetDetectCollisions(bool detectCollisions);

    static bool IsAnyActive();
    // Null while the character is not active.
    const PhysicsKit::Actor* GetActor() const;

    // Called once a frame: notifies the other components of the characters' new positions.
    static void UpdateControllers();

 protected:
    void OnTransformChanged(TransformChange changes) override;

 private:
    PhysicsKit::ControllerSettings GetSettings() const;
    void ApplySettings();
    template <class T>
    void Set(T& setting, const T& value) {
        setting = value;
        ApplySettings();
        MarkChanged();
    }
    void FollowParent();
    Vector3f GetWorldCenterOffset() const;
    bool FindCarrierPoses(PhysicsKit::Pose& shown, PhysicsKit::Pose& simulated) const;
    Vector3f ToShown(const Vector3f& point) const;
    Vector3f ToSimulated(const Vector3f& point) const;
    Vector3f GetCapsulePosition() const;
    void ReportHits(const std::vector<PhysicsKit::ControllerHit>& hits);

    static constexpr float kSkinWidthPerRadius = 0.16f;
    static constexpr float kMinSkinWidth = 0.01f;

    float m_Height = 2;
    float m_Radius = 0.3f;
    float m_SlopeLimit = 90;  // degrees
    float m_StepOffset = 0.3f;
    float m_SkinWidth = kSkinWidthPerRadius * kUnitCubeExtent;
    float m_MinMoveDistance = 0;
    Vector3f m_Center;

    std::unique_ptr<PhysicsKit::CapsuleController> m_Controller;
    bool m_DetectCollisions = true;
    PhysicsKit::CollisionSide m_CollisionFlags = {};
    Vector3f m_Velocity;
    // For SimpleMove: the falling speed, and the velocity when the character was last grounded.
    float m_VerticalSpeed = 0;
    Vector3f m_GroundedSpeed;
    // The transform's local position when the character last moved, or was moved.
    Vector3f m_LocalPosition;
    IntrusiveListNode<CharacterController> m_ActiveNode;
};

// Notifies the scripts of the character's game object and returns whether one asked to push the collider. The
// physics bindings install it.
using ControllerHitReporter = bool (*)(CharacterController& controller, Collider& collider,
                                       const PhysicsKit::ControllerHit& hit);
void SetControllerHitReporter(ControllerHitReporter reporter);
