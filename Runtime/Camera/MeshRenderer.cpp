#include "Runtime/Camera/MeshRenderer.h"

#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/DrawMesh.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Mesh/Mesh.h"

IMPLEMENT_ENGINE_CLASS(MeshRenderer, &MeshRenderer::InitializeClass)

void MeshRenderer::InitializeClass() {
    AddMessageHandler<MeshRenderer, &MeshRenderer::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<MeshRenderer, &MeshRenderer::OnDidModifyMesh>(kOnDidModifyMesh);
    AddMessageHandler<MeshRenderer, &MeshRenderer::NotifyBoundsChanged>(kOnDidModifyMeshBounds);
    AddMessageHandler<MeshRenderer, &MeshRenderer::OnDidModifyMeshDelete>(kOnDidModifyMeshDelete);
}

MeshRenderer::MeshRenderer(ObjectCreationMode mode) : Renderer(mode) {}
MeshRenderer::~MeshRenderer() = default;

void MeshRenderer::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    UpdateCachedMesh();
}

void MeshRenderer::SetMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    UpdateCachedMesh();
}

void MeshRenderer::UpdateCachedMesh() {
    Mesh* mesh = m_Mesh;
    if (mesh == m_CachedMesh) return;
    m_CachedMesh = mesh;
    m_IsScaledMeshDirty = true;
    m_MeshUserNode.Unlink();
    if (mesh) mesh->AddUser(m_MeshUserNode);
    NotifyBoundsChanged();
}

// Ignores rounding errors, so that merely turning a scaled object does not rebuild its mesh.
static bool IsSameScale(const Matrix4x4f& a, const Matrix4x4f& b) {
    constexpr float kRelativeTolerance = 1e-4f;
    for (int axis = 0; axis < 3; ++axis)
        if (Magnitude(a.GetAxis(axis) - b.GetAxis(axis)) > kRelativeTolerance * Magnitude(b.GetAxis(axis)))
            return false;
    return true;
}

void MeshRenderer::OnTransformChanged(TransformChange changes) {
    Super::OnTransformChanged(changes);
    if (changes & kScaleChanged) m_IsScaledMeshDirty = true;
    // Under a parent with non-uniform scale, a rotation changes the directions in which the mesh is
    // stretched.
    if ((changes & kRotationChanged) && m_ScaledMesh && !m_IsScaledMeshDirty) {
        Matrix4x4f scale;
        GetRenderingTransform()->GetWorldScaleMatrix(scale);
        m_IsScaledMeshDirty = !IsSameScale(scale, m_BakedScale);
    }
}

void MeshRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    if (GetSubsetIndices().empty()) return;
    // A combined mesh is too large to copy for each renderer, so its root's scale stays in the matrix.
    visible.transformType = GetRenderingTransform()->CalculateLocalToWorld(visible.worldMatrix);
    visible.bounds = GetLocalAABB();
}

AABB MeshRenderer::GetLocalAABB() const {
    if (!m_CachedMesh) return {};
    const size_t subMeshCount = m_CachedMesh->GetSubMeshCount();
    if (GetSubsetIndices().empty() || subMeshCount == 0) return m_CachedMesh->GetBounds();
    // This renderer draws only some sub-meshes of a combined mesh.
    MinMaxAABB bounds;
    for (int32_t i = 0; i < GetMaterialCount(); ++i) {
        const size_t subMesh = std::min(static_cast<size_t>(GetSubsetIndex(i)), subMeshCount - 1);
        const AABB& part = m_CachedMesh->GetSubMesh(subMesh).localAABB;
        bounds.Encapsulate(part.GetMin());
        bounds.Encapsulate(part.GetMax());
    }
    return GetMaterialCount() == 0 ? AABB() : bounds.ToAABB();
}

int32_t MeshRenderer::GetStaticBatchKey() const {
    return GetSubsetIndices().empty() || !m_CachedMesh ? 0 : m_CachedMesh->GetInstanceID();
}

void MeshRenderer::UpdateScaledMesh() {
    m_IsScaledMeshDirty = false;
    Matrix4x4f scale;
    const TransformType type = GetRenderingTransform()->GetWorldScaleMatrix(scale);
    if (type & (kUniformScale | kNonUniformScale)) {
        if (!m_ScaledMesh) m_ScaledMesh = std::make_unique<Mesh>(kCreateUnregistered);
        m_CachedMesh->CopyTransformed(scale, *m_ScaledMesh);
        m_BakedScale = scale;
    } else {
        m_ScaledMesh.reset();
    }
}

void MeshRenderer::Render(int32_t subset) {
    if (!m_CachedMesh) return;
    // The vertices of a combined mesh are where they belong already.
    const bool isCombined = !GetSubsetIndices().empty();
    if (m_IsScaledMeshDirty && !isCombined) UpdateScaledMesh();
    gGfxDevice->SetBatchingKey(GetStaticBatchKey());
    DrawMeshSubset(m_ScaledMesh && !isCombined ? *m_ScaledMesh : *m_CachedMesh, subset);
}
