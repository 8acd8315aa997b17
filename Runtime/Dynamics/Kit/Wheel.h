#pragma once

#include <memory>

#include "Runtime/Dynamics/Kit/Solver/Constraint.h"

struct AABB;

namespace PhysicsKit {

class Actor;
class Body;
class ConstraintLink;
class Shape;

// The force of a tire, in newtons, as a function of its slip speed: it rises to a peak, then falls to an
// asymptote. Scripts have the fields in this order.
struct TireCurve {
    float extremumSlip = 1;
    float extremumValue = 0.02f;
    float asymptoteSlip = 2;
    float asymptoteValue = 0.01f;
    // Multiplies both values.
    float stiffnessFactor = 1000000;

    float GetForce(float slip) const;
};

struct WheelSettings {
    float radius = 0.5f;
    // How far the wheel hangs down in the air, in metres.
    float suspensionTravel = 0.1f;
    float spring = 1;
    float damper = 0;
    // Where the spring is relaxed: 0 fully extended, 1 fully compressed.
    float restPosition = 0;
    TireCurve forwardTire;
    TireCurve sidewaysTire;
    float mass = 1;
};

struct WheelContact {
    // Null in the air.
    const Shape* shape = nullptr;
    Vector3f point;
    Vector3f normal;
    Vector3f forward;
    Vector3f sideways;
    // Of the suspension, in newtons.
    float force = 0;
    // How much faster the tire turns than the ground passes, and how fast it slides, in metres per second.
    float forwardSlip = 0;
    float sidewaysSlip = 0;
};

// A ray-cast wheel: it finds the ground along -y of its shape, carries its vehicle on a spring, and drives,
// brakes and steers it through the friction of its tire. The first body of its rows is the ground.
class Wheel final : private Constraint {
 public:
    explicit Wheel(const Shape& shape);
    ~Wheel();

    WheelSettings settings;
    // Newton metres.
    float motorTorque = 0;
    float brakeTorque = 0;
    // Radians about y.
    float steerAngle = 0;

    // Whether the motor turns the wheel, against its brake.
    bool IsDriving() const override { return GetDriveTorque() > 0; }
    // Radians per second.
    float GetAxleSpeed() const { return m_Axle.speed; }
    const WheelContact& GetContact() const { return m_Contact; }
    Actor& GetActor() const;

    // For the scene.
    void ForgetGround(const Shape& ground);
    // Something has changed within these bounds.
    void WakeVehicleNear(const AABB& bounds);
    void PrepareStep(float deltaTime);
    void FinishStep();

 private:
    // The order of the rows. A wheel that is only about to land has just the first, and only a brake that is
    // pressed has the last.
    enum RowIndex { kBumpStopRow, kSpringRow, kSidewaysRow, kForwardRow, kBrakeRow };

    void AddRows(const BodyPair& bodies, float deltaTime, std::vector<Row>& rows) override;
    void ApplyForces(const BodyPair& bodies, float deltaTime) override;
    void OnSolved(const BodyPair& bodies, std::span<const Row> rows, float deltaTime) override;

    Body* GetVehicle() const;
    // From its middle to where it touches the ground with its suspension extended.
    float GetReach() const { return settings.radius + settings.suspensionTravel; }
    float GetInertia() const { return settings.mass * settings.radius * settings.radius / 2; }
    // Of the motor, beyond what the brake holds.
    float GetDriveTorque() const;
    bool HasGroundChanged() const;
    const Shape* FindGround(const Body& vehicle, float deltaTime);
    void SpinInAir(float deltaTime);
    const Shape& m_Shape;
    Axle m_Axle;
    WheelContact m_Contact;
    // At the end of the last step.
    float m_TreadStretch = 0;

    // The rest is valid during a step in which the wheel is on or near the ground.
    std::unique_ptr<ConstraintLink> m_Link;
    // When the ground was found, in metres; 0 when fully extended.
    float m_Compression = 0;
    // The lowest point of the fully compressed wheel, which has to stay above the ground's plane.
    struct BumpStop {
        Vector3f tirePoint;
        Vector3f groundPoint;
        Vector3f normal;

        float GetGap() const { return Dot(tirePoint - groundPoint, normal); }
    };
    BumpStop LocateBumpStop(const BodyPair& bodies) const;
    // In metres, sideways.
    float GetTreadStretch(const BumpStop& now) const;
    void AddTireRows(const BodyPair& bodies, const BumpStop& now, float deltaTime, std::vector<Row>& rows);

    // In world space when the ground was found, and relative to the two solver bodies.
    BumpStop m_BumpStop;
    BumpStop m_LocalBumpStop;
};

}  // namespace PhysicsKit
