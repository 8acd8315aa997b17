#include "Runtime/Mesh/Mesh.h"

#include <algorithm>

#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Mesh/VertexNormals.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Utilities/Report.h"

const MessageIdentifier kOnDidModifyMesh("OnDidModifyMesh", kEngineMessage);
const MessageIdentifier kOnDidModifyMeshBounds("OnDidModifyMeshBounds", kEngineMessage);
const MessageIdentifier kOnDidModifyMeshDelete("OnDidModifyMeshDelete", kEngineMessage);
// Never sent; it only takes its number among the messages.
static const MessageIdentifier kOnDidModifyMeshValidity("OnDidModifyMeshValidity", kEngineMessage);

IMPLEMENT_ENGINE_CLASS(Mesh)

Mesh::Mesh(ObjectCreationMode mode) : NamedObject(mode), m_SubMeshes(1) {}

Mesh::~Mesh() {
    if (m_VBO) gGfxDevice->DeleteVBO(m_VBO);
}

void Mesh::Withdraw() {
    NotifyUsers(kOnDidModifyMeshDelete);
    m_Users.Clear();
    m_IntermediateUsers.Clear();
    Super::Withdraw();
}

void Mesh::OnDataReady(DataReadyMode mode) {
    m_TwoBoneWeights.clear();
    m_OneBoneIndices.clear();
    m_BoneBounds.clear();
    ForgetKitMeshes();
    if (mode == kDataReadyFromFile) PrepareKitMeshes();
}

// ---- Vertices

// The values may alias the channel.
template <class T>
static void Assign(std::vector<T>& channel, std::span<const T> values) {
    if (channel.size() == values.size()) {
        std::copy(values.begin(), values.end(), channel.begin());
    } else {
        channel = std::vector<T>(values.begin(), values.end());
    }
}

bool Mesh::SetVertices(std::span<const Vector3f> vertices) {
    const size_t count = vertices.size();
    if (count == m_Vertices.size()) {
        Assign(m_Vertices, vertices);
        SetChannelsDirty(kVerticesChanged);
        return true;
    }
    if (count > kMaxVertexCount) {
        ReportError("Mesh.vertices is too large. A mesh may not have more than 65000 vertices.", this);
        return false;
    }
    const bool isReferenced = std::any_of(m_SubMeshes.begin(), m_SubMeshes.end(), [&](const SubMesh& s) {
        return s.indexCount > 0 && s.firstVertex + s.vertexCount > count;
    });
    if (isReferenced) {
        ReportError(
            "Mesh.vertices is too small. The supplied vertex array has less vertices than are referenced by the triangles array.",
            this);
        return false;
    }
    const bool wasEmpty = m_Vertices.empty();
    ResizeChannels(count);
    Assign(m_Vertices, vertices);
    if (wasEmpty) RecalculateBounds();
    SetChannelsDirty(kVerticesChanged | kIndicesChanged);
    return true;
}

template <class T>
static void ResizeChannel(std::vector<T>& channel, size_t count, const T& fill) {
    if (!channel.empty()) channel.resize(count, T(fill));
}

void Mesh::ResizeChannels(size_t vertexCount) {
    ResizeChannel(m_UV, vertexCount, {});
    ResizeChannel(m_UV1, vertexCount, {});
    ResizeChannel(m_Colors, vertexCount, kOpaqueWhite);
    if (!m_Skin.empty()) ResizeChannel(m_Skin, vertexCount, m_Skin.back());
    if (!m_TangentSpace.empty()) ResizeChannel(m_TangentSpace, vertexCount, m_TangentSpace.back());
    m_TwoBoneWeights.clear();
    m_OneBoneIndices.clear();
}

bool Mesh::IsVertexCount(size_t count, const char* channelName) const {
    if (count == m_Vertices.size()) return true;
    ReportError(
        std::string("Mesh.") + channelName +
            " is out of bounds. The supplied array needs to be the same size as the Mesh.vertices array.",
        this);
    return false;
}

