// How a mesh is stored, and what is checked when it is read.

#include <algorithm>
#include <utility>

#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

template <>
struct FieldType<BoneInfluence> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "BoneInfluence"; }
    template <class Context>
    static void Transfer(BoneInfluence& influence, Context& transfer) {
        static constexpr const char* kWeights[] = {"weight[0]", "weight[1]", "weight[2]", "weight[3]"};
        static constexpr const char* kBones[] = {"boneIndex[0]", "boneIndex[1]", "boneIndex[2]",
                                                 "boneIndex[3]"};
        for (int i = 0; i < 4; ++i) transfer.Transfer(influence.weight[i], kWeights[i]);
        for (int i = 0; i < 4; ++i) transfer.Transfer(influence.boneIndex[i], kBones[i]);
    }
};

template <>
struct FieldType<Tangent> : ValueFieldType<TransferMetaFlags{}> {
    static const char* GetTypeName() { return "Tangent"; }
    template <class Context>
    static void Transfer(Tangent& frame, Context& transfer) {
        transfer.Transfer(frame.normal, "normal");
        transfer.Transfer(frame.tangent, "tangent");
        transfer.Transfer(frame.handedness, "handedness");
    }
};

template <class Context>
void SubMesh::Transfer(Context& transfer) {
    transfer.Transfer(firstByte, "firstByte");
    transfer.Transfer(indexCount, "indexCount");
    transfer.Transfer(isTriStrip, "isTriStrip");
    transfer.Transfer(triangleCount, "triangleCount");
}

// Version 1 stored a mesh in several levels of detail.
struct LegacyMeshData {
    static constexpr const char* kTypeName = "MeshData";
    struct Face {
        static constexpr const char* kTypeName = "Face";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.Transfer(vertices[0], "v1");
            transfer.Transfer(vertices[1], "v2");
            transfer.Transfer(vertices[2], "v3");
        }
        uint16_t vertices[3] = {};
    };
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(faces, "faces");
        transfer.Transfer(strip, "strips");
    }
    std::vector<Face> faces;
    std::vector<uint16_t> strip;
};
struct Mesh::LegacyLOD {
    static constexpr const char* kTypeName = "LOD";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_MeshData, "m_MeshData");
    }
    std::vector<LegacyMeshData> m_MeshData;
};

// Only the finest level is kept.
void Mesh::ConvertLegacyLODData(const std::vector<LegacyLOD>& lods) {
    m_Use16BitIndices = 1;
    // The stored offsets have not been validated yet.
    m_SubMeshes.clear();
    m_IndexBuffer.clear();
    if (lods.empty()) return;
    const std::vector<LegacyMeshData>& subMeshes = lods[0].m_MeshData;
    SetSubMeshCount(static_cast<int32_t>(subMeshes.size()));
    for (size_t i = 0; i < subMeshes.size(); ++i) {
        const LegacyMeshData& data = subMeshes[i];
        const int32_t index = static_cast<int32_t>(i);
        if (data.faces.empty())
            SetIndices(data.strip.data(), data.strip.size(), index, kIndicesAre16Bit | kIndicesAreStrip);
        else
            SetIndices(data.faces.data(), 3 * data.faces.size(), index, kIndicesAre16Bit);
    }
}

static void SwapIndexBytes(std::vector<uint8_t>& indices, size_t indexSize) {
    for (size_t i = 0; i + indexSize <= indices.size(); i += indexSize)
        std::reverse(indices.begin() + static_cast<ptrdiff_t>(i),
                     indices.begin() + static_cast<ptrdiff_t>(i + indexSize));
}

template <class Context>
void Mesh::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Use16BitIndices, "m_Use16BitIndices", kMetaInternal);
    // The index buffer is transferred as bytes, so its byte order is swapped here.
    const bool swapsIndices = transfer.HasFlag(kTransferSwapped);
    if (Context::kIsWriting && swapsIndices) SwapIndexBytes(m_IndexBuffer, GetIndexSize());
    transfer.Transfer(m_IndexBuffer, "m_IndexBuffer", kMetaInternal);
    if (swapsIndices) SwapIndexBytes(m_IndexBuffer, GetIndexSize());
    transfer.Transfer(m_SubMeshes, "m_SubMeshes", kMetaInternal);
    transfer.Transfer(m_Vertices, "m_Vertices", kMetaInternal);
    transfer.Transfer(m_Skin, "m_Skin", kMetaInternal);
    transfer.Transfer(m_BindPose, "m_BindPose", kMetaInternal);
    transfer.Transfer(m_UV, "m_UV", kMetaInternal);
    transfer.Transfer(m_UV1, "m_UV1", kMetaInternal);
    transfer.Transfer(m_TangentSpace, "m_TangentSpace", kMetaInternal);
    transfer.Transfer(m_LocalAABB, "m_LocalAABB", kMetaInternal);
    transfer.Transfer(m_Colors, "m_Colors", kMetaInternal);
    transfer.Transfer(m_CollisionTriangles, "m_CollisionTriangles", kMetaInternal);
    transfer.Transfer(m_CollisionVertexCount, "m_CollisionVertexCount", kMetaInternal);
    transfer.Transfer(m_MeshUsageFlags, "m_MeshUsageFlags", kMetaInternal);
    if (transfer.IsVersion(1)) {
        std::vector<LegacyLOD> lods;
        transfer.Transfer(lods, "m_LODData");
        ConvertLegacyLODData(lods);
    }

    if (Context::kIsReading) RepairAfterReading();
    // Vertex ranges and boxes are not stored, and are stale if vertices have moved.
    for (SubMesh& subMesh : m_SubMeshes) {
        UpdateVertexRange(subMesh);
        subMesh.localAABB = MeasureSubMesh(subMesh);
    }
    // Once only: a combined mesh has as many users as sub-meshes.
    NotifyBoundsChanged();
}
IMPLEMENT_ENGINE_FIELDS(Mesh)

