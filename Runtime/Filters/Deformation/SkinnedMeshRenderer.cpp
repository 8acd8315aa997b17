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
#include "Runtime/Math/AffineColumns.h"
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

// Those on active game objects.
static IntrusiveList<SkinnedMeshRenderer>& GetSkinList() {
    static IntrusiveList<SkinnedMeshRenderer> skins;
    return skins;
}

SkinnedMeshRenderer::~SkinnedMeshRenderer() {
    if (m_VBO) gGfxDevice->DeleteVBO(m_VBO);
}

void SkinnedMeshRenderer::Withdraw() {
    Super::Withdraw();
    m_SkinNode.Unlink();
}

void SkinnedMeshRenderer::OnDataReady(DataReadyMode mode) {
    TakeOverMeshRenderer();
    Super::OnDataReady(mode);
    Animation* animation = m_DisableAnimationWhenOffscreen;
    if (animation && !m_UpdateWhenOffscreen) animation->EnableVisibilityCulling();
    UpdateCachedMesh();
    if (IsGameObjectActive()) GetSkinList().Append(m_SkinNode);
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
    UpdateAnimationCulling();
    MarkChanged();
}

// ---- The update in each frame

void SkinnedMeshRenderer::UpdateAllSkins() {
    for (SkinnedMeshRenderer& renderer : GetSkinList()) {
        if (renderer.NeedsSkin()) renderer.Skin(renderer.m_Channels);
        // Nobody tells a renderer that its bones have moved, so its place is found anew for the cameras.
        renderer.SetPendingUpdate(renderer.GetEnabled());
    }
}

void SkinnedMeshRenderer::ExpectNewPoses() {
    for (SkinnedMeshRenderer& renderer : GetSkinList()) {
        renderer.m_MayHaveNewPose = true;
        renderer.SetPendingUpdate(renderer.GetEnabled());
    }
}

bool SkinnedMeshRenderer::NeedsSkin() const {
    const bool needsBounds = (m_AreBoundsDirty || m_AreBoundsProvisional) && GetEnabled();
    return m_UpdateWhenOffscreen || m_IsVisible || needsBounds;
}

void SkinnedMeshRenderer::UpdateSceneNode() {
    m_Reach = FindReach();
    Super::UpdateSceneNode();
}

void SkinnedMeshRenderer::OnGameObjectActivated() {
    Super::OnGameObjectActivated();
    GetSkinList().Append(m_SkinNode);
}

void SkinnedMeshRenderer::OnGameObjectDeactivated(DeactivationMode mode) {
    m_SkinNode.Unlink();
    Super::OnGameObjectDeactivated(mode);
}

void SkinnedMeshRenderer::OnBecameVisible() {
    Super::OnBecameVisible();
    // A script may have hidden it again.
    if (!IsVisibleInScene()) return;
    m_IsVisible = true;
    // UpdateAllSkins has already run in this frame.
    if (!m_UpdateWhenOffscreen) m_IsSkinOutdated = true;
    UpdateAnimationCulling();
}

