#include "Runtime/Dynamics/MeshCollider.h"

#include <cmath>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(MeshCollider, &MeshCollider::InitializeClass)

MeshCollider::MeshCollider(ObjectCreationMode mode) : Collider(mode), m_MeshUser(this) {}

void MeshCollider::InitializeClass() {
    AddMessageHandler<MeshCollider, &MeshCollider::ReleaseShape>(kOnDidModifyMeshDelete);
}

template <class Context>
void MeshCollider::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_SmoothSphereCollisions, "m_SmoothSphereCollisions");
    transfer.Transfer(m_Convex, "m_Convex");
    transfer.Align();
    transfer.Transfer(m_Mesh, "m_Mesh");
}
IMPLEMENT_ENGINE_FIELDS(MeshCollider)

void MeshCollider::ApplyDefaults() {
    const GameObject* gameObject = GetGameObject();
    const MeshFilter* filter = gameObject ? FindComponent<MeshFilter>(*gameObject) : nullptr;
    if (!filter || !m_Mesh.IsNull() || filter->GetSharedMesh().IsNull()) return;
    m_Mesh = filter->GetSharedMesh();
    UpdateGeometry();
}

std::optional<PhysicsKit::Geometry> MeshCollider::MakeGeometry() {
    Mesh* mesh = m_Mesh;
    if (!mesh) return std::nullopt;
    const TransformType scaleKind = GetTransform().GetWorldScaleMatrix(m_Scale);
    const bool isScaled = (scaleKind & (kUniformScale | kNonUniformScale)) != 0;
    auto kitMesh =
        isScaled ? mesh->CreateKitMesh(m_Convex, m_Scale, scaleKind) : mesh->GetSharedKitMesh(m_Convex);
    if (!kitMesh) return std::nullopt;
    mesh->AddUser(m_MeshUser);
    return PhysicsKit::MeshGeometry{std::move(kitMesh), m_SmoothSphereCollisions};
}

void MeshCollider::ReleaseShape() {
    m_MeshUser.Unlink();
    Super::ReleaseShape();
}

// Whether two scales differ by rounding errors only. These change with the rotation.
static bool IsClose(const Matrix4x4f& a, const Matrix4x4f& b) {
    // A share of each axis.
    constexpr float kRounding = 1e-5f;
    for (int i = 0; i < 3; ++i) {
        const float difference = Magnitude(a.GetAxis(i) - b.GetAxis(i));
        if (!std::isfinite(difference) || difference > kRounding * Magnitude(b.GetAxis(i))) return false;
    }
    return true;
}

void MeshCollider::OnScaleChanged() {
    Matrix4x4f scale;
    GetTransform().GetWorldScaleMatrix(scale);
    if (IsClose(scale, m_Scale)) return;
    UpdateGeometry();
    // As for a new mesh.
    if (Rigidbody* body = GetRigidbody(); body && !GetIsTrigger()) body->RedistributeMass();
}

void MeshCollider::Set(bool& setting, bool value) {
    if (value == setting) return;
    setting = value;
    if (GetShape()) CreateShape();
    MarkChanged();
}

void MeshCollider::SetSharedMesh(Mesh* mesh) {
    m_Mesh = mesh;
    if (IsGameObjectActive()) CreateShape();
    MarkChanged();
}
