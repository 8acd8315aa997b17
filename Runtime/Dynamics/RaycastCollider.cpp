#include "Runtime/Dynamics/RaycastCollider.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(RaycastCollider)

constexpr float kTriggerRadius = 0.05f;

template <class Context>
void RaycastCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Center, "m_Center", kMetaSetting);
    transfer.Transfer(m_Length, "m_Length", kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(RaycastCollider)

void RaycastCollider::ApplyDefaults() {
    const AABB bounds = GetRenderedBounds(1);
    m_Center = bounds.m_Center;
    SetLength(bounds.m_Extent.y);
}

std::optional<PhysicsKit::Geometry> RaycastCollider::MakeGeometry() {
    const float length = std::abs(m_Length * GetTransform().GetLossyScale().y);
    return PhysicsKit::CapsuleGeometry{GetIsTrigger() ? kTriggerRadius : kMinColliderSize,
                                       std::max(length, kMinColliderSize)};
}

PhysicsKit::Pose RaycastCollider::GetPlacement() const {
    return {m_Center - Vector3f{0, m_Length / 2, 0}};
}

void RaycastCollider::SetLength(float length) {
    m_Length = length;
    UpdateGeometry();
    UpdatePose();
    MarkChanged();
}
