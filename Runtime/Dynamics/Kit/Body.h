#pragma once

#include <map>
#include <utility>

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/BodyPin.h"

class btRigidBody;

namespace PhysicsKit {

class Joint;
struct SceneSettings;

// A steady force acts evenly over the step, as weight does, so that what it carries stands still. All others
// act at the beginning.
enum ForceMode : int32_t { kForce, kImpulse, kVelocityChange, kAcceleration = 5, kSteadyForce = 6 };

// Whether a push acts at once, and does not wait for the next step.
constexpr bool IsImpulse(ForceMode mode) {
    return mode == kImpulse || mode == kVelocityChange;
}

// An actor that is moved by forces or, while kinematic, by the engine, pushing what is in its way. Positions
// and rotations are those of the actor, not of its centre of mass.
class Body final : public Actor {
 public:
    Body(Rigidbody* rigidbody, const SceneSettings& defaults);
    ~Body() override;

    void EnterScene(Scene& scene) override;
    void LeaveScene() override;
    void SetPose(const Pose& pose) override;
    // A kinematic body arrives at the end of the next step, with the matching velocity; other bodies at once.
    void MoveTo(const Pose& pose);
    // Moves the body without waking its neighbours, and counts how far since the last step.
    void Carry(const Vector3f& displacement);
    const Vector3f& GetCarriedDisplacement() const { return m_CarriedDisplacement; }
    // The pose of a pending MoveTo, or else the current one.
    Pose GetTargetPose() const { return m_HasTarget ? m_Target : GetPose(); }

    Rigidbody* GetRigidbody() const override { return m_Rigidbody; }
    Vector3f GetVelocityBeforeStep() const override { return m_VelocityBeforeStep; }
    bool IsAwake() const override { return !IsSleeping(); }
    // How far the step has moved a point of the body, when the point was where it is given.
    Vector3f GetMoveInStep(const Vector3f& point) const;

    bool IsKinematic() const { return m_IsKinematic; }
    void SetKinematic(bool isKinematic);
    bool GetUsesGravity() const { return m_UsesGravity; }
    void SetUsesGravity(bool usesGravity);
    bool IsRotationFrozen() const { return m_IsRotationFrozen; }
    void SetRotationFrozen(bool isFrozen);

    // Damping is the fraction of the velocity that is lost per second, applied once in each step.
    float GetLinearDamping() const { return m_LinearDamping; }
    void SetLinearDamping(float damping) { m_LinearDamping = damping; }
    float GetAngularDamping() const { return m_AngularDamping; }
    void SetAngularDamping(float damping) { m_AngularDamping = damping; }
    float GetMaxAngularVelocity() const { return m_MaxAngularVelocity; }
    // In radians per second.
    void SetMaxAngularVelocity(float speed) { m_MaxAngularVelocity = std::max(speed, 0.0f); }
    int32_t GetSolverIterations() const { return m_SolverIterations; }
    void SetSolverIterations(int32_t count);

    // The velocity of the centre of mass, in world space.
    Vector3f GetVelocity() const;
    void SetVelocity(const Vector3f& velocity);
    Vector3f GetAngularVelocity() const;
    void SetAngularVelocity(const Vector3f& velocity);
    Vector3f GetVelocityAt(const Vector3f& worldPoint) const;

    // These wake the body. They have no effect on a kinematic one.
    void AddForce(const Vector3f& force, ForceMode mode);
    void AddTorque(const Vector3f& torque, ForceMode mode);
    void AddForceAt(const Vector3f& force, const Vector3f& worldPoint, ForceMode mode);
    // Those that wait for the next step. Impulses have acted already.
    void ClearForces();

    float GetMass() const { return m_Mass; }
    void SetMass(float mass);
    // Computes the centre of mass and the inertia from the solid shapes. With a mass of 0, the mass follows
    // from the density. Returns false and changes nothing if the shapes have no volume.
    bool UpdateMassFromShapes(float density, float mass);
    // The same with the mass kept and for the shapes as they are now, but carried out only by
    // ApplyMassRequest or by the next step or query: adding many shapes sums them up once.
    void RequestMassFromShapes();
    void ApplyMassRequest();
    // Relative to the actor.
    Vector3f GetCenterOfMass() const { return GetFrame().position; }
    void SetCenterOfMass(const Vector3f& center);
    Quaternionf GetInertiaRotation() const { return GetFrame().rotation; }
    void SetInertiaRotation(const Quaternionf& rotation);
    const Vector3f& GetInertia() const { return m_Inertia; }
    void SetInertia(const Vector3f& inertia);

