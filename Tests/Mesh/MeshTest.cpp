#include "Runtime/Mesh/Mesh.h"

#include <random>

#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"

using Indices = std::vector<uint32_t>;

// Counts the messages that it receives.
class MeshUser : public NamedObject {
    ENGINE_CLASS(MeshUser, NamedObject, 911)

    using NamedObject::NamedObject;
    void OnDidModifyMesh() { ++modifications; }
    void OnDidModifyMeshBounds() { ++boundsChanges; }
    void OnDidModifyMeshDelete() { ++deletions; }

    IntrusiveListNode<Object> node{this};
    int modifications = 0;
    int boundsChanges = 0;
    int deletions = 0;
};
IMPLEMENT_ENGINE_CLASS(MeshUser)

static const TestMessageHandlers s_MeshUserHandlers([] {
    AddMessageHandler<MeshUser, &MeshUser::OnDidModifyMesh>(kOnDidModifyMesh);
    AddMessageHandler<MeshUser, &MeshUser::OnDidModifyMeshBounds>(kOnDidModifyMeshBounds);
    AddMessageHandler<MeshUser, &MeshUser::OnDidModifyMeshDelete>(kOnDidModifyMeshDelete);
});

class MeshTest : public EngineTest {
 protected:
    // Two squares side by side, a sub-mesh each, with every channel.
    MeshTest() {
        mesh.SetVertices(std::vector<Vector3f>{
            {0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0}, {3, 1, 0}, {3, 0, 0}});
        const size_t count = mesh.GetVertexCount();
        mesh.SetNormals(std::vector<Vector3f>(count, {0, 0, -1}));
        mesh.SetUV(std::vector<Vector2f>(count, {0.5f, 0.25f}));
        mesh.SetColors(std::vector<ColorRGBAf>(count, {1, 0, 0, 1}));
        mesh.SetBoneWeights(std::vector<BoneInfluence>(count, {{0.5f, 0.3f, 0.2f, 0}, {3, 1, 2, 0}}));
        mesh.SetSubMeshCount(2);
        mesh.SetTriangles(Indices{0, 1, 2, 0, 2, 3}, 0);
        mesh.SetTriangles(Indices{4, 5, 6, 4, 6, 7}, 1);
    }

    Mesh mesh{kCreateUnregistered};
};

TEST_F(MeshTest, ChannelsFollowTheNumberOfVertices) {
    EXPECT_FALSE(mesh.SetUV(std::vector<Vector2f>(7)));
    EXPECT_FALSE(mesh.SetVertices(std::vector<Vector3f>(7))) << "vertex 7 is in a triangle";
    EXPECT_FALSE(mesh.SetVertices(std::vector<Vector3f>(65536)));
    EXPECT_EQ(mesh.GetVertexCount(), 8u);

    ASSERT_TRUE(mesh.SetVertices(std::vector<Vector3f>(65535)));
    EXPECT_EQ(mesh.GetUV().back(), Vector2f());
    EXPECT_EQ(mesh.GetColors().back(), (ColorRGBA32{255, 255, 255, 255}));
    EXPECT_EQ(mesh.GetTangentSpace().back().normal, Vector3f(0, 0, -1));
    EXPECT_EQ(mesh.GetBoneWeights().back().boneIndex[0], 3);
    EXPECT_TRUE(mesh.GetUV1().empty());
    EXPECT_EQ(mesh.GetBounds().m_Extent, Vector3f(1.5f, 0.5f, 0)) << "bounds follow the first vertices only";
}

TEST_F(MeshTest, SubMeshesShareOneIndexBuffer) {
    EXPECT_FALSE(mesh.SetTriangles(Indices{0, 1}, 0));
    EXPECT_FALSE(mesh.SetTriangles(Indices{0, 1, 8}, 0));
    EXPECT_FALSE(mesh.SetTriangles(Indices{0, 1, 2}, 2));
    EXPECT_FALSE(mesh.SetTriangles(Indices{0, 1, 2}, -1));

    ASSERT_TRUE(mesh.SetTriangles(Indices{0, 1, 2, 0, 2, 3, 3, 2, 4}, 0));
    EXPECT_EQ(mesh.GetTriangles(1), (Indices{4, 5, 6, 4, 6, 7}));
    EXPECT_EQ(mesh.GetSubMesh(1).localAABB.m_Center, Vector3f(2.5f, 0.5f, 0));
    ASSERT_TRUE(mesh.SetTriangles(Indices{0, 1, 2, 2, 3, 4}, 0, true));
    EXPECT_EQ(mesh.GetSubMesh(0).triangleCount, 2u) << "two of the strip's four draw nothing";
    EXPECT_EQ(mesh.GetTriangles(1), (Indices{4, 5, 6, 4, 6, 7}));
    uint32_t triangle[3];
    EXPECT_TRUE(mesh.GetTriangle(3, triangle));
    EXPECT_EQ(triangle[2], 7u);
    EXPECT_FALSE(mesh.GetTriangle(4, triangle));

    mesh.SetSubMeshCount(3);
    EXPECT_EQ(mesh.GetSubMesh(2).firstByte, 24u);
    mesh.SetSubMeshCount(-1);
    mesh.SetSubMeshCount(INT32_MAX);
    EXPECT_EQ(mesh.GetSubMeshCount(), 3u);
    mesh.SetSubMeshCount(1);
    EXPECT_EQ(mesh.GetAllTriangles().size(), 6u);
}

