#include "Runtime/Dynamics/CapsuleCollider.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/ColliderSize.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(CapsuleCollider)

template <class Context>
void CapsuleCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Radius, "m_Radius", kMetaSetting);
    transfer.Transfer(m_Height, "m_Height", kMetaSetting);
    transfer.Transfer(m_Direction, "m_Direction");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_ENGINE_FIELDS(CapsuleCollider)

void CapsuleCollider::ApplyDefaults() {
    const AABB bounds = GetRenderedBounds(kUnitCubeExtent);
    m_Center = bounds.m_Center;
    m_Radius = std::max(bounds.m_Extent.x, bounds.m_Extent.z);
    SetHeight(bounds.m_Extent.y * 2);
    UpdatePose();
}

std::optional<PhysicsKit::Geometry> CapsuleCollider::MakeGeometry() {
    return ScaleCapsule(m_Radius, m_Height, GetTransform().GetLossyScale());
}

PhysicsKit::Pose CapsuleCollider::GetPlacement() const {
    constexpr float kQuarterTurn = kPI / 2;
    switch (m_Direction) {
        case CapsuleDirection::kX:
            return {m_Center, QuaternionFromAxisAngle(Vector3f::zAxis, kQuarterTurn)};
        case CapsuleDirection::kZ:
            return {m_Center, QuaternionFromAxisAngle(Vector3f::xAxis, kQuarterTurn)};
        default:
            return {m_Center};
    }
}

// The cylindrical part keeps its length until the height or the scale is set again.
void CapsuleCollider::SetRadius(float radius) {
    m_Radius = radius;
    if (PhysicsKit::Shape* shape = GetShape()) {
        auto capsule = std::get<PhysicsKit::CapsuleGeometry>(shape->GetGeometry());
        capsule.radius = ScaleCapsule(m_Radius, m_Height, GetTransform().GetLossyScale()).radius;
        shape->SetGeometry(capsule);
    }
    MarkChanged();
}
