#include "Runtime/Dynamics/BoxCollider.h"

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(BoxCollider)

template <class Context>
void BoxCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.SetVersion(2);
    if (transfer.IsVersion(1)) {
        // Version 1 stores half the size.
        Vector3f extents = m_Size * 0.5f;
        transfer.Transfer(extents, "m_Extents", kMetaSetting);
        m_Size = extents * 2;
    } else {
        transfer.Transfer(m_Size, "m_Size", kMetaSetting);
    }
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_ENGINE_FIELDS(BoxCollider)

void BoxCollider::ApplyDefaults() {
    const AABB bounds = GetRenderedBounds(kUnitCubeExtent);
    m_Center = bounds.m_Center;
    SetSize(bounds.m_Extent * 2);
    UpdatePose();
}

std::optional<PhysicsKit::Geometry> BoxCollider::MakeGeometry() {
    const Vector3f scale = GetTransform().GetLossyScale();
    return PhysicsKit::BoxGeometry{Abs(Scale(scale, m_Size) * 0.5f)};
}