// The same triangles, whatever vertex they start with.
static std::multiset<Indices> GetTriangleSet(const Indices& indices) {
    std::multiset<Indices> triangles;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        Indices triangle(indices.begin() + static_cast<ptrdiff_t>(i),
                         indices.begin() + static_cast<ptrdiff_t>(i + 3));
        std::rotate(triangle.begin(), std::min_element(triangle.begin(), triangle.end()), triangle.end());
        triangles.insert(triangle);
    }
    return triangles;
}

TEST_F(MeshTest, OptimizedMeshesDrawTheSameTriangles) {
    const auto triangles = GetTriangleSet(mesh.GetAllTriangles());
    mesh.Optimize();
    EXPECT_TRUE(mesh.HasStrips(0) && mesh.HasStrips(1));
    EXPECT_EQ(GetTriangleSet(mesh.GetAllTriangles()), triangles);
}

TEST_F(MeshTest, FewerBonesKeepTheWholeWeight) {
    const auto* two = static_cast<const BoneInfluence2*>(mesh.GetBoneWeights(2));
    EXPECT_FLOAT_EQ(two[7].weight[0], 0.625f);
    EXPECT_FLOAT_EQ(two[7].weight[1], 0.375f);
    EXPECT_EQ(static_cast<const int32_t*>(mesh.GetBoneWeights(1))[7], 3);
    mesh.SetBoneWeights(std::vector<BoneInfluence>(8, {{0, 0, 1, 0}, {3, 1, 2, 0}}));
    EXPECT_EQ(static_cast<const BoneInfluence2*>(mesh.GetBoneWeights(2))[0].weight[0], 1);
}

TEST_F(MeshTest, UsersAreNotifiedOfChangesAndDestruction) {
    MeshUser user(kCreateRegistered), former(kCreateRegistered);
    {
        Mesh& used = *NewObject<Mesh>();
        used.AddUser(user.node);
        used.AddUser(former.node);
        former.node.Unlink();
        used.SetVertices(std::vector<Vector3f>(3));
        EXPECT_EQ(user.modifications, 1);
        DestroyObjectNow(&used);
    }
    EXPECT_EQ(user.deletions, 1);
    EXPECT_EQ(former.modifications + former.deletions, 0);
    EXPECT_FALSE(user.node.IsLinked());
}

// A combined mesh has as many users as sub-meshes: a message for each sub-mesh would be quadratic.
TEST_F(MeshTest, BoundsChangesAreSentOncePerOperation) {
    MeshUser user(kCreateRegistered);
    mesh.AddUser(user.node);
    std::vector<uint8_t> bytes;
    WriteObjectToVector(mesh, bytes);
    mesh.RecalculateBounds();
    mesh.Optimize();
    EXPECT_EQ(user.boundsChanges, 3);
}

TEST_F(MeshTest, ByteSwappedDataIsRead) {
    const Indices triangles = mesh.GetAllTriangles();
    std::vector<uint8_t> bytes;
    WriteObjectToVector(mesh, bytes, kTransferSwapped);
    EXPECT_EQ(mesh.GetAllTriangles(), triangles) << "writing leaves the mesh unchanged";
    const uint8_t bigEndianIndices[] = {0, 4, 0, 5, 0, 6, 0, 4, 0, 6, 0, 7};
    EXPECT_FALSE(std::ranges::search(bytes, bigEndianIndices).empty());

    Mesh read(kCreateUnregistered);
    MemoryCacher cache(bytes);
    SwappedBinaryRead reader;
    reader.GetCursor().Open(cache, 0, cache.GetFileLength());
    read.TransferSwappedRead(reader);
    reader.GetCursor().Close();
    EXPECT_EQ(read.GetAllTriangles(), triangles);
    EXPECT_EQ(read.GetVertices(), mesh.GetVertices());
    EXPECT_EQ(read.GetColors(), mesh.GetColors());
    EXPECT_EQ(read.GetBoneWeights().back().boneIndex[0], 3);
}

