#pragma once

#include <array>
#include <memory>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/Dynamics/Kit/Pose.h"
#include "Runtime/Utilities/IntrusiveList.h"

class Transform;
enum TransformChange : int32_t;
namespace PhysicsKit {
class Actor;
class Body;
class Shape;
struct ShapeDescription;
enum ContactEvent : uint32_t;
enum ForceMode : int32_t;
}  // namespace PhysicsKit

enum RigidbodyInterpolation : uint8_t { kInterpolateNone = 0, kInterpolate = 1, kExtrapolate = 2 };

// Whether a step moves the transform to the body, or the other way round. RigidbodyTransform.cpp lists the
// cases.
enum class PoseLeader { kBody, kTransform, kJoints };

// Lets physics move its game object. The body's shapes are the colliders of the game object and of the
// descendants that have no nearer body.
class Rigidbody : public Component {
    ENGINE_CLASS(Rigidbody, Component, 54)
    ENGINE_FIELDS

    explicit Rigidbody(ObjectCreationMode mode);
    ~Rigidbody() override;
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void OnEventInterestChanged(EventInterest mask) override;
    void OnGameObjectActivated() override;
    void OnGameObjectDeactivated(DeactivationMode mode) override;

    // The body is outside the physics scene while the game object is inactive, but keeps its velocity and
    // sleep state.
    PhysicsKit::Body& GetBody();
    // Null while the body is outside the physics scene.
    const PhysicsKit::Actor* GetActor() const;
    // Creates the body if necessary, and adds it to the scene or removes it.
    void Create(bool isInScene);
    // Colliders look for another body while this one leaves the scene.
    bool IsReleasing() const { return m_IsReleasing; }
    // Returns null for an invalid description. A solid shape redistributes the body's mass.
    PhysicsKit::Shape* AddShape(const PhysicsKit::ShapeDescription& description);
    // Over the solid shapes as they are now, unless a script has set the distribution.
    void RedistributeMass();
    // Puts the body where the transform is.
    void SyncActorPose();

    Vector3f GetPosition() { return GetPose().position; }
    void SetPosition(const Vector3f& position);
    Quaternionf GetRotation() { return GetPose().rotation; }
    void SetRotation(const Quaternionf& rotation);
    // A kinematic body arrives in the next step and pushes what is in its way.
    void MovePosition(const Vector3f& position);
    void MoveRotation(const Quaternionf& rotation);

    void AddForce(const Vector3f& force, PhysicsKit::ForceMode mode);
    void AddRelativeForce(const Vector3f& force, PhysicsKit::ForceMode mode);
    void AddTorque(const Vector3f& torque, PhysicsKit::ForceMode mode);
    void AddRelativeTorque(const Vector3f& torque, PhysicsKit::ForceMode mode);
    void AddForceAtPosition(const Vector3f& force, const Vector3f& position, PhysicsKit::ForceMode mode);
    // The force falls off linearly to zero at the radius; with a radius of 0 it is the same everywhere. The
    // modifier lowers the point that the push comes from.
    void AddExplosionForce(float force, const Vector3f& position, float radius, float upwardsModifier,
                           PhysicsKit::ForceMode mode);
    Vector3f ClosestPointOnBounds(const Vector3f& point, float& squaredDistance);

    void SetMass(float mass);
    void SetDensity(float density);
    void SetDrag(float drag);
    void SetAngularDrag(float drag);
    void SetUseGravity(bool useGravity);
    bool GetIsKinematic() const { return m_IsKinematic; }
    void SetIsKinematic(bool isKinematic);
    void SetFreezeRotation(bool freezeRotation);
    // Each of these stops the colliders from redistributing the mass when they come and go.
    void SetCenterOfMass(const Vector3f& center);
    void SetInertiaTensor(const Vector3f& inertia);
    void SetInertiaTensorRotation(const Quaternionf& rotation);

    // Stored for scripts only: it has no effect on friction.
    bool GetUseConeFriction() const { return m_UseConeFriction; }
    void SetUseConeFriction(bool useConeFriction) { m_UseConeFriction = useConeFriction; }
    RigidbodyInterpolation GetInterpolation() const { return m_Interpolate; }
    void SetInterpolation(RigidbodyInterpolation interpolation);

    // The physics manager calls these around each fixed step and in between.
    void PrepareStep();
    void WriteBackPose();
    void ResetInterpolation();
    void Interpolate(float alpha, float elapsed);

 private:
    void OnTransformChanged(TransformChange changes);
    // Whether a character controller beside the body moves the transform.
    bool IsCharacter() const;
    PhysicsKit::Pose GetPose();
    // Where the body will be after the next step.
    PhysicsKit::Pose GetTargetPose();
    void UpdateShownPose();
    void LetTransformLead();
    bool HasJointsToParent() const;
    bool IsAtTransform() const;
    Transform& GetTransform() const;
    bool HasTransform() const;
    void ApplySettings();
    void ApplyMass();
    void ReleaseShapes();
    void UpdateListMembership();
    void Place(const PhysicsKit::Pose& pose, bool isTeleport);
    PhysicsKit::Body& GetBodyToPush(PhysicsKit::ForceMode mode);

    float m_Mass = 1;
    float m_Drag = 0;
    float m_AngularDrag = 0.05f;
    bool m_UseGravity = true;
    bool m_IsKinematic = false;
    RigidbodyInterpolation m_Interpolate = kInterpolateNone;
    bool m_FreezeRotation = false;

    std::unique_ptr<PhysicsKit::Body> m_Body;
    bool m_UseConeFriction = true;
    bool m_HasAutomaticMass = true;
    bool m_IsReleasing = false;
    PoseLeader m_Leader = PoseLeader::kBody;

    IntrusiveListNode<Rigidbody> m_DepthNode;
    PhysicsKit::Pose m_PreviousPose;
    // Those of the transform when it last changed.
    PhysicsKit::Pose m_ShownPose, m_ShownLocalPose;
    // After a teleport there is no previous pose to interpolate from, and what a parent's body carries along
    // is interpolated with that.
    bool m_SkipsInterpolation = true;
    // The frame in which a force last came while time stood still.
    int32_t m_LastPushInPause = 0;
};

// All bodies in the scene, by the depth of their transforms: parents are moved before their children. The
// last list has all that are deeper.
using RigidbodiesByDepth = std::array<IntrusiveList<Rigidbody>, 64>;
RigidbodiesByDepth& GetRigidbodiesByDepth();

// While this guard exists, physics components ignore changes of their transforms.
class PhysicsMovesTransforms {
 public:
    PhysicsMovesTransforms() { s_IsActive = true; }
    ~PhysicsMovesTransforms() { s_IsActive = false; }
    PhysicsMovesTransforms(const PhysicsMovesTransforms&) = delete;
    PhysicsMovesTransforms& operator=(const PhysicsMovesTransforms&) = delete;
    static bool IsActive() { return s_IsActive; }

 private:
    static inline bool s_IsActive = false;
};

// The contact events that a game object is interested in.
PhysicsKit::ContactEvent GetContactEvents(EventInterest interest);
