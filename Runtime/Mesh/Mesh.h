#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/GfxDevice/opengles/VBO.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Mesh/BoneInfluence.h"
#include "Runtime/Mesh/Tangent.h"
#include "Runtime/Utilities/EnumFlags.h"
#include "Runtime/Utilities/IntrusiveList.h"

class IntermediateRenderer;
class MemoryStream;
namespace PhysicsKit {
class CollisionMesh;
}

// Messages that a mesh sends to its users.
extern const MessageIdentifier kOnDidModifyMesh;
extern const MessageIdentifier kOnDidModifyMeshBounds;
extern const MessageIdentifier kOnDidModifyMeshDelete;

// The part of a mesh that is drawn with one material: a list of triangles or one strip.
struct SubMesh : DrawRange {
    static constexpr const char* kTypeName = "SubMesh";
    template <class Context>
    void Transfer(Context& transfer);

    AABB localAABB;
};

enum MeshChange : uint32_t {
    kBoneWeightsChanged = 0,  // the device has no copy of them
    kVerticesChanged = 1,
    kIndicesChanged = 2,
};
template <>
constexpr bool kIsFlagEnum<MeshChange> = true;

enum IndexFlags : uint32_t {
    kIndicesAre16Bit = 1,
    kIndicesAreStrip = 2,
    kRebuildCollisionTriangles = 4,
};
template <>
constexpr bool kIsFlagEnum<IndexFlags> = true;

// Vertices, their attributes and triangles. Components that draw a mesh or collide with it register as its
// users and are notified of every change by message.
class Mesh : public NamedObject {
    ENGINE_CLASS(Mesh, NamedObject, 43)
    ENGINE_FIELDS

    static constexpr size_t kMaxVertexCount = 65535;

    explicit Mesh(ObjectCreationMode mode);
    ~Mesh() override;
    void Withdraw() override;

    void OnDataReady(DataReadyMode mode) override;

    // ---- Vertices. Changing the number of positions truncates or pads the other channels, each of which is
    // empty or has one element per vertex. The setters report arrays of the wrong size and return false.

    bool SetVertices(std::span<const Vector3f> vertices);
    bool SetNormals(std::span<const Vector3f> normals);
    // The fourth component is the handedness.
    bool SetTangents(std::span<const Vector4f> tangents);
    bool SetUV(std::span<const Vector2f> uv);
    bool SetUV1(std::span<const Vector2f> uv);
    bool SetColors(std::span<const ColorRGBAf> colors);
    bool SetBoneWeights(std::span<const BoneInfluence> weights);
    // From mesh space into each bone's space.
    void SetBindPoses(std::span<const Matrix4x4f> bindPoses);

    size_t GetVertexCount() const { return m_Vertices.size(); }
    const std::vector<Vector3f>& GetVertices() const { return m_Vertices; }
    // Normals and tangents together.
    const std::vector<Tangent>& GetTangentSpace() const { return m_TangentSpace; }
    const std::vector<Vector2f>& GetUV() const { return m_UV; }
    const std::vector<Vector2f>& GetUV1() const { return m_UV1; }
    const std::vector<ColorRGBA32>& GetColors() const { return m_Colors; }
    const std::vector<BoneInfluence>& GetBoneWeights() const { return m_Skin; }
    const std::vector<Matrix4x4f>& GetBindPoses() const { return m_BindPose; }
    // For skinning with 1, 2 or 4 bones per vertex: an array of int32_t, BoneInfluence2 or BoneInfluence.
    // Null if the mesh has no weights.
    const void* GetBoneWeights(int bonesPerVertex);
    // The box around the vertices that each bone moves, in the mesh's space; empty for bones that move none.
    const std::vector<MinMaxAABB>& GetBoneBounds(size_t boneCount);

    // Tangents become zero.
    void RecalculateNormals();

    // ---- Triangles, three indices each

    size_t GetSubMeshCount() const { return m_SubMeshes.size(); }
    void SetSubMeshCount(int32_t count);
    const SubMesh& GetSubMesh(size_t index) const { return m_SubMeshes[index]; }

    bool SetIndices(const void* indices, size_t count, int32_t subMesh, IndexFlags flags);
    bool SetTriangles(std::span<const uint32_t> indices, int32_t subMesh, bool isStrip = false);
    bool SetTriangles16(std::span<const uint16_t> indices, int32_t subMesh, bool isStrip = false);

    // Strips are converted to triangle lists.
    std::vector<uint32_t> GetTriangles(int32_t subMesh) const;
    std::vector<uint32_t> GetAllTriangles() const;
    // Returns false if there is no such triangle.
    bool GetTriangle(uint32_t triangle, uint32_t indices[3]) const;
    std::vector<uint32_t> GetTriangleStrip(int32_t subMesh) const;
    bool HasStrips(int32_t subMesh) const;
    // The stored indices; null if they are 32 bits wide.
    const uint16_t* GetIndices16(const SubMesh& subMesh) const;
    // Turns the sub-meshes into strips where that is possible.
    void Optimize();
    void Clear();

    // ---- Bounds in the mesh's space

    const AABB& GetBounds() const { return m_LocalAABB; }
    void SetBounds(const AABB& bounds);
    void SetSubMeshBounds(size_t subMesh, const AABB& bounds);
    void RecalculateBounds();
    void RecalculateSubMeshBounds(size_t subMesh);

