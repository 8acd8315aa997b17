#pragma once

#include "Runtime/Dynamics/Collider.h"

class BoxCollider : public Collider {
    ENGINE_CLASS(BoxCollider, Collider, 65)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits the box to the game object's rendered bounds.
    void ApplyDefaults() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center) { ChangePlacement(m_Center, center); }
    const Vector3f& GetSize() const { return m_Size; }
    void SetSize(const Vector3f& size) { ChangeGeometry(m_Size, size); }

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override { return {m_Center}; }

 private:
    Vector3f m_Size = Vector3f::one;
    Vector3f m_Center;
};
