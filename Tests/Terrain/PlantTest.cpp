#include <set>

#include "Runtime/BaseClasses/CloneObject.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Terrain/DetailMaps.h"
#include "Runtime/Terrain/Heightmap.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainTrees.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Math/Near.h"

// A slope of 64 by 32 units that rises by 8 along x, with details in 2 by 2 patches.
class PlantTest : public EngineTest {
 protected:
    static constexpr int kResolution = 2 * DetailMaps::kPatchSize;

    void SetUp() override {
        ground.SetSize({64, 8, 32});
        std::vector<float> samples;
        for (int y = 0; y < ground.GetHeightCount(); ++y)
            for (int x = 0; x < ground.GetWidth(); ++x)
                samples.push_back(static_cast<float>(x) / static_cast<float>(ground.GetWidth() - 1));
        ground.SetSamples(0, 0, ground.GetWidth(), ground.GetHeightCount(), samples);

        picture = NewObject<Texture2D>();
        picture->Initialize(8, 8, kTextureFormatARGB32, false);
        details.SetResolution(kResolution);
    }
    void TearDown() override { DestroyObjectNow(picture); }

    DetailPrototype MakeGrass(DetailRenderMode mode) const {
        DetailPrototype grass;
        grass.texturePrototype = picture;
        grass.renderMode = mode;
        return grass;
    }
    void Plant(int x, int y, int width, int height, int layer, int plants) {
        const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
        details.SetSamples(x, y, width, height, layer, std::vector<int32_t>(count, plants));
    }
    Mesh* Generate(int x, int y, DetailRenderMode mode) {
        return details.GenerateMesh(ground, nullptr, x, y, ground.GetSize(), mode);
    }

    Heightmap ground;
    DetailMaps details;
    Texture2D* picture = nullptr;
};

static bool IsBetween(float value, float a, float b) {
    return value >= std::min(a, b) - 0.01f && value <= std::max(a, b) + 0.01f;
}

TEST_F(PlantTest, GrassStandsOnTheGroundOfItsPatch) {
    const DetailPrototype grass = MakeGrass(DetailRenderMode::kGrass);
    details.SetPrototypes({grass, MakeGrass(DetailRenderMode::kGrassBillboard)});
    Plant(16, 0, 16, 16, 0, 2);
    Plant(20, 3, 1, 1, 1, 5);

    Mesh* mesh = Generate(1, 0, DetailRenderMode::kGrass);
    ASSERT_TRUE(mesh);
    ASSERT_EQ(mesh->GetVertexCount(), 2u * 16 * 16 * 4);
    for (size_t i = 0; i < mesh->GetVertexCount(); i += 4) {
        const Vector3f* corners = &mesh->GetVertices()[i];
        const Vector3f root = (corners[0] + corners[1]) * 0.5f;
        ASSERT_TRUE(IsBetween(root.x, 32, 64) && IsBetween(root.z, 0, 16)) << root.x << ' ' << root.z;
        ASSERT_NEAR(root.y, ground.GetInterpolatedHeight(root.x / 64, root.z / 32), 0.001f);
        ASSERT_TRUE(IsBetween(Magnitude(corners[1] - corners[0]), grass.widthMin, grass.widthMax));
        ASSERT_TRUE(IsBetween(corners[2].y - corners[0].y, grass.heightMin, grass.heightMax));
        const ColorRGBAf color = ColorRGBAf::FromColorRGBA32(mesh->GetColors()[i]);
        ASSERT_TRUE(IsBetween(color.r, grass.colorA.r, grass.colorB.r));
        ASSERT_TRUE(IsBetween(color.g, grass.colorA.g, grass.colorB.g));
    }
    DestroyObjectNow(mesh);

    mesh = Generate(1, 0, DetailRenderMode::kGrassBillboard);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetVertexCount(), 5u * 2 * 4);
    DestroyObjectNow(mesh);
    EXPECT_FALSE(Generate(1, 0, DetailRenderMode::kVertexLit));
    EXPECT_FALSE(Generate(0, 0, DetailRenderMode::kGrass));
    EXPECT_FALSE(Generate(-1, 7, DetailRenderMode::kGrass));
}

TEST_F(PlantTest, LayersInOneSampleDoNotOverlap) {
    details.SetPrototypes({MakeGrass(DetailRenderMode::kGrass), MakeGrass(DetailRenderMode::kGrass)});
    for (const int layer : {0, 1}) Plant(3, 3, 1, 1, layer, 1);
    Mesh* mesh = Generate(0, 0, DetailRenderMode::kGrass);
    ASSERT_TRUE(mesh);
    EXPECT_NE(mesh->GetVertices()[0], mesh->GetVertices()[4]);
    DestroyObjectNow(mesh);
}

