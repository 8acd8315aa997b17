#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Math/Vector3.h"

// Applies a force and a torque to the rigid body of its game object in every fixed step while it is enabled.
class ConstantForce : public Behaviour {
    ENGINE_CLASS(ConstantForce, Behaviour, 75)
    ENGINE_FIELDS

    using Behaviour::Behaviour;

    void FixedUpdate() override;
    void AddToManager() override;
    void RemoveFromManager() override;
    void RejoinLevelManagers() override { AddToManager(); }

    // The relative force and torque are in the body's local space.
    const Vector3f& GetForce() const { return m_Force; }
    void SetForce(const Vector3f& force) { m_Force = force; }
    const Vector3f& GetRelativeForce() const { return m_RelativeForce; }
    void SetRelativeForce(const Vector3f& force) { m_RelativeForce = force; }
    const Vector3f& GetTorque() const { return m_Torque; }
    void SetTorque(const Vector3f& torque) { m_Torque = torque; }
    const Vector3f& GetRelativeTorque() const { return m_RelativeTorque; }
    void SetRelativeTorque(const Vector3f& torque) { m_RelativeTorque = torque; }

 private:
    Vector3f m_Force;
    Vector3f m_RelativeForce;
    Vector3f m_Torque;
    Vector3f m_RelativeTorque;
};
