#pragma once

#include "Runtime/Dynamics/Collider.h"

// A line segment that extends down from its centre, for use as a simple wheel or foot.
class RaycastCollider : public Collider {
    ENGINE_CLASS(RaycastCollider, Collider, 140)
    ENGINE_FIELDS

    using Collider::Collider;

    // Extends from the centre of the rendered bounds to their bottom.
    void ApplyDefaults() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center) { ChangePlacement(m_Center, center); }
    float GetLength() const { return m_Length; }
    void SetLength(float length);

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override;

 private:
    Vector3f m_Center;
    float m_Length = 1;
};