TEST_F(PlantTest, TooManyPlantsAreThinnedOutEverywhere) {
    details.SetPrototypes({MakeGrass(DetailRenderMode::kGrassBillboard)});
    Plant(0, 0, 16, 16, 0, 1000);
    EXPECT_EQ(details.GetSamples(3, 3, 1, 1, 0), std::vector<int32_t>{255});
    Mesh* mesh = Generate(0, 0, DetailRenderMode::kGrassBillboard);
    ASSERT_TRUE(mesh);
    EXPECT_GT(mesh->GetVertexCount(), 65000u);
    std::set<std::pair<int, int>> samples;
    for (size_t i = 0; i < mesh->GetVertexCount(); i += 4) {
        const Vector3f root = (mesh->GetVertices()[i] + mesh->GetVertices()[i + 1]) * 0.5f;
        samples.insert({static_cast<int>(root.x / 2), static_cast<int>(root.z)});
    }
    EXPECT_GE(samples.size(), 256u);
    DestroyObjectNow(mesh);
}

TEST_F(PlantTest, PlantsAreAsDarkAsTheGround) {
    DetailPrototype grass = MakeGrass(DetailRenderMode::kGrass);
    grass.colorA = grass.colorB = {1, 1, 1, 1};
    DetailPrototype halfLit = grass, grey = grass;
    halfLit.lightmapFactor = 0.5f;
    grey.isLitGrey = true;
    Texture2D* lightmap = NewObject<Texture2D>();
    lightmap->Initialize(1, 1, kTextureFormatARGB32, false);
    lightmap->SetPixel(0, 0, 0, {0.6f, 0.4f, 0.2f, 1});
    const struct {
        DetailPrototype prototype;
        Vector3f color;
    } cases[] = {{grass, {0.6f, 0.4f, 0.2f}}, {halfLit, {0.8f, 0.7f, 0.6f}}, {grey, {0.4f, 0.4f, 0.4f}}};
    for (const auto& c : cases) {
        details.SetPrototypes({c.prototype});
        Plant(0, 0, 1, 1, 0, 1);
        Mesh* mesh = details.GenerateMesh(ground, lightmap, 0, 0, ground.GetSize(), DetailRenderMode::kGrass);
        ASSERT_TRUE(mesh);
        const ColorRGBAf color = ColorRGBAf::FromColorRGBA32(mesh->GetColors()[0]);
        EXPECT_TRUE(IsNear({color.r, color.g, color.b}, c.color, 0.01f));
        DestroyObjectNow(mesh);
    }
    DestroyObjectNow(lightmap);
}

TEST_F(PlantTest, ChangedPatchesAreDirty) {
    details.SetPrototypes({MakeGrass(DetailRenderMode::kGrass), MakeGrass(DetailRenderMode::kGrass)});
    EXPECT_EQ(details.GetPatchCount(), 2);
    EXPECT_TRUE(details.IsPatchEmpty(0, 1));
    details.ResetDirty();
    const int32_t revision = details.GetPatchRevision(0, 0);
    Plant(15, 20, 2, 1, 1, 3);
    EXPECT_EQ(details.FindLayers(0, 16, 32, 16), std::vector<int32_t>{1});
    for (int x = 0; x < 2; ++x) {
        EXPECT_TRUE(details.IsPatchDirty(x, 1) && !details.IsPatchEmpty(x, 1));
        EXPECT_TRUE(!details.IsPatchDirty(x, 0) && details.IsPatchEmpty(x, 0));
        EXPECT_NE(details.GetPatchRevision(x, 1), revision);
        EXPECT_EQ(details.GetPatchRevision(x, 0), revision);
    }
    details.RemoveLayer(0);
    EXPECT_EQ(details.GetSamples(14, 20, 4, 1, 0), (std::vector<int32_t>{0, 3, 3, 0}));

    EXPECT_TRUE(details.IsInside(0, 0, 32, 32));
    EXPECT_FALSE(details.IsInside(1, 0, 32, 32));
    EXPECT_FALSE(details.IsInside(0, -1, 1, 1));
    EXPECT_FALSE(details.IsInside(31, 31, INT32_MAX, 1));
}

TEST_F(PlantTest, PatchesChangeWithTheGroundBelowThem) {
    // The patches meet at sample 8 of 16. A sample bends the ground as far as the second one beside it.
    const struct {
        int sample;
        bool changesLeft, changesRight;
    } cases[] = {{5, true, false}, {7, true, true}, {9, true, true}, {10, false, true}};
    for (const auto& c : cases) {
        const int32_t left = details.GetPatchRevision(0, 0), right = details.GetPatchRevision(1, 0);
        details.OnGroundChanged(ground, c.sample, 0, 1, 1);
        EXPECT_EQ(details.GetPatchRevision(0, 0) != left, c.changesLeft) << c.sample;
        EXPECT_EQ(details.GetPatchRevision(1, 0) != right, c.changesRight) << c.sample;
    }
}

