#pragma once

#include <vector>

#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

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

// How a capsule stands on the ground.
struct Footing {
    // On an edge or a slope the capsule touches the ground above its lowest point. Steps count from there.
    float groundAboveFeet = 0;
    // While the round end rides up the edge of a step, it must not slide back.
    bool isClimbing = false;
};

// The capsule stops this many metres from an obstacle, so that the next move does not start inside it.
constexpr float kGap = 0.005f;
// In square metres. Less than this is left of a move only by rounding.
constexpr float kMinSquaredMove = 1e-10f;
// Hits on one shape are reported once for each direction of movement.
constexpr float kSameDirectionCosine = 0.99f;
// Sliding up an edge at more than 45 degrees would take most of the speed, so it is climbed as a step.
constexpr float kSteepNormalY = 0.707f;

// The way of an upright capsule, which slides along what stops it and climbs steps. The capsule itself stays
// where it is, so that any way can be tried.
class CapsuleWalk {
 public:
    CapsuleWalk(const Shape& capsule, const ControllerSettings& settings, const Vector3f& start,
                const Footing& footing, ShapeFilter isObstacle);

    // These move the position and return whether they were blocked. A stride also climbs steps.
    bool Advance(const Vector3f& displacement, SweepHit& hit);
    bool Slide(Vector3f displacement);
    bool Rise(float distance);
    bool Stride(const Vector3f& displacement);
    // Tries a blocked stride again from above the step offset.
    void ClimbStep(const Vector3f& start, const Vector3f& displacement);

    float GetFeetHeight() const { return position.y - m_Settings.height / 2 - m_Settings.radius; }
    bool IsWithinSlopeLimit(const Vector3f& normal) const;
    bool IsWalkable(const SweepHit& hit) const;
    bool FindTopOfStep(const SweepHit& hit, RayHit& top) const;
    void AddHit(const SweepHit& hit, const Vector3f& direction, float length);

    Vector3f position;
    Footing footing;
    ShapeFilter isObstacle;
    std::vector<ControllerHit> hits;

 private:
    const Scene& GetScene() const;
    bool IsWithinSlopeLimit(const Vector3f& normal, const Shape& shape) const;
    bool IsOnSlope(const SweepHit& hit) const;
    bool IsEdgeOfStep(const SweepHit& hit) const {
        RayHit top;
        return FindTopOfStep(hit, top);
    }

    const Shape& m_Capsule;
    const ControllerSettings& m_Settings;
    // The world height of the highest step that can be climbed on this way.
    const float m_HighestStep;
};

}  // namespace PhysicsKit
