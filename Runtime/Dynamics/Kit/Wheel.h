#pragma once

#include "Runtime/Math/Vector3.h"

namespace PhysicsKit {

class Body;
class Shape;
struct Pose;

// The force, in newtons, with which a tyre holds against slipping, by the speed of the slip: it climbs to a
// peak, and falls from there to what is left at greater speeds.
struct TireCurve {
    float extremumSlip = 1;
    float extremumValue = 0.02f;
    float asymptoteSlip = 2;
    float asymptoteValue = 0.01f;
    // Multiplies both values.
    float stiffness = 1000000;

    float GetForce(float slip) const;
};

struct WheelSettings {
    float radius = 0.5f;
    // How far the wheel hangs down, in metres, when nothing is below it.
    float suspensionTravel = 0.1f;
    float spring = 1;
    float damper = 0;
    // Where the spring rests: 0 all the way down, 1 all the way up.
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
    // How much faster than the ground the tyre moves, in metres a second.
    float forwardSlip = 0;
    float sidewaysSlip = 0;
};

// A wheel without a body of its own: it feels for the ground along -y of its shape, holds its vehicle up by a
// spring, and drives, brakes and steers it by the grip of its tyre.
class Wheel {
 public:
    WheelSettings settings;
    // Newton metres.
    float motorTorque = 0;
    float brakeTorque = 0;
    // Radians about y.
    float steerAngle = 0;

    // Radians a second.
    float GetAxleSpeed() const { return m_AxleSpeed; }
    const WheelContact& GetContact() const { return m_Contact; }
    // Before the shape below the wheel goes.
    void ForgetGround(const Shape& ground) {
        if (m_Contact.shape == &ground) m_Contact = {};
    }

    void Simulate(Body& vehicle, const Pose& pose, float deltaTime);

 private:
    bool FindGround(const Body& vehicle, const Pose& pose, float& compression);
    void Suspend(Body& vehicle, float compression, float deltaTime);
    void Roll(Body& vehicle, float deltaTime);
    void HoldSideways(Body& vehicle, float deltaTime);

    float m_AxleSpeed = 0;
    WheelContact m_Contact;
};

}  // namespace PhysicsKit