template <class T>
bool Mesh::SetChannel(std::vector<T>& channel, std::span<const T> values, const char* name) {
    if (!values.empty() && !IsVertexCount(values.size(), name)) return false;
    Assign(channel, values);
    SetChannelsDirty(kVerticesChanged);
    return true;
}

bool Mesh::SetUV(std::span<const Vector2f> uv) {
    return SetChannel(m_UV, uv, "uv");
}

bool Mesh::SetUV1(std::span<const Vector2f> uv) {
    return SetChannel(m_UV1, uv, "uv1");
}

bool Mesh::SetColors(std::span<const ColorRGBAf> colors) {
    std::vector<ColorRGBA32> bytes(colors.size());
    std::transform(colors.begin(), colors.end(), bytes.begin(), ColorRGBA32::FromColorRGBAf);
    return SetChannel<ColorRGBA32>(m_Colors, bytes, "colors");
}

bool Mesh::SetNormals(std::span<const Vector3f> normals) {
    if (!normals.empty() && !IsVertexCount(normals.size(), "normals")) return false;
    m_TangentSpace.resize(normals.size());
    for (size_t i = 0; i < normals.size(); ++i) m_TangentSpace[i].normal = normals[i];
    SetChannelsDirty(kVerticesChanged);
    return true;
}

bool Mesh::SetTangents(std::span<const Vector4f> tangents) {
    if (!tangents.empty() && !IsVertexCount(tangents.size(), "tangents")) return false;
    m_TangentSpace.resize(tangents.size());
    for (size_t i = 0; i < tangents.size(); ++i) {
        m_TangentSpace[i].tangent = {tangents[i].x, tangents[i].y, tangents[i].z};
        m_TangentSpace[i].handedness = tangents[i].w;
    }
    SetChannelsDirty(kVerticesChanged);
    return true;
}

bool Mesh::SetBoneWeights(std::span<const BoneInfluence> weights) {
    if (!weights.empty() && !IsVertexCount(weights.size(), "boneWeights")) return false;
    Assign(m_Skin, weights);
    m_TwoBoneWeights.clear();
    m_OneBoneIndices.clear();
    SetChannelsDirty(kBoneWeightsChanged);
    return true;
}

void Mesh::SetBindPoses(std::span<const Matrix4x4f> bindPoses) {
    Assign(m_BindPose, bindPoses);
    MarkChanged();
}

static BoneInfluence2 KeepTwoBones(const BoneInfluence& influence) {
    const float sum = influence.weight[0] + influence.weight[1];
    const bool hasWeight = sum != 0;
    return {{hasWeight ? influence.weight[0] / sum : 1, hasWeight ? influence.weight[1] / sum : 0},
            {influence.boneIndex[0], influence.boneIndex[1]}};
}

const void* Mesh::GetBoneWeights(int bonesPerVertex) {
    if (m_Skin.empty()) return nullptr;
    if (bonesPerVertex == 4) return m_Skin.data();
    if (bonesPerVertex == 2) {
        if (m_TwoBoneWeights.empty())
            std::transform(m_Skin.begin(), m_Skin.end(), std::back_inserter(m_TwoBoneWeights), KeepTwoBones);
        return m_TwoBoneWeights.data();
    }
    if (m_OneBoneIndices.empty())
        for (const BoneInfluence& influence : m_Skin) m_OneBoneIndices.push_back(influence.boneIndex[0]);
    return m_OneBoneIndices.data();
}

const std::vector<MinMaxAABB>& Mesh::GetBoneBounds(size_t boneCount) {
    if (m_BoneBounds.size() == boneCount) return m_BoneBounds;
    m_BoneBounds.assign(boneCount, {});
    for (size_t vertex = 0; vertex < m_Skin.size(); ++vertex) {
        const BoneInfluence& influence = m_Skin[vertex];
        for (size_t i = 0; i < std::size(influence.boneIndex); ++i) {
            // Skinning with one bone per vertex takes the first, whatever its weight.
            if (i > 0 && influence.weight[i] == 0) continue;
            m_BoneBounds[ClampBoneIndex(influence.boneIndex[i], boneCount)].Encapsulate(m_Vertices[vertex]);
        }
    }
    return m_BoneBounds;
}

