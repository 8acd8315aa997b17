#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Utilities/IntrusiveList.h"

namespace PhysicsKit {
class CapsuleController;
struct ControllerHit;
struct ControllerSettings;
}  // namespace PhysicsKit

// Walks its game object through the scene as an upright capsule: where a script tells it to go, as far as
// walls, steps and slopes let it. Forces don't move it.
class CharacterController : public Collider {
    ENGINE_CLASS(CharacterController, Collider, 143)
    ENGINE_FIELDS

    explicit CharacterController(ObjectCreationMode mode);
    ~CharacterController() override;

    void ApplyDefaults() override;
    void CreateShape() override;
    void ReleaseShape() override;

    // By a way in the world. Gives CollisionSide bits. Scripts hear of what was met before it returns, when
    // the character has arrived.
    uint32_t Move(const Vector3f& displacement);
    // At a speed, in metres a second, of which only x and z count, and only while on the ground; gravity does
    // the rest. Whether the character is on the ground.
    bool SimpleMove(const Vector3f& speed);

    // Of the last move.
    bool IsGrounded() const;
    uint32_t GetCollisionFlags() const { return m_CollisionFlags; }
    const Vector3f& GetVelocity() const { return m_Velocity; }

    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    float GetHeight() const { return m_Height; }
    void SetHeight(float height);
    // Scaled, but not turned with the transform.
    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);
    // In degrees.
    float GetSlopeLimit() const { return m_SlopeLimit; }
    void SetSlopeLimit(float degrees);
    float GetStepOffset() const { return m_StepOffset; }
    void SetStepOffset(float height);
    bool GetDetectCollisions() const { return m_DetectCollisions; }
    void SetDetectCollisions(bool detectCollisions);

    // Once a frame: everyone else hears where the characters have gone.
    static void UpdateControllers();

 protected:
    void OnTransformChanged(int32_t changeMask) override;

 private:
    PhysicsKit::ControllerSettings GetSettings() const;
    void ApplySettings();
    Vector3f GetWorldCenterOffset() const;
    void ReportHits(const std::vector<PhysicsKit::ControllerHit>& hits);

    static constexpr float kDefaultHeight = 2;
    static constexpr float kDefaultRadius = 0.3f;
    static constexpr float kDefaultSlopeLimit = 90;  // degrees
    static constexpr float kDefaultStepOffset = 0.3f;
    static constexpr float kSkinWidthPerRadius = 0.16f;
    static constexpr float kMinSkinWidth = 0.01f;

    float m_Height = kDefaultHeight;
    float m_Radius = kDefaultRadius;
    float m_SlopeLimit = kDefaultSlopeLimit;
    float m_StepOffset = kDefaultStepOffset;
    float m_SkinWidth = kSkinWidthPerRadius * kUnitCubeExtent;
    float m_MinMoveDistance = 0;
    Vector3f m_Center;

    std::unique_ptr<PhysicsKit::CapsuleController> m_Controller;
    bool m_DetectCollisions = true;
    uint32_t m_CollisionFlags = 0;
    Vector3f m_Velocity;
    // Of SimpleMove: how fast the character falls, and how it walked when it was last on the ground.
    float m_VerticalSpeed = 0;
    Vector3f m_GroundedSpeed;
    IntrusiveListNode<CharacterController> m_ActiveNode;
};

// Tells the scripts of the character's game object, and answers whether one wants the collider pushed. The
// bindings of physics install it.
using ControllerHitReporter = bool (*)(CharacterController& controller, Collider& collider,
                                       const PhysicsKit::ControllerHit& hit);
void SetControllerHitReporter(ControllerHitReporter reporter);
