#pragma once

#include "Runtime/Dynamics/Collider.h"

class CapsuleCollider : public Collider {
    ENGINE_CLASS(CapsuleCollider, Collider, 136)
    ENGINE_FIELDS

    using Collider::Collider;

    // Fits the capsule to what the game object shows, upright.
    void ApplyDefaults() override;

    const Vector3f& GetCenter() const { return m_Center; }
    void SetCenter(const Vector3f& center);
    float GetRadius() const { return m_Radius; }
    void SetRadius(float radius);
    // With both caps.
    float GetHeight() const { return m_Height; }
    void SetHeight(float height);
    // The axis along which it lies: 0 is x, 1 y and 2 z.
    int32_t GetDirection() const { return m_Direction; }
    void SetDirection(int32_t direction);

 protected:
    std::optional<PhysicsKit::Geometry> MakeGeometry() override;
    PhysicsKit::Pose GetPlacement() const override;

 private:
    float m_Radius = 0.5f;
    float m_Height = 1;
    int32_t m_Direction = 1;
    Vector3f m_Center;
};
