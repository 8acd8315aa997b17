#pragma once

#include "Runtime/Dynamics/Collider.h"
#include "Runtime/Dynamics/JointSettings.h"
#include "Runtime/Dynamics/Kit/Wheel.h"

// A tire's curve as scripts and data files have it.
struct WheelFrictionCurve : PhysicsKit::TireCurve {
    static constexpr const char* kTypeName = "WheelFrictionCurve";
    template <class Context>
    void Transfer(Context& transfer);
};

// A wheel with suspension, motor, brake and steering, on the nearest rigid body up the hierarchy.
class WheelCollider : public Collider {
    ENGINE_CLASS(WheelCollider, Collider, 146)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits the wheel to the game object's bounds.
    void ApplyDefaults() override;
    void CreateShape() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius) { Set(m_Radius, radius); }
    float GetSuspensionDistance() const { return m_SuspensionDistance; }
    void SetSuspensionDistance(float distance) { Set(m_SuspensionDistance, distance); }
    const JointSpring& GetSuspensionSpring() const { return m_SuspensionSpring; }
    void SetSuspensionSpring(const JointSpring& spring) { Set(m_SuspensionSpring, spring); }
    float GetMass() const { return m_Mass; }
    void SetMass(float mass);
    const WheelFrictionCurve& GetForwardFriction() const { return m_ForwardFriction; }
    void SetForwardFriction(const WheelFrictionCurve& curve) { Set(m_ForwardFriction, curve); }
    const WheelFrictionCurve& GetSidewaysFriction() const { return m_SidewaysFriction; }
    void SetSidewaysFriction(const WheelFrictionCurve& curve) { Set(m_SidewaysFriction, curve); }

    // The torques and the angle, in degrees, live in the shape: they are 0 without one, and lost with it.
    float GetMotorTorque() const { return GetInput(&PhysicsKit::Wheel::motorTorque); }
    void SetMotorTorque(float torque) { SetInput(&PhysicsKit::Wheel::motorTorque, torque); }
    float GetBrakeTorque() const { return GetInput(&PhysicsKit::Wheel::brakeTorque); }
    void SetBrakeTorque(float torque) { SetInput(&PhysicsKit::Wheel::brakeTorque, torque); }
    float GetSteerAngle() const { return GetInput(&PhysicsKit::Wheel::steerAngle) / kRadiansPerDegree; }
    void SetSteerAngle(float degrees) {
        SetInput(&PhysicsKit::Wheel::steerAngle, degrees * kRadiansPerDegree);
    }
    float GetRpm() const;
    // Null in the air.
    const PhysicsKit::WheelContact* GetGroundContact() const;

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override { return {m_Center}; }
    void OnTransformChanged(TransformChange changes) override;
    void OnScaleChanged() override { ApplySettings(); }

 private:
    static constexpr float kDefaultTravelPerRadius = 0.1f;

    PhysicsKit::Wheel* GetWheel() const;
    float GetInput(float PhysicsKit::Wheel::*input) const;
    void SetInput(float PhysicsKit::Wheel::*input, float value);
    float ToWorldLength(float length) const;
    void ApplySettings();
    template <class T>
    void Set(T& setting, const T& value) {
        setting = value;
        ApplySettings();
        MarkChanged();
    }
    void WakeVehicle();

    Vector3f m_Center;
    float m_Radius = 1;
    float m_SuspensionDistance = kDefaultTravelPerRadius;
    JointSpring m_SuspensionSpring{.spring = 1};
    float m_Mass = 1;
    WheelFrictionCurve m_ForwardFriction;
    WheelFrictionCurve m_SidewaysFriction;
};