void Mesh::RecalculateNormals() {
    m_TangentSpace.resize(m_Vertices.size());
    const std::vector<uint32_t> triangles = GetAllTriangles();
    if (!m_Vertices.empty())
        CalculateNormals(m_Vertices.data(), triangles.data(), m_Vertices.size(), triangles.size() / 3,
                         m_TangentSpace.data());
    SetChannelsDirty(kVerticesChanged);
}

void Mesh::Clear() {
    m_SubMeshes.assign(1, {});
    m_IndexBuffer.clear();
    m_Use16BitIndices = 1;
    m_Vertices.clear();
    m_UV.clear();
    m_UV1.clear();
    m_Colors.clear();
    m_TangentSpace.clear();
    m_Skin.clear();
    m_CollisionVertexCount = 0;
    m_CollisionTriangles.clear();
    SetChannelsDirty(kVerticesChanged | kIndicesChanged);
}

// ---- Bounds

void Mesh::SetBounds(const AABB& bounds) {
    m_LocalAABB = bounds;
    NotifyBoundsChanged();
}

void Mesh::SetSubMeshBounds(size_t subMesh, const AABB& bounds) {
    m_SubMeshes[subMesh].localAABB = bounds;
    NotifyBoundsChanged();
}

void Mesh::NotifyBoundsChanged() {
    MarkChanged();
    NotifyUsers(kOnDidModifyMeshBounds);
}

void Mesh::RecalculateBounds() {
    MinMaxAABB bounds;
    for (const Vector3f& vertex : m_Vertices) bounds.Encapsulate(vertex);
    m_LocalAABB = m_Vertices.empty() ? AABB() : bounds.ToAABB();
    for (SubMesh& subMesh : m_SubMeshes) subMesh.localAABB = MeasureSubMesh(subMesh);
    NotifyBoundsChanged();
}

void Mesh::RecalculateSubMeshBounds(size_t subMesh) {
    SetSubMeshBounds(subMesh, MeasureSubMesh(m_SubMeshes[subMesh]));
}

AABB Mesh::MeasureSubMesh(const SubMesh& subMesh) const {
    MinMaxAABB bounds;
    const std::vector<uint32_t> indices = ReadIndices(subMesh);
    for (const uint32_t index : indices) bounds.Encapsulate(m_Vertices[index]);
    return indices.empty() ? AABB() : bounds.ToAABB();
}

// ---- Drawing

VertexStreamDesc Mesh::GetVertexStream(uint32_t channelMask) {
    const auto isAsked = [channelMask](VertexChannel channel) { return (channelMask >> channel & 1) != 0; };
    if (isAsked(kChannelColor) && m_Colors.empty()) m_Colors.assign(m_Vertices.size(), kOpaqueWhite);

    VertexStreamDesc stream;
    const auto describe = [&](VertexChannel channel, const auto& elements, const void* first) {
        if (!isAsked(channel) || elements.empty()) return;
        stream.channels[channel] = first;
        stream.strides[channel] = sizeof elements[0];
    };
    describe(kChannelVertex, m_Vertices, m_Vertices.data());
    describe(kChannelColor, m_Colors, m_Colors.data());
    describe(kChannelTexCoord0, m_UV, m_UV.data());
    const std::vector<Vector2f>& uv1 = m_UV1.empty() ? m_UV : m_UV1;
    describe(kChannelTexCoord1, uv1, uv1.data());
    if (!m_TangentSpace.empty()) {
        describe(kChannelNormal, m_TangentSpace, &m_TangentSpace[0].normal);
        // The handedness follows in memory and serves as the fourth component.
        describe(kChannelTangent, m_TangentSpace, &m_TangentSpace[0].tangent);
    }
    stream.indices = m_IndexBuffer.data();
    stream.indexSize = GetIndexSize();
    stream.vertexCount = static_cast<uint32_t>(m_Vertices.size());
    stream.indexCount = static_cast<uint32_t>(GetIndexCount());
    return stream;
}

