#include <cmath>
#include <type_traits>

#include "Runtime/BaseClasses/CloneObject.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Terrain/Heightmap.h"
#include "Runtime/Terrain/SplatMaps.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Tests/BaseClasses/EngineFixture.h"

class GroundTest : public EngineTest {};

// One world unit a sample, and as high as it is wide.
static Heightmap MakeGround(int quads, float (*getSample)(float x, float y)) {
    Heightmap ground;
    ground.SetResolution(quads + 1);
    const float size = static_cast<float>(quads);
    ground.SetSize({size, size, size});
    std::vector<float> samples;
    for (int y = 0; y <= quads; ++y)
        for (int x = 0; x <= quads; ++x)
            samples.push_back(getSample(static_cast<float>(x) / size, static_cast<float>(y) / size));
    ground.SetSamples(0, 0, quads + 1, quads + 1, samples);
    return ground;
}

TEST_F(GroundTest, HeightsBetweenSamplesLieOnTheTrianglesThatAreDrawn) {
    const Heightmap ground =
        MakeGround(16, [](float x, float y) { return x == 0.5f && y == 0.5f ? 1.f : 0; });
    struct Case {
        float x, y, height;  // in samples and world units
    };
    for (const auto& [x, y, height] : {
             Case{8, 8, 16},       // the summit
             Case{8.5f, 8.5f, 8},  // along the edge that two triangles weight
             Case{8.5f, 7.5f, 0},  // on such an edge beside it
             Case{8.25f, 8, 12},
             Case{8.75f, 8.5f, 4},
             Case{9, 8, 0},
             Case{100, -100, 0},
             Case{NAN, NAN, 0},
         })
        EXPECT_FLOAT_EQ(ground.GetInterpolatedHeight(x / 16, y / 16), height) << x << ", " << y;
    EXPECT_EQ(ground.GetHeight(8, 8), 16);
    EXPECT_EQ(ground.GetHeight(-5, 100), 0);
}

TEST_F(GroundTest, SlopesHaveNormalAndSteepness) {
    const Heightmap ground = MakeGround(32, [](float x, float) { return x; });
    for (const float place : {0.0f, 0.3f, 1.0f}) {
        EXPECT_NEAR(ground.GetSteepness(place, place), 45, 0.01f);
        const Vector3f normal = ground.GetInterpolatedNormal(place, place);
        EXPECT_NEAR(normal.x, -std::sqrt(0.5f), 1e-5f);
        EXPECT_NEAR(normal.z, 0, 1e-5f);
    }
}

TEST_F(GroundTest, PatchesMeasureTheirHeightError) {
    Heightmap ground = MakeGround(64, [](float x, float y) { return (x + y) / 2; });
    ASSERT_EQ(ground.GetMipLevels(), 2);
    ASSERT_EQ(ground.GetPatchCount(), 16 + 4 + 1);
    for (int level = 0; level <= 2; ++level) EXPECT_EQ(ground.GetMaximumHeightError(0, 0, level), 0) << level;
    EXPECT_EQ(ground.GetPatchBounds(1, 0, 1), (AABB{{48, 32, 16}, {16, 16, 16}}));

    // A spike that every second sample misses; it stands in the patch (2, 0).
    const float spike[] = {1};
    ground.SetSamplesDelayed(41, 5, 1, 1, spike);
    EXPECT_EQ(ground.GetMaximumHeightError(2, 0, 0), Vector3f::infinity);
    EXPECT_EQ(ground.GetMaximumHeightError(0, 0, 0), 0);
    EXPECT_EQ(ground.ComputeDelayedPatches(), (std::vector<int32_t>{2, 16 + 1, 16 + 4}));
    EXPECT_TRUE(ground.ComputeDelayedPatches().empty());
    EXPECT_EQ(ground.GetMaximumHeightError(2, 0, 0), 0);
    EXPECT_EQ(ground.GetMaximumHeightError(1, 0, 1), 64 - 23);
    EXPECT_EQ(ground.GetMaximumHeightError(0, 0, 1), 0);
    EXPECT_EQ(ground.GetPatchBounds(0, 0, 2).GetMax().y, 64);
}

TEST_F(GroundTest, PatchesOfALevelMeetWithoutCracks) {
    constexpr int kSide = Heightmap::kPatchSize;
    const Heightmap ground =
        MakeGround(64, [](float x, float y) { return 0.5f + 0.5f * std::sin(9 * x) * std::cos(7 * y); });
    Mesh* left = NewObject<Mesh>();
    Mesh* right = NewObject<Mesh>();
    Mesh* above = NewObject<Mesh>();
    for (int level = 0; level < ground.GetMipLevels(); ++level) {
        ground.FillPatchVertices(*left, 0, 0, level, true);
        ground.FillPatchVertices(*right, 1, 0, level, true);
        ground.FillPatchVertices(*above, 0, 1, level, true);
        const auto expectSame = [&](const Mesh& next, size_t a, size_t b) {
            EXPECT_EQ(left->GetVertices()[a], next.GetVertices()[b]) << level;
            EXPECT_EQ(left->GetTangentSpace()[a].normal, next.GetTangentSpace()[b].normal) << level;
            EXPECT_EQ(left->GetUV()[a], next.GetUV()[b]) << level;
        };
        for (size_t i = 0; i < kSide; ++i) {
            expectSame(*right, (kSide - 1) * kSide + i, i);
            expectSame(*above, i * kSide + kSide - 1, i * kSide);
        }
    }
    for (Mesh* mesh : {left, right, above}) DestroyObjectNow(mesh);
}

