#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/JointSettings.h"

namespace PhysicsKit {
struct WheelContact;
}

// How a tyre grips by the speed at which it slips. Scripts copy the record whole.
struct WheelFrictionCurve {
    static constexpr const char* kTypeName = "WheelFrictionCurve";
    template <class Context>
    void Transfer(Context& transfer);

    float extremumSlip = 1;
    float extremumValue = 0.02f;
    float asymptoteSlip = 2;
    float asymptoteValue = 0.01f;
    float stiffnessFactor = 1000000;
};

// A wheel of the vehicle whose rigid body is above it, with suspension, drive, brake and steering.
class WheelCollider : public Collider {
    ENGINE_CLASS(WheelCollider, Collider, 146)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits the wheel to what the game object shows.
    void ApplyDefaults() override;
    void CreateShape() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    float GetSuspensionDistance() const { return m_SuspensionDistance; }
    void SetSuspensionDistance(float distance);
    const JointSpring& GetSuspensionSpring() const { return m_SuspensionSpring; }
    void SetSuspensionSpring(const JointSpring& spring);
    float GetMass() const { return m_Mass; }
    void SetMass(float mass);
    const WheelFrictionCurve& GetForwardFriction() const { return m_ForwardFriction; }
    void SetForwardFriction(const WheelFrictionCurve& curve);
    const WheelFrictionCurve& GetSidewaysFriction() const { return m_SidewaysFriction; }
    void SetSidewaysFriction(const WheelFrictionCurve& curve);

    // The next three end with the shape, and are 0 without one. The angle is in degrees.
    float GetMotorTorque() const;
    void SetMotorTorque(float torque);
    float GetBrakeTorque() const;
    void SetBrakeTorque(float torque);
    float GetSteerAngle() const;
    void SetSteerAngle(float degrees);
    float GetRpm() const;
    // Null in the air.
    const PhysicsKit::WheelContact* GetGroundContact() const;

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override { return {m_Center}; }
    void OnTransformChanged(int32_t changeMask) override;
    void OnScaleChanged() override { ApplySettings(); }

 private:
    PhysicsKit::Wheel* GetWheel() const;
    void ApplySettings();
    void WakeVehicle();

    Vector3f m_Center;
    float m_Radius = 1;
    float m_SuspensionDistance = 0.1f;
    JointSpring m_SuspensionSpring{1, 0, 0};
    float m_Mass = 1;
    WheelFrictionCurve m_ForwardFriction;
    WheelFrictionCurve m_SidewaysFriction;
};