void SkinnedMeshRenderer::OnBecameInvisible() {
    m_IsVisible = false;
    Super::OnBecameInvisible();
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

const std::vector<Matrix4x4f>& SkinnedMeshRenderer::GetBindPoses() const {
    const std::vector<Matrix4x4f>& ofMesh = m_CachedMesh->GetBindPoses();
    return ofMesh.empty() ? m_BindPose : ofMesh;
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

bool SkinnedMeshRenderer::HasNewPose() const {
    static std::vector<Matrix4x4f> boneMatrices;
    GetBoneMatrices(m_Bones, boneMatrices);
    return boneMatrices != m_BoneMatrices ||
           FindSibling<Transform>(*this)->GetWorldToLocalMatrixNoScale() != m_WorldToLocal;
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
    static std::vector<Vector3f> unusedPositions;

    m_IsSkinOutdated = m_MayHaveNewPose = false;
    if (!m_CachedMesh || m_CachedMesh->GetBoneWeights().empty()) {
        m_Bounds = m_FirstBounds = {};
        m_AreBoundsDirty = true;
        return;
    }
    const bool isDrawn = (m_Channels | neededChannels) != 0;
    if (isDrawn && !UpdateSource(neededChannels)) return;
    if (!GetBoneMatrices(m_Bones, m_BoneMatrices)) return;
    m_WorldToLocal = FindSibling<Transform>(*this)->GetWorldToLocalMatrixNoScale();
    const std::vector<Matrix4x4f>& bindPoses = GetBindPoses();
    if (bindPoses.size() != m_Bones.size()) {
        ReportError("Number of bind poses doesn't match number of bones in skinned mesh.", this);
        return;
    }

    SkinMeshInfo info;
    info.worldToLocal = m_WorldToLocal;
    info.boneLocalToWorld = m_BoneMatrices.data();
    info.boneCount = static_cast<int>(m_BoneMatrices.size());
    info.bindPoses = bindPoses.data();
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
    info.outBounds = &m_Bounds;
    SkinVertices(info);
    if (isDrawn) m_VBO->UnmapVertexStream();
    if (!m_AreBoundsDirty && !m_AreBoundsProvisional) return;
    // Bounds that are not finite are found again, even if no camera sees the renderer.
    m_AreBoundsDirty = !IsFinite(m_Bounds.m_Center) || !IsFinite(m_Bounds.m_Extent);
    m_AreBoundsProvisional = false;
    if (!m_AreBoundsDirty) m_FirstBounds = m_Bounds;
}

// ---- Bounds and drawing

// The bounds may be requested before the first skinning. UpdateAllSkins then finds them again.
void SkinnedMeshRenderer::RequireBounds() const {
    if (!m_AreBoundsDirty) return;
    SkinnedMeshRenderer& renderer = const_cast<SkinnedMeshRenderer&>(*this);
    renderer.Skin(m_Channels);
    renderer.m_AreBoundsProvisional = true;
}

AABB SkinnedMeshRenderer::GetLocalAABB() const {
    RequireBounds();
    return m_IsVisible || m_UpdateWhenOffscreen ? m_Bounds : m_FirstBounds;
}

static AABB MoveWithTransform(const AABB& local, const Component& component) {
    Vector3f position;
    Quaternionf rotation;
    FindSibling<Transform>(component)->GetPositionAndRotation(position, rotation);
    AABB bounds;
    TransformAABB(local, rotation, position, bounds);
    return bounds;
}

AABB SkinnedMeshRenderer::GetWorldAABB() const {
    return MoveWithTransform(GetLocalAABB(), *this);
}

AABB SkinnedMeshRenderer::GetSceneBounds() const {
    return MoveWithTransform(m_Reach, *this);
}

// Each vertex lies between the places to which its bones would take it alone.
AABB SkinnedMeshRenderer::FindReach() const {
    if (!m_CachedMesh || m_CachedMesh->GetBoneWeights().empty()) return m_Bounds;
    if (m_Bones.empty() || GetBindPoses().size() != m_Bones.size()) return m_Bounds;
    MinMaxAABB reach;
    // An animation that rests while nobody sees it must go on after a jump out of the picture: the first pose
    // counts as well. Elsewhere it would only mislead the choice of lights and the order of transparent
    // things.
    if (m_DisableAnimationWhenOffscreen && !m_UpdateWhenOffscreen)
        reach = {m_FirstBounds.GetMin(), m_FirstBounds.GetMax()};
    const std::vector<MinMaxAABB>& boneBounds = m_CachedMesh->GetBoneBounds(m_Bones.size());
    const Matrix4x4f worldToLocal = FindSibling<Transform>(*this)->GetWorldToLocalMatrixNoScale();
    bool isAnyThere = false;
    for (size_t i = 0; i < m_Bones.size(); ++i) {
        const Transform* bone = m_Bones[i];
        isAnyThere |= bone != nullptr;
        if (boneBounds[i].min.x > boneBounds[i].max.x) continue;
        Matrix4x4f pose = bone ? worldToLocal * bone->GetLocalToWorldMatrix() : worldToLocal;
        pose.MultiplyAssign(GetBindPoses()[i]);
        const MinMaxAABB moved = AffineColumns(pose).MultiplyBox(boneBounds[i]);
        reach.Encapsulate(moved.min);
        reach.Encapsulate(moved.max);
    }
    // Without any bone the skin stays as it is.
    return isAnyThere ? reach.ToAABB() : m_Bounds;
}

void SkinnedMeshRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    visible.bounds = m_Reach;
}

void SkinnedMeshRenderer::Render(int32_t subset) {
    const Shader* shader = Shader::GetCurrent();
    if (!m_CachedMesh || !shader) return;
    const uint32_t neededChannels =
        shader->GetSubShaderChannelMask(Shader::GetCurrentSubShader()) | 1u << kChannelVertex;
    if (std::exchange(m_MayHaveNewPose, false)) m_IsSkinOutdated |= HasNewPose();
    if ((neededChannels & ~m_Channels) || m_IsSkinOutdated || m_IsSourceDirty) Skin(neededChannels);
    // A mesh that cannot be skinned leaves the buffer to the one before.
    if (m_VBO && !m_IsSourceDirty) DrawMeshSubsetVBO(*m_VBO, *m_CachedMesh, subset);
}