TEST_F(GroundTest, LightRunsOnOverTheBorder) {
    const auto expectSameNormals = [](const Heightmap& left, const Heightmap& right, bool areNeighbors) {
        Mesh* leftMesh = NewObject<Mesh>();
        Mesh* rightMesh = NewObject<Mesh>();
        left.FillPatchVertices(*leftMesh, 0, 0, 0, true);
        right.FillPatchVertices(*rightMesh, 0, 0, 0, true);
        if (areNeighbors) {
            left.FillPatchNormals(*leftMesh, 0, 0, 0, {.right = &right});
            right.FillPatchNormals(*rightMesh, 0, 0, 0, {.left = &left});
        }
        for (size_t i = 0; i < Heightmap::kPatchSize; ++i) {
            const Vector3f& end = leftMesh->GetTangentSpace()[16 * Heightmap::kPatchSize + i].normal;
            const Vector3f& start = rightMesh->GetTangentSpace()[i].normal;
            EXPECT_LT(Magnitude(end - start), 1e-4f) << i;
        }
        for (Mesh* mesh : {leftMesh, rightMesh}) DestroyObjectNow(mesh);
    };
    const auto bumps = [](float x, float y) { return 0.5f + 0.5f * std::sin(40 * x) * std::cos(30 * y); };
    const auto further = [](float x, float y) {
        return 0.5f + 0.5f * std::sin(40 * (x + 1)) * std::cos(30 * y);
    };
    expectSameNormals(MakeGround(16, bumps), MakeGround(16, further), true);
    // Unlinked terrains cannot know better than to go on as they curve.
    const auto valley = [](float x, float) { return (1 - x) * (1 - x); };
    const auto slope = [](float x, float) { return x * x; };
    expectSameNormals(MakeGround(16, valley), MakeGround(16, slope), false);
}

TEST_F(GroundTest, AlphamapsKeepTheWeightsOfEachLayer) {
    SplatMaps splats;
    splats.SetResolution(16);
    splats.SetPrototypes(std::vector<SplatPrototype>(5));
    EXPECT_EQ(splats.GetControlTextureCount(), 2);

    const std::vector<float> weights{0, 0.2f, 0, 0, 0.8f, /**/ 1, 0, 0, 0, 0, /**/ 0, 0, 0, 2, -1};
    splats.SetWeights(13, 15, 3, 1, weights);
    std::vector<float> found(20);
    splats.GetWeights(12, 15, 4, 1, found);
    const std::vector<float> expected{1, 0, 0, 0, 0, 0, 0.2f, 0, 0, 0.8f, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0};
    for (size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 0.002f) << i;
    EXPECT_NEAR(splats.GetControlTexture(0)->GetPixel(0, 13, 15).g, 0.2f, 0.002f);
    EXPECT_NEAR(splats.GetControlTexture(1)->GetPixel(0, 13, 15).r, 0.8f, 0.002f);

    // A removed layer's weights do not return with a new layer.
    splats.SetPrototypes(std::vector<SplatPrototype>(3));
    splats.SetPrototypes(std::vector<SplatPrototype>(4));
    found.resize(4);
    splats.GetWeights(15, 15, 1, 1, found);
    EXPECT_EQ(found, std::vector<float>(4));
}

TEST_F(GroundTest, TheBaseMapMixesTheLayers) {
    Texture2D* red = NewObject<Texture2D>();
    red->Initialize(4, 4, kTextureFormatRGB24, false);
    for (int i = 0; i < 16; ++i) red->SetPixel(0, i % 4, i / 4, {1, 0, 0, 1});
    SplatMaps splats;
    splats.SetResolution(16);
    splats.SetBaseMapResolution(32);
    splats.SetPrototypes({{red, {10, 10}}, {nullptr, {0, 0}}});
    std::vector<float> weights;
    for (int i = 0; i < 8 * 16; ++i) weights.insert(weights.end(), {0.5f, 0.5f});
    splats.SetWeights(8, 0, 8, 16, weights);

    const Vector3f size{100, 10, 100};
    Texture2D* baseMap = splats.GetBaseMap(size);
    EXPECT_EQ(baseMap->GetPixel(0, 2, 2), (ColorRGBAf{1, 0, 0, 1}));
    // A layer without texture is white.
    EXPECT_NEAR(baseMap->GetPixel(0, 28, 2).g, 0.5f, 0.01f);
    splats.SetResolution(16);
    splats.RecalculateBaseMapIfDirty(size);
    EXPECT_EQ(splats.GetBaseMap(size), baseMap);
    EXPECT_EQ(baseMap->GetPixel(0, 28, 2).g, 0);
    DestroyObjectNow(red);
}