TEST_F(MeshTest, AnOwnerHasOneCopy) {
    const MeshUser owner(kCreateRegistered);
    mesh.SetName("Ogre");
    Mesh* copy = GetInstantiatedMesh(&mesh, owner);
    EXPECT_NE(copy, &mesh);
    EXPECT_EQ(copy->GetName(), "Ogre Instance");
    EXPECT_EQ(copy->GetAllTriangles(), mesh.GetAllTriangles());
    EXPECT_EQ(GetInstantiatedMesh(copy, owner), copy);
    DestroyObjectNow(copy);
}

// A mesh as it was stored when there were levels of detail.
class FirstMesh : public NamedObject {
    ENGINE_CLASS(FirstMesh, NamedObject, 912)
    ENGINE_FIELDS
    using NamedObject::NamedObject;

    struct Face {
        static constexpr const char* kTypeName = "Face";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.Transfer(v1, "v1");
            transfer.Transfer(v2, "v2");
            transfer.Transfer(v3, "v3");
        }
        uint16_t v1, v2, v3;
    };
    struct Data {
        static constexpr const char* kTypeName = "MeshData";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.Transfer(faces, "faces");
            transfer.Transfer(strips, "strips");
            transfer.Transfer(triangleCount, "triangleCount");
        }
        std::vector<Face> faces;
        std::vector<uint16_t> strips;
        int32_t triangleCount = 0;
    };
    struct Level {
        static constexpr const char* kTypeName = "LOD";
        template <class Context>
        void Transfer(Context& transfer) {
            transfer.Transfer(m_MeshData, "m_MeshData");
        }
        std::vector<Data> m_MeshData;
    };
    std::vector<Vector3f> m_Vertices = std::vector<Vector3f>(4);
    std::vector<Level> m_LODData = {{{{{{0, 1, 2}}, {}, 1}, {{}, {0, 1, 2, 3}, 2}}}, {}};
};
IMPLEMENT_ENGINE_CLASS(FirstMesh)

template <class Context>
void FirstMesh::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Vertices, "m_Vertices");
    transfer.Transfer(m_LODData, "m_LODData");
}
IMPLEMENT_ENGINE_FIELDS_AS(FirstMesh, "Mesh")

TEST_F(MeshTest, TheFinestLevelOfOldMeshesIsRead) {
    FirstMesh first(kCreateUnregistered);
    std::vector<uint8_t> bytes;
    WriteObjectToVector(first, bytes);
    TypeTree type;
    BuildObjectTypeTree(first, type);
    MemoryCacher cache(bytes);
    SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type);
    Mesh read(kCreateUnregistered);
    read.TransferSafeRead(reader);
    ASSERT_EQ(read.GetSubMeshCount(), 2u);
    EXPECT_FALSE(read.HasStrips(0));
    EXPECT_TRUE(read.HasStrips(1));
    EXPECT_EQ(read.GetAllTriangles(), (Indices{0, 1, 2, 0, 1, 2, 2, 1, 3}));
}

// Under the sanitisers this finds unchecked indices. Each repetition corrupts different bytes.
TEST_F(MeshTest, DamagedMeshesCanBeUsed) {
    mesh.SetUV1(mesh.GetUV());
    std::vector<uint8_t> good;
    WriteObjectToVector(mesh, good);
    static std::mt19937 random(1);
    testing::internal::CaptureStdout();
    for (int variant = 0; variant < 3000; ++variant) {
        std::vector<uint8_t> bytes = good;
        for (unsigned changes = 1 + random() % 3; changes > 0; --changes)
            bytes[random() % bytes.size()] = static_cast<uint8_t>(random() % 2 ? random() : random() % 4);
        Mesh damaged(kCreateUnregistered);
        ReadObjectFromVector(damaged, bytes);
        for (size_t i = 0; i < damaged.GetSubMeshCount(); ++i)
            ASSERT_LE(damaged.GetSubMesh(i).triangleCount, damaged.GetSubMesh(i).indexCount) << variant;
        damaged.GetVertexStream(0x3F);
        damaged.GetBoneWeights(2);
        damaged.RecalculateNormals();
        Mesh copy(kCreateUnregistered);
        damaged.CopyTransformed(Matrix4x4f::identity, copy);
        copy.Optimize();
        if (copy.GetVertexCount() > 2 && copy.GetSubMeshCount() > 0) copy.SetTriangles(Indices{0, 1, 2}, 0);
        for (const uint32_t index : copy.GetAllTriangles())
            ASSERT_LT(index, copy.GetVertexCount()) << variant;
    }
    testing::internal::GetCapturedStdout();
}
