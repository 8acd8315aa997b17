#include "Runtime/Dynamics/SphereCollider.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(SphereCollider)

template <class Context>
void SphereCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.SetVersion(2);
    transfer.Transfer(m_Radius, "m_Radius", kMetaSetting);
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_ENGINE_FIELDS(SphereCollider)

void SphereCollider::ApplyDefaults() {
    const AABB bounds = GetRenderedBounds(kUnitCubeExtent);
    m_Center = bounds.m_Center;
    SetRadius(std::max({bounds.m_Extent.x, bounds.m_Extent.y, bounds.m_Extent.z}));
    UpdatePose();
}

std::optional<PhysicsKit::Geometry> SphereCollider::MakeGeometry() {
    const Vector3f scale = Abs(GetTransform().GetLossyScale());
    const float radius = std::abs(m_Radius * std::max({scale.x, scale.y, scale.z}));
    return PhysicsKit::SphereGeometry{std::max(radius, kMinColliderSize)};
}
