#pragma once

#include <algorithm>
#include <optional>

#include "Runtime/Dynamics/Kit/JointDescription.h"
#include "Runtime/Dynamics/Kit/Solver/JointCoordinates.h"

namespace PhysicsKit {

// Turns the description of a joint into rows, and measures the load on it.
class JointConstraint final : public Constraint {
 public:
    explicit JointConstraint(const JointDescription& description) { SetDescription(description); }

    const JointDescription& GetDescription() const { return m_Description; }
    void SetDescription(const JointDescription& description);
    // Relative to each body's centre of mass and principal axes.
    void SetFrames(const Pose& first, const Pose& second) { m_Frames = {first, second}; }

    // In the last step that was solved: newtons, and newton metres about the anchor.
    float GetForce() const { return Magnitude(m_Pull); }
    float GetTorque() const { return m_Torque; }

    void AddRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) override;
    void ApplyForces(const BodyPair& bodies, float deltaTime) override;
    void OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) override;
    float GetLoad() const override { return GetForce(); }
    Vector3f GetPull() const override { return m_Pull; }
    Vector3f GetLever(int end) const override { return m_Frames[end].position; }
    bool IsDriving() const override;
    bool IsSprung() const override;
    bool IsJoint() const override { return true; }
    bool CanBreak() const override {
        return std::min(m_Description.breakForce, m_Description.breakTorque) < kUnlimited;
    }

 private:
    enum Kind { kLinear, kAngular };

    // The joint at one moment, in world space.
    struct Measurement {
        BodyPair bodies;
        Pose first, second;
        // From the first to the second, more exact than the difference of their positions.
        Vector3f offset;
        std::array<Coordinates, 2> coordinates;
    };

    const JointAxis& GetSettings(Kind kind, int axis) const {
        return kind == kLinear ? m_Description.linear[axis] : m_Description.angular[axis];
    }
    int GetTwistAxis() const { return m_HingeAxis.value_or(0); }
    Measurement Measure(const BodyPair& bodies) const;
    template <class Visit>
    void VisitLimits(const Measurement& now, float deltaTime, Visit visit) const;

    void AddLockRows(const Measurement& now, Kind kind, float deltaTime, std::vector<Row>& rows) const;
    void AddLimitRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const;
    void AddAngularDriveRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const;
    void AddDistanceRows(const Measurement& now, float deltaTime, std::vector<Row>& rows) const;

    JointDescription m_Description;
    // The only axis that can turn, if there is just one. It is measured as the twist, which has no
    // singularity.
    std::optional<int> m_HingeAxis;
    std::array<Pose, 2> m_Frames;
    // Of the last step, including whole turns as far as the limits allow them.
    float m_Twist = 0;
    // With which the last step pressed the joint against its angular limits.
    float m_LimitTorque = 0;
    Vector3f m_Pull;
    float m_Torque = 0;
};

}  // namespace PhysicsKit
