#include "Runtime/Dynamics/WheelCollider.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/GameObjectBounds.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Wheel.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(WheelCollider)

constexpr float kLeastWheelMass = 0.00001f;

template <class Context>
void WheelFrictionCurve::Transfer(Context& transfer) {
    transfer.Transfer(extremumSlip, "extremumSlip", kMetaSetting);
    transfer.Transfer(extremumValue, "extremumValue", kMetaSetting);
    transfer.Transfer(asymptoteSlip, "asymptoteSlip", kMetaSetting);
    transfer.Transfer(asymptoteValue, "asymptoteValue", kMetaSetting);
    transfer.Transfer(stiffnessFactor, "stiffnessFactor", kMetaSetting);
}

template <class Context>
void WheelCollider::Transfer(Context& transfer) {
    // A wheel has neither material nor trigger.
    Component::Transfer(transfer);
    transfer.Transfer(m_Center, "m_Center");
    transfer.Transfer(m_Radius, "m_Radius", kMetaSetting);
    transfer.Transfer(m_SuspensionDistance, "m_SuspensionDistance", kMetaSetting);
    transfer.Transfer(m_SuspensionSpring, "m_SuspensionSpring", kMetaSetting);
    transfer.Transfer(m_Mass, "m_Mass", kMetaSetting);
    transfer.Transfer(m_ForwardFriction, "m_ForwardFriction");
    transfer.Transfer(m_SidewaysFriction, "m_SidewaysFriction");
}
IMPLEMENT_ENGINE_FIELDS(WheelCollider)

void WheelCollider::ApplyDefaults() {
    AABB bounds{{}, Vector3f::one};
    if (const GameObject* gameObject = GetGameObject()) {
        AABB shown;
        if (GetGameObjectLocalAABB(*gameObject, shown)) bounds = shown;
    }
    m_Center = bounds.m_Center;
    m_Radius = bounds.m_Extent.y;
    m_SuspensionDistance = 0.1f * bounds.m_Extent.y;
    m_SuspensionSpring = {1, 0, 0};
    m_Mass = 1;
    m_ForwardFriction = m_SidewaysFriction = {1, 20000, 2, 10000, 1};
    UpdatePose();
    ApplySettings();
}

// ---- The shape

std::optional<PhysicsKit::Geometry> WheelCollider::MakeGeometry() {
    const float radius = std::abs(m_Radius * GetTransform().GetLossyScale().y);
    return PhysicsKit::WheelGeometry{std::max(radius, kLeastColliderSize)};
}

void WheelCollider::CreateShape() {
    if (GetIsTrigger()) SetIsTrigger(false);
    Super::CreateShape();
    ApplySettings();
}

PhysicsKit::Wheel* WheelCollider::GetWheel() const {
    return GetShape() ? GetShape()->GetWheel() : nullptr;
}

static PhysicsKit::TireCurve ToTireCurve(const WheelFrictionCurve& curve) {
    return {curve.extremumSlip, curve.extremumValue, curve.asymptoteSlip, curve.asymptoteValue,
            curve.stiffnessFactor};
}

void WheelCollider::ApplySettings() {
    PhysicsKit::Wheel* wheel = GetWheel();
    if (!wheel) return;
    UpdateGeometry();
    const float scale = std::abs(GetTransform().GetLossyScale().y);
    PhysicsKit::WheelSettings& settings = wheel->settings;
    settings.radius = std::max(std::abs(m_Radius) * scale, kLeastColliderSize);
    settings.suspensionTravel = std::max(std::abs(m_SuspensionDistance) * scale, kLeastColliderSize);
    settings.spring = m_SuspensionSpring.spring;
    settings.damper = m_SuspensionSpring.damper;
    settings.restPosition = m_SuspensionSpring.targetPosition;
    settings.mass = std::max(m_Mass, kLeastWheelMass);
    settings.forwardTire = ToTireCurve(m_ForwardFriction);
    settings.sidewaysTire = ToTireCurve(m_SidewaysFriction);
    WakeVehicle();
}

void WheelCollider::WakeVehicle() {
    if (Rigidbody* vehicle = GetRigidbody()) vehicle->GetBody().WakeUp();
}

void WheelCollider::OnTransformChanged(int32_t changeMask) {
    Super::OnTransformChanged(changeMask);
    if (!PhysicsMovesTransforms::IsActive()) WakeVehicle();
}

// ---- Settings

void WheelCollider::SetCenter(const Vector3f& center) {
    m_Center = center;
    UpdatePose();
    WakeVehicle();
    MarkChanged();
}

void WheelCollider::SetRadius(float radius) {
    m_Radius = radius;
    ApplySettings();
    MarkChanged();
}

void WheelCollider::SetSuspensionDistance(float distance) {
    m_SuspensionDistance = distance;
    ApplySettings();
    MarkChanged();
}

void WheelCollider::SetSuspensionSpring(const JointSpring& spring) {
    m_SuspensionSpring = spring;
    ApplySettings();
    MarkChanged();
}

void WheelCollider::SetMass(float mass) {
    m_Mass = std::max(mass, kLeastWheelMass);
    ApplySettings();
    MarkChanged();
}

void WheelCollider::SetForwardFriction(const WheelFrictionCurve& curve) {
    m_ForwardFriction = curve;
    ApplySettings();
    MarkChanged();
}

void WheelCollider::SetSidewaysFriction(const WheelFrictionCurve& curve) {
    m_SidewaysFriction = curve;
    ApplySettings();
    MarkChanged();
}

// ---- Driving

float WheelCollider::GetMotorTorque() const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    return wheel ? wheel->motorTorque : 0;
}

void WheelCollider::SetMotorTorque(float torque) {
    if (PhysicsKit::Wheel* wheel = GetWheel()) wheel->motorTorque = torque;
    WakeVehicle();
}

float WheelCollider::GetBrakeTorque() const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    return wheel ? wheel->brakeTorque : 0;
}

void WheelCollider::SetBrakeTorque(float torque) {
    if (PhysicsKit::Wheel* wheel = GetWheel()) wheel->brakeTorque = torque;
    WakeVehicle();
}

float WheelCollider::GetSteerAngle() const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    return wheel ? wheel->steerAngle / kRadiansPerDegree : 0;
}

void WheelCollider::SetSteerAngle(float degrees) {
    if (PhysicsKit::Wheel* wheel = GetWheel()) wheel->steerAngle = degrees * kRadiansPerDegree;
    WakeVehicle();
}

float WheelCollider::GetRpm() const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    constexpr float kRpmPerRadian = 60 / (2 * kPI);
    return wheel ? wheel->GetAxleSpeed() * kRpmPerRadian : 0;
}

const PhysicsKit::WheelContact* WheelCollider::GetGroundContact() const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    return wheel && wheel->GetContact().shape ? &wheel->GetContact() : nullptr;
}