static TreeInstance MakeTree(int32_t prototype, float x) {
    TreeInstance tree;
    tree.prototypeIndex = prototype;
    tree.position = {x, 0, 0.5f};
    return tree;
}

TEST_F(PlantTest, TreesStayWithTheirPrototype) {
    TerrainTrees trees;
    trees.SetPrototypes({{nullptr, 0}, {nullptr, 1}, {nullptr, 2}});
    ASSERT_TRUE(trees.SetInstances({MakeTree(2, 0.25f), MakeTree(0, 0.5f), MakeTree(1, 0), MakeTree(2, 1)}));
    EXPECT_FALSE(trees.SetInstances({MakeTree(3, 0)}));
    EXPECT_FALSE(trees.SetInstances({MakeTree(0, NAN)}));
    EXPECT_FALSE(trees.AddInstance(MakeTree(3, 0)));

    trees.RecalculatePositions(ground);
    trees.RemovePrototype(1);
    const std::vector<TreeInstance>& left = trees.GetInstances();
    ASSERT_EQ(left.size(), 3u);
    const float bends[] = {2, 0, 2}, heights[] = {0.25f, 0.5f, 1};
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(trees.GetPrototypes()[static_cast<size_t>(left[i].prototypeIndex)].bendFactor, bends[i]);
        EXPECT_NEAR(left[i].position.y, heights[i], 1e-5f);
    }
    trees.SetPrototypes({{nullptr, 0}});
    EXPECT_EQ(trees.GetInstances().size(), 1u);
}

namespace {
// Reads a resolution that does not fit the rest, and trees of which one has no prototype.
struct DamagedData {
    template <class T>
    void Transfer(T& field, const char*) {
        if constexpr (std::is_same_v<T, int32_t>) field = resolution;
        if constexpr (std::is_same_v<T, std::vector<TreeInstance>>) field = {MakeTree(-1, 0), MakeTree(0, 0)};
    }
    int32_t resolution = 0;
};
}  // namespace

TEST_F(PlantTest, InvalidDataIsDropped) {
    details.SetPrototypes({MakeGrass(DetailRenderMode::kGrass)});
    for (const int32_t resolution : {INT32_MIN, 7, 48, INT32_MAX}) {
        details.SetResolution(kResolution);
        DamagedData data{resolution};
        details.Transfer(data);
        EXPECT_FALSE(details.CompleteReading()) << resolution;
        EXPECT_EQ(details.GetPatchCount(), resolution == 48 ? 3 : 0);
        EXPECT_TRUE(details.IsPatchEmpty(0, 0));
    }
    TerrainTrees trees;
    trees.SetPrototypes({{nullptr, 0}});
    DamagedData data;
    trees.Transfer(data);
    EXPECT_FALSE(trees.CompleteReading());
    EXPECT_EQ(trees.GetInstances().size(), 1u);
}

TEST_F(PlantTest, CopiesOfTerrainDataHaveTheSamePlants) {
    TerrainData* data = NewObject<TerrainData>();
    data->Init(33, 32, 16);
    DetailPrototype grass = MakeGrass(DetailRenderMode::kGrass);
    grass.heightMax = 7;
    grass.isLitGrey = true;
    data->GetDetails().SetPrototypes({grass});
    data->GetDetails().SetSamples(20, 3, 2, 1, 0, std::vector<int32_t>{4, 200});
    data->GetTrees().SetPrototypes({{nullptr, 0.5f}});
    data->GetTrees().SetInstances({MakeTree(0, 0.25f)});

    TerrainData* copy = static_cast<TerrainData*>(CloneSingle(data));
    DestroyObjectNow(data);
    const DetailPrototype copied = copy->GetDetails().GetPrototypes().at(0);
    EXPECT_EQ(copied.texturePrototype, grass.texturePrototype);
    EXPECT_EQ(copied.renderMode, DetailRenderMode::kGrass);
    EXPECT_EQ(copied.heightMax, 7);
    EXPECT_TRUE(copied.isLitGrey && !copied.isObject);
    EXPECT_EQ(copy->GetDetails().GetSamples(19, 3, 3, 1, 0), (std::vector<int32_t>{0, 4, 200}));
    EXPECT_FALSE(copy->GetDetails().IsPatchEmpty(1, 0));
    EXPECT_EQ(copy->GetTrees().GetPrototypes().at(0).bendFactor, 0.5f);
    EXPECT_EQ(copy->GetTrees().GetInstances().at(0).position.x, 0.25f);
    DestroyObjectNow(copy);
}
