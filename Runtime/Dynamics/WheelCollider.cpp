#include "Runtime/Dynamics/WheelCollider.h"

#include <utility>

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(WheelCollider)

// Kilograms.
constexpr float kMinimumWheelMass = 0.00001f;
// Of new wheels. A data file without curves gets those of TireCurve.
constexpr WheelFrictionCurve kDefaultFriction{
    {.extremumValue = 20000, .asymptoteValue = 10000, .stiffnessFactor = 1}};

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
    // Skips Collider's fields: a wheel has no material and is never a trigger.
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
    const AABB bounds = GetRenderedBounds(1);
    m_Center = bounds.m_Center;
    m_Radius = bounds.m_Extent.y;
    m_SuspensionDistance = kDefaultTravelPerRadius * bounds.m_Extent.y;
    m_ForwardFriction = m_SidewaysFriction = kDefaultFriction;
    UpdatePose();
    ApplySettings();
}

// ---- The shape

float WheelCollider::ToWorldLength(float length) const {
    return std::max(std::abs(length * GetTransform().GetLossyScale().y), kMinColliderSize);
}

std::optional<PhysicsKit::Geometry> WheelCollider::MakeGeometry() {
    return PhysicsKit::WheelGeometry{ToWorldLength(m_Radius)};
}

void WheelCollider::CreateShape() {
    if (GetIsTrigger()) SetIsTrigger(false);
    Super::CreateShape();
    ApplySettings();
}

PhysicsKit::Wheel* WheelCollider::GetWheel() const {
    return GetShape() ? GetShape()->GetWheel() : nullptr;
}

void WheelCollider::ApplySettings() {
    PhysicsKit::Wheel* wheel = GetWheel();
    if (!wheel) return;
    UpdateGeometry();
    PhysicsKit::WheelSettings& settings = wheel->settings;
    settings.radius = ToWorldLength(m_Radius);
    settings.suspensionTravel = ToWorldLength(m_SuspensionDistance);
    settings.spring = m_SuspensionSpring.spring;
    settings.damper = m_SuspensionSpring.damper;
    settings.restPosition = m_SuspensionSpring.targetPosition;
    settings.mass = std::max(m_Mass, kMinimumWheelMass);
    settings.forwardTire = m_ForwardFriction;
    settings.sidewaysTire = m_SidewaysFriction;
    WakeVehicle();
}

void WheelCollider::WakeVehicle() {
    if (Rigidbody* vehicle = GetRigidbody()) vehicle->GetBody().WakeUp();
}

void WheelCollider::OnTransformChanged(TransformChange changes) {
    Super::OnTransformChanged(changes);
    if (!PhysicsMovesTransforms::IsActive()) WakeVehicle();
}

// ---- Settings

void WheelCollider::SetCenter(const Vector3f& center) {
    ChangePlacement(m_Center, center);
    WakeVehicle();
}

void WheelCollider::SetMass(float mass) {
    Set(m_Mass, std::max(mass, kMinimumWheelMass));
}

// ---- Driving

float WheelCollider::GetInput(float PhysicsKit::Wheel::*input) const {
    const PhysicsKit::Wheel* wheel = GetWheel();
    return wheel ? wheel->*input : 0;
}

void WheelCollider::SetInput(float PhysicsKit::Wheel::*input, float value) {
    PhysicsKit::Wheel* wheel = GetWheel();
    if (wheel && std::exchange(wheel->*input, value) != value) return WakeVehicle();
    // Scripts set the inputs of all cars in each frame, also of those that other players have parked.
    if (Rigidbody* vehicle = GetRigidbody()) vehicle->GetBody().WakeUnlessPinned();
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
