#include "Runtime/Filters/Deformation/SkinVertices.h"

#include <cmath>
#include <vector>

#include "Runtime/GfxDevice/TransformVertices.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Mesh/BoneInfluence.h"
#include "Tests/Math/Near.h"

namespace {

using Floats = std::vector<float>;

Floats operator+(Floats a, const Floats& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

const uint8_t* Bytes(const Floats& floats) {
    return reinterpret_cast<const uint8_t*>(floats.data());
}
uint8_t* Bytes(Floats& floats) {
    return reinterpret_cast<uint8_t*>(floats.data());
}

// Two vertices with position, normal, tangent and uv, on two bones: one lifts by 10, the other turns a
// quarter about Z and doubles.
class Skinning : public testing::Test {
 protected:
    void SetUp() override {
        m_Bones[0].SetTranslate({0, 10, 0});
        m_Bones[1].SetTRS({0, 0, 0}, QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2), {2, 2, 2});
        m_Info.worldToLocal.SetTranslate({0, 0, -1});
        m_Info.boneLocalToWorld = m_Bones;
        m_Info.bindPoses = m_BindPoses;
        m_BindPoses[0] = Matrix4x4f::identity;
        m_BindPoses[1].SetTranslate({-1, 0, 0});
        m_Info.boneCount = 2;
        m_Info.vertexCount = 2;
        m_Info.inStride = m_Info.outStride = kStride;
        m_Info.normalOffset = 12;
        m_Info.tangentOffset = 24;
        m_Info.copyDataOffset = 40;
        m_Info.copyDataSize = 8;
        m_Info.skinNormals = m_Info.skinTangents = true;
        m_Info.inVertices = Bytes(m_Source);
        m_Info.outVertices = Bytes(m_Result);
        m_Info.outBounds = &m_Bounds;
    }

    void Skin(int bonesPerVertex, const void* influences) {
        m_Info.bonesPerVertex = bonesPerVertex;
        m_Info.influences = influences;
        SkinVertices(m_Info);
    }

    static constexpr int kStride = 48;
    const Floats m_Source = Floats{2, 0, 0, 0, 1, 0, 1, 0, 0, -1, 0.5f, 0.25f} +
                            Floats{3, 0, 5, 1, 0, 0, 0, 1, 0, 1, 0.75f, 0.125f};
    Floats m_Result = Floats(24, 77);
    Matrix4x4f m_Bones[2], m_BindPoses[2];
    AABB m_Bounds;
    SkinMeshInfo m_Info;
};

// The source's vertices moved by one bone alone.
const Floats kFirstByBone0 = {2, 10, -1, 0, 1, 0, 1, 0, 0, -1, 0.5f, 0.25f};
const Floats kFirstByBone1 = {0, 2, -1, -2, 0, 0, 0, 2, 0, -1, 0.5f, 0.25f};
const Floats kSecondByBone1 = {0, 4, 9, 0, 2, 0, -2, 0, 0, 1, 0.75f, 0.125f};

}  // namespace

TEST_F(Skinning, OneBoneMovesAVertexAsAWhole) {
    const int32_t bones[] = {0, 1, 1};
    Skin(1, bones);
    EXPECT_TRUE(IsNear(m_Result, kFirstByBone0 + kSecondByBone1, 1e-5f));
    EXPECT_TRUE(IsNear(m_Bounds.m_Center, {1, 7, 4}));
    EXPECT_TRUE(IsNear(m_Bounds.m_Extent, {1, 3, 5}));
}