    bool IsSleeping() const;
    void WakeUp();
    void PutToSleep();
    // For what another player has at rest: the body stays there until WakeUp(), or until others set it free.
    // In a new place it is awake for a while, to touch and pull others.
    void Pin();
    bool IsPinned() const { return m_Pin.IsSet(); }
    // Whether something has just set the body going from where another player has it at rest, so that he may
    // not know it yet.
    bool HasJustLeft(const Pose& place) const;
    // Whether this player's scripts are moving the body by its pose, so that it drags what joints tie to it.
    bool IsDragging() const;
    // For what may move any body but a pinned one.
    void WakeUnlessPinned() {
        if (!IsPinned()) WakeUp();
    }
    // For the solver, and for what another player moves.
    BodyPin& GetPin() { return m_Pin; }
    float GetSleepVelocity() const;
    float GetSleepAngularVelocity() const;
    void SetSleepVelocities(float linear, float angular);

    // For joints.
    void AddJoint(Joint& joint) { m_Joints.push_back(&joint); }
    void RemoveJoint(Joint& joint) { std::erase(m_Joints, &joint); }
    const std::vector<Joint*>& GetJoints() const { return m_Joints; }
    bool IsJoinedTo(const Actor& other) const;
    // The same, be it through other bodies. Each body is connected to itself.
    bool IsConnectedTo(const Actor& other) const;
    btRigidBody& GetRigid() const;
    const Pose& GetMassFrame() const { return GetFrame(); }
    // For the solver: what rounding has cut off the position of the centre of mass.
    const Vector3f& GetPositionRemainder() const { return m_PositionRemainder; }
    void SetPositionRemainder(const Vector3f& remainder) { m_PositionRemainder = remainder; }
    // For the solver: the sum of those since the last step.
    const Vector3f& GetSteadyForce() const { return m_SteadyForce; }

    // For the solver: by how much impulses, or scripts, had changed the velocity before this step.
    Vector3f GetKick() const { return m_VelocityBeforeStep - m_VelocityAfterStep; }
    // For the solver: whether scripts held the body in the air in the last step.
    bool IsHeld() const { return m_IsHeld; }
    void SetHeld(bool isHeld) { m_IsHeld = isHeld; }
    // For the solver: whether the body was asleep when this step began. Its weight sets in with the next.
    bool WasAsleep() const { return m_WasAsleep; }

    // Called by the scene during each step.
    void PrepareStep(float deltaTime);
    void FinishStep(float deltaTime);

 private:
    friend class Scene;

    void EnterWorld() override;
    void OnShapeChanging(const Shape& shape) override;
    Motion GetMotion() const override { return m_IsKinematic ? kKinematic : kDynamic; }
    void UpdateMassProperties();
    void SetMassFrame(const Pose& frame);
    void UpdateJoints();
    void LimitAngularVelocity();
    void RestorePoseBeforeStep();
    bool IsSettling(float deltaTime);
    void Activate();

    // What a shape adds to the mass distribution.
    struct MassPart {
        explicit MassPart(const Shape& shape);
        Pose pose;
        VolumeMoments moments;
    };
    bool DistributeMass(const std::vector<MassPart>& parts, float density, float mass);

    Rigidbody* m_Rigidbody;
    IntrusiveListNode<Body> m_BodyNode{this};
    bool m_IsKinematic = false;
    bool m_UsesGravity = true;
    bool m_IsRotationFrozen = false;
    float m_LinearDamping = 0;
    float m_AngularDamping = 0;
    float m_MaxAngularVelocity;
    int32_t m_SolverIterations;
    float m_Mass = 1;
    Vector3f m_Inertia = Vector3f::one;
    bool m_HasMassRequest = false;
    // The shapes that were changed or removed since the request, as they were then, by their numbers.
    std::map<uint32_t, MassPart> m_PartsAtRequest;
    Vector3f m_VelocityBeforeStep, m_VelocityAfterStep;
    Pose m_PoseBeforeStep;
    Vector3f m_PositionRemainder;
    Vector3f m_SteadyForce;
    bool m_IsHeld = false;
    bool m_WasAsleep = false;
    BodyPin m_Pin;
    // From which the velocity has to stay close to fall asleep.
    Vector3f m_RestVelocity;
    // How far the body has been carried since the last step.
    Vector3f m_CarriedDisplacement;

    std::vector<Joint*> m_Joints;

    // Used while the body is kinematic.
    bool m_HasTarget = false;
    Pose m_Target;
    int32_t m_StepsAtRest = 0;
};

}  // namespace PhysicsKit
