#pragma once

#include <optional>

#include "Runtime/Dynamics/Kit/JointCoordinates.h"
#include "Runtime/Dynamics/Kit/JointDescription.h"

namespace PhysicsKit {

// Turns the description of a joint into rows, and measures the load on it.
class JointConstraint final : public Constraint {
 public:
    explicit JointConstraint(const JointDescription& description) : m_Description(description) {}

    const JointDescription& GetDescription() const { return m_Description; }
    void SetDescription(const JointDescription& description) { m_Description = description; }
    // Relative to each body's centre of mass and principal axes.
    void SetFrames(const Pose& first, const Pose& second) { m_Frames = {first, second}; }

    // In the last step that was solved: newtons, and newton metres about the anchor.
    float GetForce() const { return m_Force; }
    float GetTorque() const { return m_Torque; }

    void AddVelocityRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) override;
    void OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) override;
    void AddPositionRows(const BodyPair& bodies, std::vector<Row>& rows) const override;
    Vector3f GetLoadedLever(int end) const override { return m_Frames[end].position * m_Force; }

 private:
    enum Kind { kLinear, kAngular };

    // The joint at one moment, in world space.
    struct Measurement {
        BodyPair bodies;
        Pose first, second;
        std::array<Coordinates, 2> coordinates;
    };
    // What a hard limit remembers from one part of a step to the next.
    struct LimitState {
        // The gap, 0 or negative, that may remain when the step ends.
        float allowedGap = 0;
        // Counted from the joint's first row.
        size_t row = 0;
        // The speed of the rebound if the limit is hit in this step. The step that hits it ends exactly at
        // the limit; the rebound follows in the next.
        float possibleRebound = 0;
        float rebound = 0;
    };

    const JointAxis& GetSettings(Kind kind, int axis) const;
    std::optional<int> FindHingeAxis() const;
    int GetTwistAxis() const { return FindHingeAxis().value_or(0); }
    Measurement Measure(const BodyPair& bodies) const;
    template <class Visit>
    void VisitLimits(const Measurement& now, Visit visit) const;

    void AddLockRows(const Measurement& now, Kind kind, float deltaTime, std::vector<Row>& rows);
    void AddLimitRows(const Measurement& now, float deltaTime, size_t firstRow, std::vector<Row>& rows);
    void AddAngularDriveRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const;
    void AddDistanceRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const;

    JointDescription m_Description;
    std::array<Pose, 2> m_Frames;
    // Of the last step, including whole turns as far as the limits allow them.
    float m_Twist = 0;
    // The errors of the locked axes that may remain when the step ends, by kind.
    std::array<Vector3f, 2> m_AllowedErrors;
    // Low and high for each of the six axes.
    std::array<LimitState, 12> m_Limits;
    // Of the last step, by row.
    std::vector<float> m_Impulses;
    float m_Force = 0;
    float m_Torque = 0;
    // Applied in the last step and counted in the next, in world space.
    Vector3f m_AnticipatedForce;
    Vector3f m_AnticipatedTorque;
};

}  // namespace PhysicsKit