TEST_F(Skinning, SeveralBonesBlendWithTheirWeightsAsTheyAre) {
    const BoneInfluence2 two[] = {{{0.5f, 0.5f}, {0, 1}}, {{0, 1}, {0, 1}}};
    Skin(2, two);
    Floats middle = kFirstByBone0;
    for (int i = 0; i < 9; ++i) middle[i] = (kFirstByBone0[i] + kFirstByBone1[i]) / 2;
    EXPECT_TRUE(IsNear(m_Result, middle + kSecondByBone1, 1e-5f));

    // Weights that add up to 2 double the whole.
    const BoneInfluence four[] = {{{1, 0.25f, 0.5f, 0.25f}, {0, 1, 1, 1}}, {{0, 0, 0, 1}, {0, 0, 0, 1}}};
    Skin(4, four);
    for (int i = 0; i < 9; ++i) middle[i] *= 2;
    EXPECT_TRUE(IsNear(m_Result, middle + kSecondByBone1, 1e-5f));
}

TEST_F(Skinning, NormalizesNormalsIfAsked) {
    m_Info.normalizeNormals = true;
    const BoneInfluence2 two[] = {{{0.5f, 0.5f}, {0, 1}}, {{0, 1}, {0, 1}}};
    Skin(2, two);
    // The first was (-1, 0.5, 0), the second (0, 2, 0).
    const float length = std::sqrt(1.25f);
    EXPECT_TRUE(IsNear(Floats(m_Result.begin() + 3, m_Result.begin() + 6),
                       Floats{-1 / length, 0.5f / length, 0}, 1e-5f));
    EXPECT_TRUE(IsNear(Floats(m_Result.begin() + 15, m_Result.begin() + 18), Floats{0, 1, 0}, 1e-5f));
}

TEST_F(Skinning, CopiesWhatItDoesNotSkin) {
    m_Info.skinNormals = m_Info.skinTangents = false;
    m_Info.copyDataOffset = 12;
    m_Info.copyDataSize = 36;
    m_Info.outBounds = nullptr;
    const int32_t bones[] = {1, 1, 1};
    Skin(1, bones);
    Floats expected = m_Source;
    std::copy_n(kFirstByBone1.begin(), 3, expected.begin());
    std::copy_n(kSecondByBone1.begin(), 3, expected.begin() + 12);
    EXPECT_TRUE(IsNear(m_Result, expected, 1e-5f));
    EXPECT_EQ(m_Bounds, AABB{});
}

TEST_F(Skinning, BoneIndicesOutOfRangeAreClamped) {
    const int32_t bones[] = {-1, 2000000000, 0};
    Skin(1, bones);
    EXPECT_TRUE(IsNear(m_Result, kFirstByBone1 + kSecondByBone1, 1e-5f));

    m_Result = Floats(24, 77);
    const Floats before = m_Result;
    Skin(3, bones);
    m_Info.boneCount = 0;
    Skin(1, bones);
    EXPECT_EQ(m_Result, before);
}

TEST(TransformVertices, PacksTheChannelsThatAreKept) {
    Matrix4x4f matrix;
    matrix.SetTRS({1, 2, 3}, Quaternionf::identity, {2, 2, 2});
    const Floats position{1, 1, 1}, normal{0, 1, 0}, color{50}, uv{3, 4}, uv1{5, 6};
    const Floats movedPosition{3, 4, 5}, movedNormal{0, 2, 0};
    const VertexChannelMode absent = kChannelAbsent, skipped = kChannelSkipped, copied = kChannelCopied;
    const struct {
        VertexChannelMode normal, color, uv, uv1;
        Floats source, expected;
    } cases[] = {
        {absent, absent, absent, absent, position, movedPosition},
        {copied, copied, copied, copied, position + normal + color + uv + uv1,
         movedPosition + movedNormal + color + uv + uv1},
        {skipped, absent, skipped, copied, position + normal + uv + uv1, movedPosition + uv1},
        {absent, skipped, copied, skipped, position + color + uv + uv1, movedPosition + uv},
    };
    for (const auto& c : cases) {
        const Floats source = c.source + c.source;
        Floats result(2 * c.expected.size() + 1, 77);
        TransformVertsWithChannelMask(matrix, Bytes(source), Bytes(source) + 4 * source.size(), Bytes(result),
                                      c.normal, c.color, c.uv, c.uv1);
        EXPECT_EQ(result, c.expected + c.expected + Floats{77});
    }
}
