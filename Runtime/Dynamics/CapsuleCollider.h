#pragma once

#include "Runtime/Dynamics/Collider.h"

// The local axis along which a capsule lies.
enum class CapsuleDirection : int32_t { kX = 0, kY = 1, kZ = 2 };

class CapsuleCollider : public Collider {
    ENGINE_CLASS(CapsuleCollider, Collider, 136)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits an upright capsule to the game object's rendered bounds.
    void ApplyDefaults() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center) { ChangePlacement(m_Center, center); }
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    // The height includes both caps.
    float GetHeight() const { return m_Height; }
    void SetHeight(float height) { ChangeGeometry(m_Height, height); }
    CapsuleDirection GetDirection() const { return m_Direction; }
    void SetDirection(CapsuleDirection direction) { ChangePlacement(m_Direction, direction); }

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override;

 private:
    float m_Radius = 0.5f;
    float m_Height = 1;
    CapsuleDirection m_Direction = CapsuleDirection::kY;
    Vector3f m_Center;
};
