#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Export/TerrainChecks.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Mono/ScriptGrid.h"
#include "Runtime/Terrain/DetailMaps.h"
#include "Runtime/Terrain/SplatMaps.h"
#include "Runtime/Terrain/TerrainData.h"

// Terrain heights and textures. Trees and details are in TerrainPlantBindings.cpp.

// Splat prototypes are copied to and from scripts.
template <>
struct ScriptCrossing::Element<SplatPrototype> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = nullptr;

    struct Record {
        MonoObject* texture;
        Vector2f tileSize;
    };
    static SplatPrototype FromScript(MonoObject* object) {
        if (!object) RaiseNullReferenceException();
        const Record& record = GetFirstScriptField<Record>(object);
        return {Element<PPtr<Texture2D>>::FromScript(record.texture), record.tileSize};
    }
    static MonoObject* ToScript(const SplatPrototype& prototype) {
        MonoObject* object = CreateScriptObjectOfClass("SplatPrototype", "OrvelEngine");
        Record& record = GetFirstScriptField<Record>(object);
        SetScriptReference(record.texture, GetOrCreateManagedWrapper(prototype.texture.Resolve()));
        record.tileSize = prototype.tileSize;
        return object;
    }
};

// ---- Rectangles of samples

static size_t CountElements(int32_t width, int32_t height, int32_t depth = 1) {
    return static_cast<size_t>(width) * static_cast<size_t>(height) * static_cast<size_t>(depth);
}

static MonoArray* GetHeights(const TerrainData& terrain, int32_t x, int32_t y, int32_t width,
                             int32_t height) {
    const Heightmap& heightmap = terrain.GetHeightmap();
    CheckRectangle(heightmap, x, y, width, height);
    std::vector<float> heights(CountElements(width, height));
    heightmap.GetSamples(x, y, width, height, heights);
    return CreateScriptGrid(heights, {static_cast<size_t>(height), static_cast<size_t>(width)});
}

template <auto kSetSamples, TerrainChange kChange>
static void SetHeights(TerrainData& terrain, int32_t x, int32_t y, int32_t width, int32_t height,
                       MonoArray* heights) {
    Heightmap& heightmap = terrain.GetHeightmap();
    CheckRectangle(heightmap, x, y, width, height);
    (heightmap.*kSetSamples)(x, y, width, height, GetScriptGridFloats(heights, CountElements(width, height)));
    terrain.GetDetails().OnGroundChanged(heightmap, x, y, width, height);
    terrain.UpdateUsers(kChange);
}

static MonoArray* GetAlphamaps(const TerrainData& terrain, int32_t x, int32_t y, int32_t width,
                               int32_t height) {
    const SplatMaps& splats = terrain.GetSplats();
    CheckRectangle(splats, x, y, width, height);
    std::vector<float> weights(CountElements(width, height, splats.GetLayerCount()));
    splats.GetWeights(x, y, width, height, weights);
    return CreateScriptGrid(weights, {static_cast<size_t>(height), static_cast<size_t>(width),
                                      static_cast<size_t>(splats.GetLayerCount())});
}

static void SetAlphamaps(TerrainData& terrain, int32_t x, int32_t y, int32_t width, int32_t height,
                         MonoArray* weights) {
    SplatMaps& splats = terrain.GetSplats();
    CheckRectangle(splats, x, y, width, height);
    splats.SetWeights(x, y, width, height,
                      GetScriptGridFloats(weights, CountElements(width, height, splats.GetLayerCount())));
    terrain.MarkChanged();
}

// ---- Patches

static const Heightmap& GetHeightmapWithPatch(const TerrainData& terrain, int32_t x, int32_t y,
                                              int32_t level) {
    const Heightmap& heightmap = terrain.GetHeightmap();
    if (!heightmap.IsPatch(x, y, level))
        RaiseIndexOutOfRangeException("The terrain has no patch (" + std::to_string(x) + ", " +
                                      std::to_string(y) + ") of level " + std::to_string(level) + ".");
    return heightmap;
}

