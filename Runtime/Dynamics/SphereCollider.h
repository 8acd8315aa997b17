#pragma once

#include "Runtime/Dynamics/Collider.h"

class SphereCollider : public Collider {
    ENGINE_CLASS(SphereCollider, Collider, 135)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits the sphere to the game object's rendered bounds.
    void ApplyDefaults() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center) { ChangePlacement(m_Center, center); }
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius) { ChangeGeometry(m_Radius, radius); }

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override { return {m_Center}; }

 private:
    float m_Radius = 0.5f;
    Vector3f m_Center;
};