template <class T>
static void DropChannelOfWrongSize(std::vector<T>& channel, const char* name, const Mesh& mesh) {
    if (channel.empty() || channel.size() == mesh.GetVertexCount()) return;
    ReportError("The mesh '" + mesh.GetName() + "' is damaged: it has " + std::to_string(channel.size()) +
                    " " + name + " for " + std::to_string(mesh.GetVertexCount()) + " vertices.",
                &mesh);
    channel.clear();
}

// Ensures that every index is inside its array, whatever the file contained.
void Mesh::RepairAfterReading() {
    DropChannelOfWrongSize(m_Skin, "bone weights", *this);
    DropChannelOfWrongSize(m_UV, "uvs", *this);
    DropChannelOfWrongSize(m_UV1, "second uvs", *this);
    DropChannelOfWrongSize(m_TangentSpace, "normals", *this);
    DropChannelOfWrongSize(m_Colors, "colors", *this);
    RepairSubMeshes();

    const auto isOutside = [this](uint32_t index) {
        return index >= static_cast<uint32_t>(m_CollisionVertexCount);
    };
    const bool isCollisionUsable =
        m_CollisionVertexCount == 0 ||
        (m_CollisionVertexCount > 0 && static_cast<size_t>(m_CollisionVertexCount) <= m_Vertices.size() &&
         m_CollisionTriangles.size() % 3 == 0 &&
         std::none_of(m_CollisionTriangles.begin(), m_CollisionTriangles.end(), isOutside));
    if (!isCollisionUsable) {
        ReportError("The mesh '" + GetName() + "' is damaged: its collision triangles lie outside of its " +
                        std::to_string(m_Vertices.size()) + " vertices.",
                    this);
        m_CollisionTriangles.clear();
        m_CollisionVertexCount = 0;
    }
    m_VerticesDirty = true;
    m_IndicesDirty = true;
}

// Packs the indices of valid sub-meshes together and empties the others.
void Mesh::RepairSubMeshes() {
    const std::vector<uint8_t> stored = std::move(m_IndexBuffer);
    m_IndexBuffer = {};
    m_IndexBuffer.reserve(stored.size());
    uint64_t readEnd = 0;
    const auto takeIndices = [&](SubMesh& subMesh, uint64_t begin) {
        const uint64_t end = begin + uint64_t{subMesh.indexCount} * GetIndexSize();
        if (begin < readEnd || end > stored.size() || (!subMesh.isTriStrip && subMesh.indexCount % 3 != 0))
            return false;
        readEnd = end;
        m_IndexBuffer.insert(m_IndexBuffer.end(), stored.data() + begin, stored.data() + end);
        const std::vector<uint32_t> indices = ReadIndices(subMesh);
        return std::all_of(indices.begin(), indices.end(),
                           [this](uint32_t index) { return index < m_Vertices.size(); });
    };
    for (size_t i = 0; i < m_SubMeshes.size(); ++i) {
        SubMesh& subMesh = m_SubMeshes[i];
        // The stored count goes into the frame's statistics, which a wild one would overflow.
        subMesh.triangleCount = std::min(subMesh.triangleCount, subMesh.indexCount);
        const uint32_t begin = std::exchange(subMesh.firstByte, static_cast<uint32_t>(m_IndexBuffer.size()));
        if (subMesh.indexCount == 0 || takeIndices(subMesh, begin)) continue;
        ReportError("The mesh '" + GetName() + "' is damaged: triangles of its sub-mesh " +
                        std::to_string(i) + " lie outside of its data.",
                    this);
        m_IndexBuffer.resize(subMesh.firstByte);
        subMesh.indexCount = 0;
        subMesh.triangleCount = 0;
    }
}