    // ---- Drawing

    // The mesh's vertex buffer, with at least those of the channels that the mesh has. Null without
    // triangles.
    VBO* GetVBO(uint32_t channelMask);
    // Fills the caller's buffer with exactly these channels.
    bool UploadToVBO(uint32_t channelMask, VBO& target);
    // Describes those of the requested channels that the mesh has. Missing colours are created as white.
    VertexStreamDesc GetVertexStream(uint32_t channelMask);

    // ---- Users

    void AddUser(IntrusiveListNode<Object>& user) { m_Users.Append(user); }
    void AddIntermediateUser(IntrusiveListNode<IntermediateRenderer>& user) {
        m_IntermediateUsers.Append(user);
    }
    // Marks what has changed for the next upload to the device, and notifies the users.
    void SetChannelsDirty(MeshChange change);

    // The target becomes a copy whose vertices are transformed.
    void CopyTransformed(const Matrix4x4f& matrix, Mesh& target) const;

    // ---- Collision: a separate triangle list, which not every change of the indices rebuilds

    void RebuildCollisionTriangles();

    // The collision triangles or their convex hull, prepared for physics. The first function applies a scale
    // (of this kind) and returns a private copy; the second is unscaled and shared
    // until the mesh changes. Both return null if there is nothing to collide with.
    std::shared_ptr<const PhysicsKit::CollisionMesh> CreateKitMesh(bool isConvex, const Matrix4x4f& scale,
                                                                   TransformType scaleKind) const;
    std::shared_ptr<const PhysicsKit::CollisionMesh> GetSharedKitMesh(bool isConvex);
    // Writes the data that a kit mesh is created from. Returns false if there is nothing to collide with.
    bool CookForPhysics(bool isConvex, const Matrix4x4f& scale, TransformType scaleKind,
                        MemoryStream& stream) const;

 private:
    friend Mesh* GetInstantiatedMesh(Mesh* mesh, const Object& owner);
    struct LegacyLOD;

    template <class T>
    bool SetChannel(std::vector<T>& channel, std::span<const T> values, const char* name);
    bool IsVertexCount(size_t count, const char* channelName) const;
    void ResizeChannels(size_t vertexCount);
    void NotifyUsers(const MessageIdentifier& message);
    void NotifyBoundsChanged();

    uint32_t GetIndexSize() const { return m_Use16BitIndices ? 2 : 4; }
    size_t GetIndexCount() const { return m_IndexBuffer.size() / GetIndexSize(); }
    bool IsSubMesh(int32_t index, const char* failure) const;
    // The sub-mesh's indices, whatever their size.
    std::vector<uint32_t> ReadIndices(const SubMesh& subMesh) const;
    void AppendTriangles(const SubMesh& subMesh, std::vector<uint32_t>& triangles) const;
    void ResizeSubMesh(size_t subMesh, size_t indexCount);
    // Replaces a sub-mesh's indices, which must be valid. The caller notifies the users.
    void StoreIndices(size_t subMesh, std::span<const uint32_t> indices, bool isStrip);
    void UpdateVertexRange(SubMesh& subMesh);
    AABB MeasureSubMesh(const SubMesh& subMesh) const;

    void ConvertLegacyLODData(const std::vector<LegacyLOD>& lods);
    void RepairAfterReading();
    void RepairSubMeshes();

    // Called while loading, for meshes whose usage flags say that a collider needs them.
    void PrepareKitMeshes();
    void ForgetKitMeshes();

    int32_t m_Use16BitIndices = 1;
    int32_t m_MeshUsageFlags = 0;
    // The indices of all sub-meshes, back to back.
    std::vector<uint8_t> m_IndexBuffer;
    std::vector<SubMesh> m_SubMeshes;
    std::vector<Matrix4x4f> m_BindPose;
    std::vector<Vector3f> m_Vertices;
    std::vector<BoneInfluence> m_Skin;
    // Derived from m_Skin on demand.
    std::vector<BoneInfluence2> m_TwoBoneWeights;
    std::vector<int32_t> m_OneBoneIndices;
    std::vector<MinMaxAABB> m_BoneBounds;
    std::vector<Vector2f> m_UV;
    std::vector<Vector2f> m_UV1;
    std::vector<ColorRGBA32> m_Colors;
    std::vector<Tangent> m_TangentSpace;
    AABB m_LocalAABB;
    // One past the highest vertex that the collision triangles use.
    int32_t m_CollisionVertexCount = 0;
    std::vector<uint32_t> m_CollisionTriangles;
    std::shared_ptr<const PhysicsKit::CollisionMesh> m_SharedTriangles;
    std::shared_ptr<const PhysicsKit::CollisionMesh> m_SharedHull;

    IntrusiveList<Object> m_Users;
    IntrusiveList<IntermediateRenderer> m_IntermediateUsers;
    // The object whose private copy this is.
    InstanceID m_Owner = 0;

    VBO* m_VBO = nullptr;
    // All channels requested so far, whether or not the mesh has them.
    uint32_t m_UploadedChannels = 0;
    bool m_VerticesDirty = true;
    bool m_IndicesDirty = true;
};

// Returns the owner's private copy of a mesh, or the mesh itself if it is that copy. For null, returns a new
// empty mesh.
Mesh* GetInstantiatedMesh(Mesh* mesh, const Object& owner);
