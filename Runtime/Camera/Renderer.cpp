#include "Runtime/Camera/Renderer.h"

#include <algorithm>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Shaders/Material.h"

static const MessageIdentifier kOnBecameVisible("OnBecameVisible", kScriptMessage);
static const MessageIdentifier kOnBecameInvisible("OnBecameInvisible", kScriptMessage);

IMPLEMENT_ENGINE_CLASS(Renderer, &Renderer::InitializeClass)
REQUIRE_COMPONENT(Renderer, Transform)

static Transform* s_HiddenTransform = nullptr;

void CreateHiddenTransform() {
    s_HiddenTransform = new Transform(kCreateUnregistered);
}

void DestroyHiddenTransform() {
    delete s_HiddenTransform;
    s_HiddenTransform = nullptr;
}

void Renderer::InitializeClass() {
    AddMessageHandler<Renderer, &Renderer::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<Renderer, &Renderer::OnLayersChanged>(kOnLayersChanged);
}

Renderer::Renderer(ObjectCreationMode mode) : Component(mode), m_Materials(1) {}

void Renderer::Withdraw() {
    SetPendingUpdate(false);
    RemoveFromScene();
    Super::Withdraw();
}

// ---- Scene membership

static IntrusiveList<Renderer>& GetPendingUpdates() {
    static IntrusiveList<Renderer> pending;
    return pending;
}

void Renderer::SetPendingUpdate(bool isPending) {
    if (!isPending || IsDyingOrDestroyed()) {
        m_PendingUpdateNode.Unlink();
    } else if (!m_PendingUpdateNode.IsLinked()) {
        GetPendingUpdates().Append(m_PendingUpdateNode);
    }
}

void Renderer::ProcessPendingUpdates() {
    // Renderers that are queued again during this call wait for the next one.
    IntrusiveList<Renderer> updates;
    while (!GetPendingUpdates().IsEmpty()) updates.Append(GetPendingUpdates().First());
    while (!updates.IsEmpty()) {
        Renderer& renderer = *updates.First().GetOwner();
        renderer.m_PendingUpdateNode.Unlink();
        renderer.UpdateSceneNode();
    }
}

void Renderer::UpdateSceneNode() {
    if (!IsShown()) {
        RemoveFromScene();
    } else if (m_SceneNode) {
        m_SceneNode->scene->UpdateRendererNode(*m_SceneNode);
        m_SceneNode->scene->UpdateRendererLayer(*m_SceneNode);
    } else {
        m_SceneNode = GetScene().AddRenderer(*this);
    }
}

void Renderer::NotifyBoundsChanged() {
    if (m_SceneNode) m_SceneNode->scene->UpdateRendererNode(*m_SceneNode);
}

void Renderer::OnSceneDestroyed() {
    RemoveFromScene();
    SetPendingUpdate(true);
}

void Renderer::SetEnabled(bool enabled) {
    m_Enabled = enabled;
    MarkChanged();
    SetOwnerVisible(m_IsOwnerVisible);
}

void Renderer::SetOwnerVisible(bool visible) {
    m_IsOwnerVisible = visible;
    const bool isShown = IsShown();
    if (isShown == (m_SceneNode != nullptr)) return;
    // A hidden renderer stays queued: a trail goes on recording its way.
    if (isShown) {
        SetPendingUpdate(true);
    } else {
        RemoveFromScene();
    }
}

void Renderer::OnDataReady(DataReadyMode mode) {
    if (mode != kDataReadyFromFile) SetOwnerVisible(m_IsOwnerVisible);
    RequestImageCopyForGrabPasses();
    SetPendingUpdate(IsGameObjectActive());
}

void Renderer::OnGameObjectActivated() {
    // Loading a level withdraws the request, and reactivates the objects that it keeps.
    RequestImageCopyForGrabPasses();
    SetPendingUpdate(true);
}

void Renderer::OnGameObjectDeactivated(DeactivationMode) {
    SetPendingUpdate(false);
    RemoveFromScene();
}

void Renderer::OnTransformChanged(TransformChange) {
    NotifyBoundsChanged();
}

void Renderer::OnLayersChanged() {
    if (m_SceneNode) m_SceneNode->scene->UpdateRendererLayer(*m_SceneNode);
}

uint32_t Renderer::GetLayer() const {
    return GetGameObject()->GetLayer();
}

bool IsRendererActive(const Renderer& renderer) {
    return renderer.IsGameObjectActive() && renderer.IsOwnerVisible();
}

// ---- Visibility

const Transform* Renderer::GetRenderingTransform() const {
    const Transform* transform =
        m_SubsetIndices.empty() ? FindSibling<Transform>(*this) : m_StaticBatchRoot.Resolve();
    return transform ? transform : s_HiddenTransform;
}

Matrix4x4f Renderer::GetWorldMatrix() const {
    return GetRenderingTransform()->GetLocalToWorldMatrixNoScale();
}

AABB Renderer::GetWorldAABB() const {
    Matrix4x4f localToWorld;
    const TransformType type = GetRenderingTransform()->CalculateLocalToWorld(localToWorld);
    AABB bounds;
    TransformAABBByMatrix(GetLocalAABB(), localToWorld, type, bounds);
    return bounds;
}

void Renderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    const Transform* transform = GetRenderingTransform();
    visible.worldMatrix = GetWorldMatrix();
    // The scale is baked into the geometry; the device only has to reverse the winding.
    Matrix4x4f matrix;
    visible.transformType = transform->CalculateLocalToWorld(matrix) & kNegativeScale;
    const TransformType scaleType = transform->GetWorldScaleMatrix(matrix);
    TransformAABBByMatrix(GetLocalAABB(), matrix, scaleType, visible.bounds);
    visible.wantsWillRender = (GetGameObject()->GetEventInterestMask() & kInterestWillRender) != 0;
}

AABB Renderer::GetUnscaledLocalBounds(const AABB& worldBounds) const {
    Vector3f position;
    Quaternionf rotation;
    FindSibling<Transform>(*this)->GetPositionAndRotation(position, rotation);
    AABB bounds;
    InverseTransformAABB(worldBounds, rotation, position, bounds);
    return bounds;
}

void Renderer::OnEventInterestChanged(EventInterest mask) {
    if (IsVisibleInScene()) m_SceneNode->visibleNode->wantsWillRender = (mask & kInterestWillRender) != 0;
}

template <class Notify>
static void ForScriptPasses(const Renderer& renderer, Notify notify) {
    // Scripts may change the materials.
    for (int32_t i = 0; i < renderer.GetMaterialCount() && !renderer.IsDestroyed(); ++i) {
        Material* material = renderer.GetMaterial(i);
        if (material && material->HasScriptPass()) notify(*material);
    }
}

void Renderer::OnBecameVisible() {
    ForScriptPasses(*this, [](Material& material) { material.NotifyBecameVisible(); });
    DispatchMessageToGameObject(kOnBecameVisible, {});
}

void Renderer::OnBecameInvisible() {
    DispatchMessageToGameObject(kOnBecameInvisible, {});
    ForScriptPasses(*this, [](Material& material) { material.NotifyBecameInvisible(); });
}

// ---- Materials

int32_t Renderer::GetSubsetIndex(int32_t material) const {
    const size_t index = static_cast<size_t>(material);
    return index < m_SubsetIndices.size() ? static_cast<int32_t>(m_SubsetIndices[index]) : material;
}

static bool CountsUp(const std::vector<uint32_t>& indices) {
    for (size_t i = 0; i < indices.size(); ++i)
        if (indices[i] != i) return false;
    return true;
}

void Renderer::SetMaterialCount(int32_t count) {
    const size_t newCount = static_cast<size_t>(std::max(count, 0));
    if (newCount == m_Materials.size()) return;
    m_Materials.resize(newCount);
    if (!m_SubsetIndices.empty()) {
        const size_t oldCount = m_SubsetIndices.size();
        m_SubsetIndices.resize(newCount);
        for (size_t i = oldCount; i < newCount; ++i) m_SubsetIndices[i] = static_cast<uint32_t>(i);
        if (CountsUp(m_SubsetIndices)) m_SubsetIndices.clear();
    }
    MarkChanged();
}

void Renderer::SetMaterialAt(PPtr<Material> material, int32_t index) {
    m_Materials[static_cast<size_t>(index)] = material;
    const Material* resolved = material;
    if (resolved && resolved->ShaderUsesGrabPass()) GetRenderBufferManager().RequestCameraImageCopy(true);
    MarkChanged();
}

void Renderer::SetSubsetIndex(int32_t material, int32_t subMesh) {
    const size_t index = static_cast<size_t>(material);
    if (index >= m_Materials.size()) return;
    // The list is empty by default, and a data file may store it shorter than the materials.
    while (m_SubsetIndices.size() < m_Materials.size())
        m_SubsetIndices.push_back(static_cast<uint32_t>(m_SubsetIndices.size()));
    m_SubsetIndices[index] = static_cast<uint32_t>(subMesh);
    MarkChanged();
    NotifyBoundsChanged();
}

void Renderer::SetMaterials(const std::vector<PPtr<Material>>& materials,
                            const std::vector<uint32_t>& subsetIndices) {
    m_Materials = materials;
    m_SubsetIndices = subsetIndices;
    RequestImageCopyForGrabPasses();
}

void Renderer::RequestImageCopyForGrabPasses() const {
    const bool isNeeded = std::any_of(m_Materials.begin(), m_Materials.end(), [](const Material* material) {
        return material && material->ShaderUsesGrabPass();
    });
    if (isNeeded) GetRenderBufferManager().RequestCameraImageCopy(true);
}

void Renderer::SetCastShadows(bool cast) {
    m_CastShadows = cast;
    MarkChanged();
}

void Renderer::SetReceiveShadows(bool receive) {
    m_ReceiveShadows = receive;
    MarkChanged();
}

void Renderer::SetLightmapTilingOffset(const Vector4f& tilingOffset) {
    m_LightmapTilingOffset = tilingOffset;
    MarkChanged();
}

template <class Context>
void Renderer::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Enabled, "m_Enabled", kMetaInternal);
    transfer.Transfer(m_CastShadows, "m_CastShadows");
    transfer.Transfer(m_ReceiveShadows, "m_ReceiveShadows");
    transfer.Transfer(m_LightmapIndex, "m_LightmapIndex", kMetaInternal);
    if (!transfer.HasFlag(kTransferBindingTree)) {
        transfer.Transfer(m_Materials, "m_Materials", kMetaKeepReference);
        transfer.Transfer(m_SubsetIndices, "m_SubsetIndices", kMetaInternal);
        transfer.Transfer(m_StaticBatchRoot, "m_StaticBatchRoot", kMetaInternal);
    }
    transfer.Transfer(m_LightmapTilingOffset, "m_LightmapTilingOffset", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(Renderer)