static void SetStrip(Mesh& mesh, std::span<const uint16_t> strip) {
    mesh.SetIndices(strip.data(), strip.size(), 0, kIndicesAre16Bit | kIndicesAreStrip);
}

static void UpdatePatchMesh(const TerrainData& terrain, Mesh& mesh, int32_t x, int32_t y, int32_t level,
                            bool withNormals, std::optional<std::span<const uint16_t>> strip) {
    GetHeightmapWithPatch(terrain, x, y, level).FillPatchVertices(mesh, x, y, level, withNormals);
    if (strip) SetStrip(mesh, *strip);
}

static void UpdatePatchNormals(const TerrainData& terrain, Mesh& mesh, int32_t x, int32_t y, int32_t level,
                               const TerrainData* left, const TerrainData* top, const TerrainData* right,
                               const TerrainData* bottom) {
    const auto getGround = [](const TerrainData* data) { return data ? &data->GetHeightmap() : nullptr; };
    GetHeightmapWithPatch(terrain, x, y, level)
        .FillPatchNormals(mesh, x, y, level,
                          {getGround(left), getGround(top), getGround(right), getGround(bottom)});
}

static void SetSize(TerrainData& terrain, const Vector3f& size) {
    if (!terrain.GetHeightmap().SetSize(size))
        RaiseOrvelException("A terrain's size must be greater than 0 in every direction.");
    terrain.GetSplats().SetBaseMapDirty();
    terrain.UpdateUsers(kWholeTerrainChanged);
}

