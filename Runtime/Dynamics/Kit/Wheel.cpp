#include "Runtime/Dynamics/Kit/Wheel.h"

#include <algorithm>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Scene.h"

namespace PhysicsKit {

float TireCurve::GetForce(float slip) const {
    const auto blend = [](float from, float to, float t) { return from + (to - from) * t * t * (3 - 2 * t); };
    const float speed = std::abs(slip);
    if (speed < extremumSlip) {
        // Steep at first, level at the peak.
        const float t = speed / extremumSlip;
        return extremumValue * t * (2 - t) * stiffness;
    }
    if (speed >= asymptoteSlip) return asymptoteValue * stiffness;
    const float t = (speed - extremumSlip) / (asymptoteSlip - extremumSlip);
    return blend(extremumValue, asymptoteValue, t) * stiffness;
}

void Wheel::Simulate(Body& vehicle, const Pose& pose, float deltaTime) {
    float compression = 0;
    if (!FindGround(vehicle, pose, compression)) {
        m_Contact = {};
        const float inertia = settings.mass * settings.radius * settings.radius / 2;
        m_AxleSpeed += motorTorque * deltaTime / inertia;
        const float brake = brakeTorque * deltaTime / inertia;
        m_AxleSpeed -= std::clamp(m_AxleSpeed, -brake, brake);
        return;
    }
    Suspend(vehicle, compression, deltaTime);
    Roll(vehicle, deltaTime);
    HoldSideways(vehicle, deltaTime);
}

bool Wheel::FindGround(const Body& vehicle, const Pose& pose, float& compression) {
    const float reach = settings.radius + settings.suspensionTravel;
    const Vector3f down = QuaternionRotateVector(pose.rotation, -Vector3f::yAxis);
    RayHit hit;
    RayQuery query{{pose.position, down}, reach};
    query.ignoredActor = &vehicle;
    query.hitsTriggers = false;
    if (!vehicle.GetScene()->Raycast(query, hit)) return false;

    compression = reach - hit.distance;
    m_Contact.shape = hit.shape;
    m_Contact.point = hit.point;
    m_Contact.normal = hit.normal;
    const Quaternionf steered = pose.rotation * QuaternionFromAxisAngle(Vector3f::yAxis, steerAngle);
    const Vector3f axle = QuaternionRotateVector(steered, Vector3f::xAxis);
    m_Contact.forward = NormalizeVector3fSafe(Vector3f::Cross(axle, hit.normal));
    m_Contact.sideways = Vector3f::Cross(hit.normal, m_Contact.forward);
    return true;
}

// Of the vehicle against what it stands on.
static Vector3f GetVelocityOverGround(const Body& vehicle, const WheelContact& contact) {
    return vehicle.GetVelocityAt(contact.point) - contact.shape->GetActor().GetVelocityBeforeStep();
}

void Wheel::Suspend(Body& vehicle, float compression, float deltaTime) {
    const Vector3f velocity = GetVelocityOverGround(vehicle, m_Contact);
    const float closingSpeed = -Dot(velocity, m_Contact.normal);
    const float rest = settings.restPosition * settings.suspensionTravel;
    float impulse = (settings.spring * (compression - rest) + settings.damper * closingSpeed) * deltaTime;
    // At the end of its travel the suspension is as hard as the axle.
    if (compression > settings.suspensionTravel) {
        const float inverseMass = vehicle.GetInverseMassAt(m_Contact.point, m_Contact.normal);
        impulse = std::max(impulse, closingSpeed / inverseMass);
    }
    // The ground does not pull.
    impulse = std::max(impulse, 0.0f);
    m_Contact.force = impulse / deltaTime;
    vehicle.ApplyImpulse(m_Contact.normal * impulse, m_Contact.point);
}

// The tyre and the ground exchange an impulse that the axle, the brake and the vehicle share.
void Wheel::Roll(Body& vehicle, float deltaTime) {
    const float radius = settings.radius;
    const float inertia = settings.mass * radius * radius / 2;
    const Vector3f velocity = GetVelocityOverGround(vehicle, m_Contact);
    const float groundSpeed = Dot(velocity, m_Contact.forward);
    const float vehicleInverseMass = vehicle.GetInverseMassAt(m_Contact.point, m_Contact.forward);
    const float driven = inertia * m_AxleSpeed + motorTorque * deltaTime;
    const float brake = brakeTorque * deltaTime;
    const auto limit = [&](float impulse, float slip) {
        const float most = settings.forwardTire.GetForce(slip) * deltaTime;
        return std::clamp(impulse, -most, most);
    };

    // Can the brake hold the wheel still?
    float impulse = limit(-groundSpeed / vehicleInverseMass, groundSpeed);
    const float held = driven - impulse * radius;
    if (brake > 0 && std::abs(held) <= brake) {
        m_AxleSpeed = 0;
    } else {
        const float turning = driven - std::copysign(std::min(brake, std::abs(held)), held);
        const float slip = turning / inertia * radius - groundSpeed;
        impulse = limit(slip / (vehicleInverseMass + radius * radius / inertia), slip);
        m_AxleSpeed = (turning - impulse * radius) / inertia;
    }
    m_Contact.forwardSlip = m_AxleSpeed * radius - groundSpeed;
    vehicle.ApplyImpulse(m_Contact.forward * impulse, m_Contact.point);
}

void Wheel::HoldSideways(Body& vehicle, float deltaTime) {
    const Vector3f velocity = GetVelocityOverGround(vehicle, m_Contact);
    const float slip = Dot(velocity, m_Contact.sideways);
    const float most = settings.sidewaysTire.GetForce(slip) * deltaTime;
    const float impulse = -slip / vehicle.GetInverseMassAt(m_Contact.point, m_Contact.sideways);
    m_Contact.sidewaysSlip = slip;
    vehicle.ApplyImpulse(m_Contact.sideways * std::clamp(impulse, -most, most), m_Contact.point);
}

}  // namespace PhysicsKit
