#pragma once

#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Utilities/EnumFlags.h"

namespace PhysicsKit {

// The sides of the capsule that collided during a move.
enum CollisionSide : uint32_t { kSides = 1, kAbove = 2, kBelow = 4 };

struct ControllerSettings {
    float radius = 0.5f;
    // The distance between the centres of the caps.
    float height = 1;
    // The cosine of the steepest slope that can be walked up.
    float slopeLimit = 0.707f;
    // The highest step that is climbed.
    float stepOffset = 0.3f;
    // A grounded capsule follows ground that drops by up to this much in a move.
    float skinWidth = 0.08f;
};

struct ControllerHit {
    Shape* shape;
    Vector3f point;
    // Points away from the shape.
    Vector3f normal;
    Vector3f direction;
    float length;
};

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
    // The capsule moves through the shapes that the filter rejects, such as those that it carries.
    void SetObstacleFilter(ShapeFilter filter) { m_IsObstacle = std::move(filter); }
    // Takes a test for bodies with which the capsule moves wherever it stands, such as its parent's.
    void SetCompanionTest(std::function<bool(const Rigidbody&)> test) { m_IsCompanion = std::move(test); }
    // Takes a function that returns the body of which the capsule's owner is a part, or null.
    void SetCarrierFinder(std::function<const Body*()> find) { m_FindCarrier = std::move(find); }

    // Returns the sides that collided and fills in the hits. Moves shorter than the minimum distance are
    // ignored.
    CollisionSide Move(const Vector3f& displacement, float minimumDistance, std::vector<ControllerHit>& hits);

    void SetPose(const Pose& pose) override;
    // The shortest way by which the capsule would leave a shape if it were at a position.
    Vector3f GetWayOut(const Shape& obstacle, const Vector3f& position) const;
    // Call this when an obstacle has moved since the last step. The next move takes the capsule out of its
    // way.
    void GiveWay(const Shape& pusher);

    bool IsAwake() const override { return true; }
    bool IsAttachedTo(const Actor& other) const override;
    const Body* GetCarrier() const override { return m_Carrier; }
    Vector3f GetCarrierVelocity() const override { return m_CarrierVelocity; }

    // Called by the scene once the bodies are prepared for a step.
    void PrepareStep();
    // Called by the scene once the capsule has given way to what scripts move.
    void FinishStep(float deltaTime);

 private:
    friend class Scene;

    Motion GetMotion() const override { return kKinematic; }
    bool StandsWhereItLanded(const Shape& ground) const;
    bool IsWaiting() const;
    // Takes how far the pusher has moved where the capsule was.
    void GiveWay(const Shape& pusher, const Vector3f& moved);
    // Takes what may stop the capsule on its way.
    void StepAside(const Vector3f& push, const ShapeFilter& standsInTheWay);
    void LeaveOverlaps();
    float GetFeetHeight() const { return m_Position.y - m_Settings.height / 2 - m_Settings.radius; }
    bool IsWithinSlopeLimit(const Vector3f& normal) const;
    bool IsWithinSlopeLimit(const Vector3f& normal, const Shape& shape) const;
    bool IsOnSlope(const SweepHit& hit) const;
    bool IsWalkable(const SweepHit& hit) const;
    bool FindTopOfStep(const SweepHit& hit, RayHit& top) const;
    bool IsEdgeOfStep(const SweepHit& hit) const {
        RayHit top;
        return FindTopOfStep(hit, top);
    }
    void FindHighestStep();
    // These move m_Position and return whether they were blocked. A stride also climbs steps.
    bool Advance(const Vector3f& displacement, SweepHit& hit);
    bool Slide(Vector3f displacement, std::vector<ControllerHit>& hits);
    bool Rise(float distance, std::vector<ControllerHit>& hits);
    bool Stride(const Vector3f& displacement, std::vector<ControllerHit>& hits);
    void ClimbStep(const Vector3f& start, const Vector3f& displacement);
    float GetSink(const SweepHit& hit) const;
    const Shape& FindGround(const Vector3f& start, float reach, const SweepHit& hit) const;
    bool Fall(float distance, std::vector<ControllerHit>& hits);

    ControllerSettings m_Settings;
    // The capsule's position during a move.
    Vector3f m_Position;
    ShapeFilter m_IsObstacle = [](const Shape&) { return true; };
    std::function<bool(const Rigidbody&)> m_IsCompanion = [](const Rigidbody&) { return false; };
    std::function<const Body*()> m_FindCarrier = [] { return nullptr; };
    IntrusiveListNode<CapsuleController> m_CharacterNode{this};
    // These are valid during a step, in which several threads read them.
    const Body* m_Carrier = nullptr;
    Vector3f m_CarrierVelocity;
    // How far obstacles have pushed the capsule since its last move.
    Vector3f m_Push;
    Vector3f m_PositionInLastStep;
    // In seconds since the last move.
    float m_IdleTime = 0;
    bool m_IsOnGround = false;
    // The shape on which the last move ended, and where it was.
    uint32_t m_GroundNumber = 0;
    Pose m_GroundPose;
    // While the round end rides up the edge of a step, it must not slide back.
    bool m_IsClimbing = false;
    // On an edge or a slope the capsule touches the ground above its lowest point. Steps count from there.
    float m_GroundAboveFeet = 0;
    // The world height of the highest step that this move can climb.
    float m_HighestStep = 0;
};

}  // namespace PhysicsKit

template <>
constexpr bool kIsFlagEnum<PhysicsKit::CollisionSide> = true;