VBO* Mesh::GetVBO(uint32_t channelMask) {
    if (m_IndexBuffer.empty() || !gGfxDevice) return nullptr;
    if (!m_VBO) m_VBO = gGfxDevice->CreateVBO();
    // A channel that was needed once will be needed again.
    const uint32_t wanted = channelMask | m_UploadedChannels;
    const bool needsVertices = m_VerticesDirty || wanted != m_UploadedChannels;
    if (needsVertices || m_IndicesDirty) {
        const VertexStreamDesc stream = GetVertexStream(wanted);
        if (needsVertices) m_VBO->UpdateVertexData(stream);
        if (m_IndicesDirty) m_VBO->UpdateIndexData(stream);
        m_UploadedChannels = wanted;
        m_VerticesDirty = false;
        m_IndicesDirty = false;
    }
    return m_VBO;
}

bool Mesh::UploadToVBO(uint32_t channelMask, VBO& target) {
    if (m_IndexBuffer.empty()) return false;
    const VertexStreamDesc stream = GetVertexStream(channelMask);
    target.UpdateVertexData(stream);
    target.UpdateIndexData(stream);
    return true;
}

// ---- Users and copies

void Mesh::NotifyUsers(const MessageIdentifier& message) {
    for (Object& user : m_Users) SendMessageToObject(user, message, {});
}

void Mesh::SetChannelsDirty(MeshChange change) {
    MarkChanged();
    if (change & kVerticesChanged) m_VerticesDirty = true;
    if (change & kIndicesChanged) m_IndicesDirty = true;
    m_BoneBounds.clear();
    ForgetKitMeshes();
    NotifyUsers(kOnDidModifyMesh);
}

void Mesh::CopyTransformed(const Matrix4x4f& matrix, Mesh& target) const {
    target.m_Vertices.resize(m_Vertices.size());
    TransformPoints3x4(matrix, m_Vertices.data(), target.m_Vertices.data(), m_Vertices.size());

    Matrix3x3f normalMatrix = Matrix3x3f::FromMatrix4x4(matrix);
    normalMatrix.InvertTranspose();
    target.m_TangentSpace = m_TangentSpace;
    for (Tangent& frame : target.m_TangentSpace) {
        frame.normal = NormalizeVector3fSafe(normalMatrix.MultiplyVector3(frame.normal));
        frame.tangent = NormalizeVector3fSafe(normalMatrix.MultiplyVector3(frame.tangent));
    }

    target.m_Use16BitIndices = m_Use16BitIndices;
    target.m_IndexBuffer = m_IndexBuffer;
    target.m_SubMeshes = m_SubMeshes;
    target.m_Skin = m_Skin;
    target.m_UV = m_UV;
    target.m_UV1 = m_UV1;
    target.m_Colors = m_Colors;
    target.m_LocalAABB = m_LocalAABB;
    target.m_CollisionVertexCount = m_CollisionVertexCount;
    target.m_CollisionTriangles = m_CollisionTriangles;
    target.m_TwoBoneWeights.clear();
    target.m_OneBoneIndices.clear();
    target.SetChannelsDirty(kVerticesChanged | kIndicesChanged);
}

Mesh* GetInstantiatedMesh(Mesh* mesh, const Object& owner) {
    if (mesh && mesh->m_Owner == owner.GetInstanceID()) return mesh;
    Mesh* instance = NewObject<Mesh>();
    if (mesh) CopySerializedState(*mesh, *instance);
    instance->SetName(mesh ? mesh->GetName() + " Instance" : owner.GetName());
    instance->m_Owner = owner.GetInstanceID();
    return instance;
}