static const InternalCalls s_HeightmapCalls([] {
    Bind<"OrvelEngine.TerrainData::.ctor",
         [](MonoObject* wrapper) { AttachManagedWrapper(*NewObject<TerrainData>(), wrapper); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_Init", &TerrainData::Init>();
    BindProperty<"OrvelEngine.TerrainData", "lightmap", &TerrainData::GetLightmap,
                 &TerrainData::SetLightmap>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_AddUser",
         [](TerrainData& terrain, GameObject& user) { terrain.AddUser(user); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RemoveUser", &TerrainData::RemoveUser>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_UpdateUsers", &TerrainData::UpdateUsers>();

    Bind<"OrvelEngine.TerrainData::get_heightmapWidth",
         [](const TerrainData& terrain) { return terrain.GetHeightmap().GetWidth(); }>();
    Bind<"OrvelEngine.TerrainData::get_heightmapHeight",
         [](const TerrainData& terrain) { return terrain.GetHeightmap().GetHeightCount(); }>();
    BindProperty<"OrvelEngine.TerrainData", "heightmapResolution",
                 [](const TerrainData& terrain) { return terrain.GetHeightmap().GetWidth(); },
                 [](TerrainData& terrain, int32_t resolution) {
                     terrain.GetHeightmap().SetResolution(resolution);
                     terrain.UpdateUsers(kWholeTerrainChanged);
                 }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetAdjustedSize",
         [](const TerrainData&, int32_t size) { return Heightmap::AdjustResolution(size); }>();
    Bind<"OrvelEngine.TerrainData::get_heightmapScale",
         [](const TerrainData& terrain) { return terrain.GetHeightmap().GetScale(); }>();
    BindProperty<"OrvelEngine.TerrainData", "size",
                 [](const TerrainData& terrain) { return terrain.GetHeightmap().GetSize(); }, &SetSize>();

    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetHeight",
         [](const TerrainData& terrain, int32_t x, int32_t y) {
             return terrain.GetHeightmap().GetHeight(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetInterpolatedHeight",
         [](const TerrainData& terrain, float x, float y) {
             return terrain.GetHeightmap().GetInterpolatedHeight(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetInterpolatedNormal",
         [](const TerrainData& terrain, float x, float y, Vector3f& normal) {
             normal = terrain.GetHeightmap().GetInterpolatedNormal(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetSteepness",
         [](const TerrainData& terrain, float x, float y) {
             return terrain.GetHeightmap().GetSteepness(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetHeights", &GetHeights>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_Internal_SetHeights",
         &SetHeights<&Heightmap::SetSamples, kHeightmapChanged>>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_Internal_SetHeightsDelayLOD",
         &SetHeights<&Heightmap::SetSamplesDelayed, kDelayedHeightsChanged>>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_ComputeDelayedLod",
         [](TerrainData& terrain) { return terrain.GetHeightmap().ComputeDelayedPatches(); }>();

    Bind<"OrvelEngine.TerrainData::get_mipLevels",
         [](const TerrainData& terrain) { return terrain.GetHeightmap().GetMipLevels(); }>();
    Bind<"OrvelEngine.TerrainData::get_heightmapPatchSize",
         [](const TerrainData&) { return Heightmap::kPatchSize; }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetTotalPatchCount",
         [](const TerrainData& terrain) { return terrain.GetHeightmap().GetPatchCount(); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetMaximumHeightError",
         [](const TerrainData& terrain, int32_t x, int32_t y, int32_t level) {
             return GetHeightmapWithPatch(terrain, x, y, level).GetMaximumHeightError(x, y, level);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetBounds",
         [](const TerrainData& terrain, int32_t x, int32_t y, int32_t level, AABB& bounds) {
             bounds = GetHeightmapWithPatch(terrain, x, y, level).GetPatchBounds(x, y, level);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_UpdatePatchMesh", &UpdatePatchMesh>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_UpdatePatchNormals", &UpdatePatchNormals>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_UpdatePatchIndicesFast", &SetStrip>();
});

static const InternalCalls s_SplatMapCalls([] {
    BindProperty<"OrvelEngine.TerrainData", "splatPrototypes",
                 [](const TerrainData& terrain) { return terrain.GetSplats().GetPrototypes(); },
                 [](TerrainData& terrain, const std::vector<SplatPrototype>& prototypes) {
                     CheckLayerCount(prototypes.size());
                     terrain.GetSplats().SetPrototypes(prototypes);
                     terrain.MarkChanged();
                 }>();
    Bind<"OrvelEngine.TerrainData::get_alphamapLayers",
         [](const TerrainData& terrain) { return terrain.GetSplats().GetLayerCount(); }>();
    constexpr auto getResolution = [](const TerrainData& terrain) {
        return terrain.GetSplats().GetResolution();
    };
    Bind<"OrvelEngine.TerrainData::get_alphamapResolution", getResolution>();
    Bind<"OrvelEngine.TerrainData::get_alphamapWidth", getResolution>();
    Bind<"OrvelEngine.TerrainData::get_alphamapHeight", getResolution>();
    Bind<"OrvelEngine.TerrainData::set_alphamapResolution", [](TerrainData& terrain, int32_t resolution) {
        terrain.GetSplats().SetResolution(resolution);
        terrain.MarkChanged();
    }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetAlphamaps", &GetAlphamaps>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_Internal_SetAlphamaps", &SetAlphamaps>();

    Bind<"OrvelEngine.TerrainData::get_alphamapTextureCount",
         [](const TerrainData& terrain) { return terrain.GetSplats().GetControlTextureCount(); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetAlphamapTexture",
         [](TerrainData& terrain, int32_t index) {
             SplatMaps& splats = terrain.GetSplats();
             if (index < 0 || index >= splats.GetControlTextureCount())
                 RaiseIndexOutOfRangeException("The terrain has no alphamap texture " +
                                               std::to_string(index) + ".");
             return splats.GetControlTexture(index);
         }>();

    BindProperty<"OrvelEngine.TerrainData", "baseMapResolution",
                 [](const TerrainData& terrain) { return terrain.GetSplats().GetBaseMapResolution(); },
                 [](TerrainData& terrain, int32_t resolution) {
                     terrain.GetSplats().SetBaseMapResolution(resolution);
                     terrain.MarkChanged();
                 }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetBaseMap", [](TerrainData& terrain) {
        return terrain.GetSplats().GetBaseMap(terrain.GetHeightmap().GetSize());
    }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_SetBaseMapDirty",
         [](TerrainData& terrain) { terrain.GetSplats().SetBaseMapDirty(); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RecalculateBaseMapIfDirty", [](TerrainData& terrain) {
        terrain.GetSplats().RecalculateBaseMapIfDirty(terrain.GetHeightmap().GetSize());
    }>();
});