TEST_F(GroundTest, PaintingUpdatesTheBaseMapLikeAFullRebuild) {
    Texture2D* black = NewObject<Texture2D>();
    black->Initialize(4, 4, kTextureFormatRGB24, false);
    const Vector3f size{100, 10, 100};
    for (const int baseMapResolution : {16, 64, 256}) {
        SplatMaps splats;
        splats.SetResolution(64);
        splats.SetBaseMapResolution(baseMapResolution);
        splats.SetPrototypes({{black, {10, 10}}, {nullptr, {10, 10}}});
        Texture2D* baseMap = splats.GetBaseMap(size);
        Texture2D* control = splats.GetControlTexture(0);
        const float white[] = {0, 1};
        for (const auto& [x, y] : {std::pair(0, 0), {63, 63}, {30, 33}, {33, 30}, {37, 21}}) {
            splats.SetWeights(x, y, 1, 1, white);
            EXPECT_EQ(splats.GetControlTexture(0), control);
            EXPECT_EQ(control->GetPixel(0, x, y).g, 1);
        }
        const auto recalculate = [&] {
            splats.RecalculateBaseMapIfDirty(size);
            std::vector<uint8_t> allLevels;
            WriteObjectToVector(*baseMap, allLevels);
            return allLevels;
        };
        const std::vector<uint8_t> painted = recalculate();
        splats.SetBaseMapDirty();
        EXPECT_TRUE(painted == recalculate()) << baseMapResolution;
    }
    DestroyObjectNow(black);
}

TEST(DirtyRegion, KeepsDistantChangesApart) {
    using Rects = std::vector<RectInt>;
    DirtyRegion region;
    EXPECT_EQ(region.Take(512), (Rects{{0, 0, 512, 512}}));
    for (const RectInt& rect : Rects{{1, 1, 1, 1}, {500, 500, 2, 2}, {3, 2, 1, 1}, {99, 99, 0, 0}})
        region.Add(rect);
    EXPECT_EQ(region.Take(512), (Rects{{1, 1, 3, 2}, {500, 500, 2, 2}}));
    EXPECT_TRUE(region.IsEmpty());
}

namespace {
// Reads data whose resolutions don't fit the rest.
struct DamagedData {
    static constexpr bool kIsReading = false;
    template <class T>
    void Transfer(T& field, const char*) {
        if constexpr (std::is_same_v<T, int32_t>) field = resolution;
    }
    int32_t resolution;
};
}  // namespace

TEST_F(GroundTest, DamagedDataBecomesBareGround) {
    for (const int32_t resolution : {INT32_MIN, -1, 0, 33, 64, INT32_MAX}) {
        DamagedData data{resolution};
        Heightmap ground;
        ground.Transfer(data);
        EXPECT_FALSE(ground.CompleteReading()) << resolution;
        EXPECT_EQ(ground.GetHeight(0, 0), 0);

        SplatMaps splats;
        splats.SetPrototypes(std::vector<SplatPrototype>(1));
        splats.Transfer(data);
        EXPECT_FALSE(splats.CompleteReading()) << resolution;
        float weight = 0;
        splats.GetWeights(0, 0, 1, 1, {&weight, 1});
        EXPECT_EQ(weight, 1);
    }
}

TEST_F(GroundTest, CopiesOfTerrainDataAreIndependent) {
    TerrainData* data = NewObject<TerrainData>();
    data->Init(33, 0, 16);
    const float summit[] = {1}, half[] = {0.5f};
    data->GetHeightmap().SetSize({32, 10, 32});
    data->GetHeightmap().SetSamples(4, 5, 1, 1, summit);
    data->GetSplats().SetPrototypes(std::vector<SplatPrototype>(1));
    data->GetSplats().SetWeights(2, 3, 1, 1, half);

    TerrainData* copy = static_cast<TerrainData*>(CloneSingle(data));
    data->Init(17, 0, 32);
    const Heightmap& ground = copy->GetHeightmap();
    EXPECT_EQ(ground.GetWidth(), 33);
    EXPECT_EQ(ground.GetHeight(4, 5), 10);
    EXPECT_EQ(ground.GetPatchBounds(0, 0, 1).GetMax(), (Vector3f{32, 10, 32}));
    float weight = 0;
    copy->GetSplats().GetWeights(2, 3, 1, 1, {&weight, 1});
    EXPECT_NEAR(weight, 0.5f, 0.002f);
    DestroyObjectNow(copy);
    DestroyObjectNow(data);
}
