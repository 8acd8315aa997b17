#pragma once

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/CapsuleWalk.h"
#include "Runtime/Utilities/EnumFlags.h"

namespace PhysicsKit {

// The sides of the capsule that collided during a move.
enum CollisionSide : uint32_t { kSides = 1, kAbove = 2, kBelow = 4 };

// An upright capsule that moves as far as there is room: it slides along walls, climbs steps and stops on the
// ground. Bodies bounce off it.
class CapsuleController final : public Actor {
 public:
    CapsuleController(const Vector3f& position, const ControllerSettings& settings, Collider* collider,
                      uint32_t layer);

    // Null if the settings are invalid.
    Shape* GetShape() const { return GetShapes().empty() ? nullptr : GetShapes()[0].get(); }
    Vector3f GetPosition() const { return GetPose().position; }
    void SetSettings(const ControllerSettings& settings);

    // Returns the sides that collided and fills in the hits. Moves shorter than the minimum distance are
    // ignored.
    CollisionSide Move(const Vector3f& displacement, float minimumDistance, std::vector<ControllerHit>& hits);

    void SetPose(const Pose& pose) override;
    // Call this when a step has moved the carrier. What the capsule touches has seen that in the step.
    void FollowCarrier(const Pose& pose) {
        SetPose(pose);
        ForgetDisplacement();
    }
    // The next body above the capsule in the engine's hierarchy, or null.
    const Body* FindCarrier() const;
    // Whether the last move ended on the actor, and the capsule is still there.
    bool StandsOn(const Actor& ground) const;
    // Call this when an obstacle has moved since the last step. The next move takes the capsule out of its
    // way.
    void GiveWay(const Shape& pusher);

    bool IsAwake() const override { return true; }
    const CapsuleController* AsCharacter() const override { return this; }
    // Valid during a step, in which several threads read them: the carrier, whose way the capsule follows
    // only after the step, and its velocity there at the beginning.
    const Body* GetCarrierInStep() const { return m_CarrierInStep; }
    const Vector3f& GetCarrierVelocityInStep() const { return m_CarrierVelocityInStep; }

    // Called by the scene once the bodies are prepared for a step.
    void PrepareStep();
    // Called by the scene once the capsule has given way to what scripts move.
    void FinishStep();

 private:
    friend class Scene;

    Motion GetMotion() const override { return kKinematic; }
    bool IsObstacle(const Shape& shape) const;
    bool StandsWhereItLanded(const Shape& ground) const;
    CapsuleWalk StartWalk(const Vector3f& start) const;
    bool Fall(CapsuleWalk& walk, float distance);
    SweepHit FindGround(const Vector3f& start, float reach, const SweepHit& hit) const;
    float GetSink(const SweepHit& hit) const;

    // ---- Between two moves (CapsulePushing.cpp)

    bool IsWaiting() const;
    // The shortest way by which the capsule would leave a shape if it were at a position.
    Vector3f GetWayOut(const Shape& obstacle, const Vector3f& position) const;
    // Takes how far the pusher has moved where the capsule was.
    void GiveWay(const Shape& pusher, const Vector3f& moved);
    // Takes what may stop the capsule on its way.
    void StepAside(CapsuleWalk& walk, const Vector3f& push, const ShapeFilter& standsInTheWay);
    // Returns where the capsule gets to.
    Vector3f LeaveOverlaps();

    ControllerSettings m_Settings;
    IntrusiveListNode<CapsuleController> m_CharacterNode{this};
    Footing m_Footing;
    // How the last move ended: where, on which shape, and where that was.
    Vector3f m_LandingPlace;
    bool m_IsOnGround = false;
    uint32_t m_GroundNumber = 0;
    Pose m_GroundPose;
    uint32_t m_FrameOfMove = 0;
    // How far obstacles have pushed the capsule since then.
    Vector3f m_Push;
    Vector3f m_PositionInLastStep;
    const Body* m_CarrierInStep = nullptr;
    Vector3f m_CarrierVelocityInStep;
};

}  // namespace PhysicsKit

template <>
constexpr bool kIsFlagEnum<PhysicsKit::CollisionSide> = true;
