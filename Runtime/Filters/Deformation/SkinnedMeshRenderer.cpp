#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"

#include <utility>

#include "Runtime/Animation/Animation.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/DrawMesh.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Filters/Deformation/SkinVertices.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/FiniteValues.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(SkinnedMeshRenderer, &SkinnedMeshRenderer::InitializeClass)

void SkinnedMeshRenderer::InitializeClass() {
    RegisterFieldRename("SkinnedMeshRenderer", "m_LodMesh", "m_Mesh");
    RegisterFieldRename("SkinnedMeshRenderer", "m_Animation", "m_DisableAnimationWhenOffscreen");
    AddMessageHandler<SkinnedMeshRenderer, &SkinnedMeshRenderer::OnDidModifyMesh>(kOnDidModifyMesh);
    AddMessageHandler<SkinnedMeshRenderer, &SkinnedMeshRenderer::OnDidModifyMeshDelete>(
        kOnDidModifyMeshDelete);
}

template <class Context>
void SkinnedMeshRenderer::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Quality, "m_Quality", kMetaSetting);
    transfer.Transfer(m_UpdateWhenOffscreen, "m_UpdateWhenOffscreen", kMetaSetting);
    transfer.Transfer(m_SkinNormals, "m_SkinNormals", kMetaSetting);
    transfer.Align();
    transfer.Transfer(m_DisableAnimationWhenOffscreen, "m_DisableAnimationWhenOffscreen");
    transfer.Transfer(m_Mesh, "m_Mesh");
    transfer.Transfer(m_Bones, "m_Bones", kMetaInternal);
    transfer.Transfer(m_BindPose, "m_BindPose", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(SkinnedMeshRenderer)

SkinnedMeshRenderer::~SkinnedMeshRenderer() {
    if (m_VBO) gGfxDevice->DeleteVBO(m_VBO);
}

void SkinnedMeshRenderer::Withdraw() {
    Super::Withdraw();
    UpdateSkinListMembership(false);
}

void SkinnedMeshRenderer::OnDataReady(DataReadyMode mode) {
    TakeOverMeshRenderer();
    Super::OnDataReady(mode);
    Animation* animation = m_DisableAnimationWhenOffscreen;
    if (animation && !m_UpdateWhenOffscreen) animation->EnableVisibilityCulling();
    UpdateCachedMesh();
    UpdateSkinListMembership(IsGameObjectActive());
}

// Older game objects have a mesh renderer beside this one, which holds the materials.
void SkinnedMeshRenderer::TakeOverMeshRenderer() {
    MeshRenderer* other = FindSibling<MeshRenderer>(*this);
    if (!other) return;
    SetMaterials(other->GetMaterials(), other->GetSubsetIndices());
    const auto retire = [](Object& object) {
        MeshRenderer& renderer = static_cast<MeshRenderer&>(object);
        if (GameObject* gameObject = renderer.GetGameObject()) gameObject->DetachComponent(renderer);
        renderer.SetHideFlags(kHideFlagsEngineOwned);
        renderer.MarkChanged();
    };
    GetDelayedCallManager().ScheduleCall(*other, kDelayedCallFrameStart, 0, retire);
}

void SkinnedMeshRenderer::SetMesh(PPtr<Mesh> mesh) {
    m_Mesh = mesh;
    UpdateCachedMesh();
    MarkChanged();
}

void SkinnedMeshRenderer::UpdateCachedMesh() {
    Mesh* mesh = m_Mesh;
    if (mesh == m_CachedMesh) return;
    m_CachedMesh = mesh;
    m_IsSourceDirty = true;
    m_MeshUserNode.Unlink();
    if (mesh) mesh->AddUser(m_MeshUserNode);
    m_AreBoundsDirty = true;
    UpdateSkinListMembership(IsGameObjectActive());
}

void SkinnedMeshRenderer::SetQuality(SkinQuality quality) {
    m_Quality = quality;
    MarkChanged();
}

void SkinnedMeshRenderer::SetSkinNormals(bool skinNormals) {
    m_SkinNormals = skinNormals;
    MarkChanged();
}

void SkinnedMeshRenderer::SetUpdateWhenOffscreen(bool update) {
    // The bounds stay as they are from now on, so they are found once more.
    if (m_UpdateWhenOffscreen && !update) m_AreBoundsDirty = true;
    m_UpdateWhenOffscreen = update;
    UpdateSkinListMembership(IsGameObjectActive());
    UpdateAnimationCulling();
    MarkChanged();
}

// ---- The per-frame skinning list

static IntrusiveList<SkinnedMeshRenderer>& GetSkinList() {
    static IntrusiveList<SkinnedMeshRenderer> skins;
    return skins;
}

void SkinnedMeshRenderer::UpdateAllSkins() {
    for (SkinnedMeshRenderer& renderer : GetSkinList()) renderer.Skin(renderer.m_Channels);
}

void SkinnedMeshRenderer::UpdateSkinListMembership(bool isActive) {
    const bool needsBounds = (m_AreBoundsDirty || m_AreBoundsProvisional) && GetEnabled();
    if (!isActive || !(m_UpdateWhenOffscreen || m_IsVisible || needsBounds)) {
        m_SkinNode.Unlink();
    } else if (!m_SkinNode.IsLinked()) {
        GetSkinList().Append(m_SkinNode);
    }
}

void SkinnedMeshRenderer::OnGameObjectActivated() {
    Super::OnGameObjectActivated();
    UpdateSkinListMembership(true);
}

void SkinnedMeshRenderer::OnGameObjectDeactivated(DeactivationMode mode) {
    UpdateSkinListMembership(false);
    Super::OnGameObjectDeactivated(mode);
}

void SkinnedMeshRenderer::OnBecameVisible() {
    Super::OnBecameVisible();
    // A script may have hidden it again.
    if (!IsVisibleInScene()) return;
    m_IsVisible = true;
    UpdateSkinListMembership(IsGameObjectActive());
    // UpdateAllSkins has already run in this frame.
    if (!m_UpdateWhenOffscreen) m_IsSkinOutdated = true;
    UpdateAnimationCulling();
}

void SkinnedMeshRenderer::OnBecameInvisible() {
    m_IsVisible = false;
    Super::OnBecameInvisible();
    UpdateSkinListMembership(IsGameObjectActive());
    UpdateAnimationCulling();
}

void SkinnedMeshRenderer::UpdateAnimationCulling() {
    const bool needsAnimation = m_IsVisible || m_UpdateWhenOffscreen;
    if (std::exchange(m_NeedsAnimation, needsAnimation) == needsAnimation) return;
    if (Animation* animation = m_DisableAnimationWhenOffscreen)
        animation->RendererVisibilityChanged(needsAnimation);
}

// ---- Skinning

int32_t SkinnedMeshRenderer::GetBonesPerVertex() const {
    return m_Quality != SkinQuality::kAuto ? static_cast<int32_t>(m_Quality)
                                           : GetQualitySettings().GetCurrent().blendWeights;
}

// Reports an error and returns null unless there is one bind pose per bone.
const std::vector<Matrix4x4f>* SkinnedMeshRenderer::FindBindPoses() const {
    const std::vector<Matrix4x4f>& ofMesh = m_CachedMesh->GetBindPoses();
    const std::vector<Matrix4x4f>& bindPoses = ofMesh.empty() ? m_BindPose : ofMesh;
    if (bindPoses.size() == m_Bones.size()) return &bindPoses;
    ReportError("Number of bind poses doesn't match number of bones in skinned mesh.", this);
    return nullptr;
}

// Returns false if all bones are missing. A missing bone gets the identity matrix.
static bool GetBoneMatrices(const std::vector<PPtr<Transform>>& bones, std::vector<Matrix4x4f>& matrices) {
    bool isAnyThere = false;
    matrices.clear();
    for (const Transform* bone : bones) {
        matrices.push_back(bone ? bone->GetLocalToWorldMatrix() : Matrix4x4f::identity);
        isAnyThere |= bone != nullptr;
    }
    return isAnyThere;
}

// Updates the buffer and the copy of the source vertices. Returns false if there is nothing to draw.
bool SkinnedMeshRenderer::UpdateSource(uint32_t neededChannels) {
    const uint32_t channels = m_Channels | neededChannels;
    if (!m_IsSourceDirty && channels == m_Channels && !m_VBO->IsVertexBufferLost()) return true;
    if (!m_VBO) m_VBO = gGfxDevice->CreateVBO();
    m_Channels = channels;
    m_IsSourceDirty = !m_CachedMesh->UploadToVBO(channels, *m_VBO);
    if (m_IsSourceDirty) return false;
    const VertexStreamDesc stream = m_CachedMesh->GetVertexStream(channels);
    m_SourceVertices.resize(GetVertexStride(stream));
    BuildVertexStreamFormat(stream, m_SourceVertices.data());
    return true;
}

// Everything but the position is copied unchanged, except for normal and tangent if they are skinned.
static void DescribeVertices(uint32_t channels, bool skinNormals, SkinMeshInfo& info) {
    const auto has = [channels](VertexChannel channel) { return (channels >> channel & 1) != 0; };
    const auto getOffset = [channels](VertexChannel channel) {
        return static_cast<int>(GetInterleavedOffset(channels, channel));
    };
    info.inStride = info.outStride = static_cast<int>(GetInterleavedStride(channels));
    info.normalOffset = getOffset(kChannelNormal);
    info.tangentOffset = getOffset(kChannelTangent);
    info.skinNormals = skinNormals && has(kChannelNormal);
    // The device could do it for the lighting only, not for a sphere map.
    info.normalizeNormals = true;
    info.skinTangents = info.skinNormals && has(kChannelTangent);
    info.copyDataOffset = getOffset(info.skinNormals ? kChannelColor : kChannelNormal);
    info.copyDataSize = (info.skinTangents ? info.tangentOffset : info.inStride) - info.copyDataOffset;
}

void SkinnedMeshRenderer::Skin(uint32_t neededChannels) {
    // Static, to reuse the memory.
    static std::vector<Matrix4x4f> boneMatrices;
    static std::vector<Vector3f> unusedPositions;

    m_IsSkinOutdated = false;
    if (!m_CachedMesh || m_CachedMesh->GetBoneWeights().empty()) {
        m_Bounds = {};
        return;
    }
    const bool isDrawn = (m_Channels | neededChannels) != 0;
    if (isDrawn && !UpdateSource(neededChannels)) return;
    if (!GetBoneMatrices(m_Bones, boneMatrices)) return;
    const std::vector<Matrix4x4f>* bindPoses = FindBindPoses();
    if (!bindPoses) return;

    SkinMeshInfo info;
    info.worldToLocal = FindSibling<Transform>(*this)->GetWorldToLocalMatrixNoScale();
    info.boneLocalToWorld = boneMatrices.data();
    info.boneCount = static_cast<int>(boneMatrices.size());
    info.bindPoses = bindPoses->data();
    info.bonesPerVertex = GetBonesPerVertex();
    info.influences = m_CachedMesh->GetBoneWeights(info.bonesPerVertex);
    info.vertexCount = static_cast<int>(m_CachedMesh->GetVertexCount());

    VertexStreamDesc target;
    if (isDrawn) {
        if (!m_VBO->MapVertexStream(target)) return;
        DescribeVertices(m_VBO->GetChannelMask(), m_SkinNormals, info);
        info.inVertices = m_SourceVertices.data();
        info.outVertices = static_cast<uint8_t*>(const_cast<void*>(target.channels[kChannelVertex]));
    } else {
        unusedPositions.resize(m_CachedMesh->GetVertexCount());
        info.inVertices = reinterpret_cast<const uint8_t*>(m_CachedMesh->GetVertices().data());
        info.outVertices = reinterpret_cast<uint8_t*>(unusedPositions.data());
        info.inStride = info.outStride = sizeof(Vector3f);
    }
    const bool findsBounds = m_AreBoundsDirty || m_AreBoundsProvisional || m_UpdateWhenOffscreen;
    if (findsBounds) info.outBounds = &m_Bounds;
    SkinVertices(info);
    if (isDrawn) m_VBO->UnmapVertexStream();
    if (findsBounds) {
        // The scene asks for the bounds at once, which must not skin again.
        m_AreBoundsDirty = m_AreBoundsProvisional = false;
        NotifyBoundsChanged();
        // Bounds that are not finite hide the renderer, and hidden it would never get new ones.
        m_AreBoundsDirty = !IsFinite(m_Bounds.m_Center) || !IsFinite(m_Bounds.m_Extent);
        UpdateSkinListMembership(IsGameObjectActive());
    }
}

// ---- Bounds and drawing

// The bounds may be requested before the first skinning. UpdateAllSkins then finds them again.
void SkinnedMeshRenderer::RequireBounds() const {
    if (!m_AreBoundsDirty) return;
    SkinnedMeshRenderer& renderer = const_cast<SkinnedMeshRenderer&>(*this);
    renderer.Skin(m_Channels);
    renderer.m_AreBoundsProvisional = true;
    renderer.UpdateSkinListMembership(IsGameObjectActive());
}

AABB SkinnedMeshRenderer::GetLocalAABB() const {
    RequireBounds();
    return m_Bounds;
}

AABB SkinnedMeshRenderer::GetWorldAABB() const {
    Vector3f position;
    Quaternionf rotation;
    FindSibling<Transform>(*this)->GetPositionAndRotation(position, rotation);
    AABB bounds;
    TransformAABB(GetLocalAABB(), rotation, position, bounds);
    return bounds;
}

void SkinnedMeshRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    visible.bounds = m_Bounds;
}

void SkinnedMeshRenderer::Render(int32_t subset) {
    const Shader* shader = Shader::GetCurrent();
    if (!m_CachedMesh || !shader) return;
    const uint32_t neededChannels =
        shader->GetSubShaderChannelMask(Shader::GetCurrentSubShader()) | 1u << kChannelVertex;
    if ((neededChannels & ~m_Channels) || m_IsSkinOutdated || m_IsSourceDirty) Skin(neededChannels);
    if (m_VBO) DrawMeshSubsetVBO(*m_VBO, *m_CachedMesh, subset);
}
