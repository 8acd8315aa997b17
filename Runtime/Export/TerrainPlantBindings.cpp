#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Export/TerrainChecks.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Mono/ScriptGrid.h"
#include "Runtime/Terrain/DetailMaps.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainTrees.h"

// Terrain trees and details. Heights and textures are in TerrainBindings.cpp.

// Prototypes are copied to and from scripts.
template <>
struct ScriptCrossing::Element<TreePrototype> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = TreePrototype::kTypeName;

    struct Record {
        MonoObject* prefab;
        float bendFactor;
    };
    static TreePrototype FromScript(MonoObject* object) {
        if (!object) RaiseNullReferenceException();
        const Record& record = GetFirstScriptField<Record>(object);
        return {Element<PPtr<GameObject>>::FromScript(record.prefab), record.bendFactor};
    }
    static MonoObject* ToScript(const TreePrototype& prototype) {
        MonoObject* object = CreateScriptObjectOfClass(kClassName, "OrvelEngine");
        Record& record = GetFirstScriptField<Record>(object);
        SetScriptReference(record.prefab, Element<PPtr<GameObject>>::ToScript(prototype.prefab));
        record.bendFactor = prototype.bendFactor;
        return object;
    }
};

template <>
struct ScriptCrossing::Element<DetailPrototype> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = DetailPrototype::kTypeName;

    struct Record {
        MonoObject* objectPrototype;
        MonoObject* texturePrototype;
        ColorRGBAf colorA;
        ColorRGBAf colorB;
        float widthMin;
        float widthMax;
        float heightMin;
        float heightMax;
        float factorA;
        float factorB;
        float factorC;
        int32_t flagA;
        DetailRenderMode renderMode;
        int32_t flagB;
    };
    static DetailPrototype FromScript(MonoObject* object) {
        if (!object) RaiseNullReferenceException();
        const Record& record = GetFirstScriptField<Record>(object);
        return {.objectPrototype = Element<PPtr<GameObject>>::FromScript(record.objectPrototype),
                .texturePrototype = Element<PPtr<Texture2D>>::FromScript(record.texturePrototype),
                .colorA = record.colorA,
                .colorB = record.colorB,
                .widthMin = record.widthMin,
                .widthMax = record.widthMax,
                .heightMin = record.heightMin,
                .heightMax = record.heightMax,
                .noiseFrequency = record.factorA,
                .sway = record.factorB,
                .lightmapFactor = record.factorC,
                .isLitGrey = record.flagB != 0,
                .isObject = record.flagA != 0,
                .renderMode = record.renderMode};
    }
    static MonoObject* ToScript(const DetailPrototype& prototype) {
        MonoObject* object = CreateScriptObjectOfClass(kClassName, "OrvelEngine");
        Record& record = GetFirstScriptField<Record>(object);
        SetScriptReference(record.objectPrototype,
                           Element<PPtr<GameObject>>::ToScript(prototype.objectPrototype));
        SetScriptReference(record.texturePrototype,
                           Element<PPtr<Texture2D>>::ToScript(prototype.texturePrototype));
        record.colorA = prototype.colorA;
        record.colorB = prototype.colorB;
        record.widthMin = prototype.widthMin;
        record.widthMax = prototype.widthMax;
        record.heightMin = prototype.heightMin;
        record.heightMax = prototype.heightMax;
        record.factorA = prototype.noiseFrequency;
        record.factorB = prototype.sway;
        record.factorC = prototype.lightmapFactor;
        record.flagA = prototype.isObject;
        record.renderMode = prototype.renderMode;
        record.flagB = prototype.isLitGrey;
        return object;
    }
};

// ---- Details

static void CheckLayer(const DetailMaps& details, int32_t layer) {
    if (!details.IsLayer(layer))
        RaiseIndexOutOfRangeException("The terrain has no detail layer " + std::to_string(layer) + ".");
}

static std::vector<int32_t> GetSupportedLayers(const TerrainData& terrain, int32_t x, int32_t y,
                                               int32_t width, int32_t height) {
    CheckRectangle(terrain.GetDetails(), x, y, width, height);
    return terrain.GetDetails().FindLayers(x, y, width, height);
}

static MonoArray* GetDetailLayer(const TerrainData& terrain, int32_t x, int32_t y, int32_t width,
                                 int32_t height, int32_t layer) {
    const DetailMaps& details = terrain.GetDetails();
    CheckRectangle(details, x, y, width, height);
    CheckLayer(details, layer);
    return CreateScriptGrid(details.GetSamples(x, y, width, height, layer),
                            {static_cast<size_t>(height), static_cast<size_t>(width)});
}

static void SetDetailLayer(TerrainData& terrain, int32_t x, int32_t y, int32_t width, int32_t height,
                           int32_t layer, MonoArray* samples) {
    DetailMaps& details = terrain.GetDetails();
    CheckRectangle(details, x, y, width, height);
    CheckLayer(details, layer);
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    details.SetSamples(x, y, width, height, layer, GetScriptGridIntegers(samples, count));
    terrain.UpdateUsers(kPlacementChanged);
}

static Mesh* GenerateDetailMesh(TerrainData& terrain, int32_t x, int32_t y, Vector3f& terrainSize,
                                bool isLightmapped, DetailRenderMode mode) {
    Texture2D* lightmap = isLightmapped ? terrain.GetLightmap().Resolve() : nullptr;
    return terrain.GetDetails().GenerateMesh(terrain.GetHeightmap(), lightmap, x, y, terrainSize, mode);
}

template <ManagedName kProperty, auto kField>
static void BindDetailField() {
    constexpr ManagedName kClass = "OrvelEngine.TerrainData";
    Bind<kClass + "::get_" + kProperty.text,
         [](const TerrainData& terrain) { return terrain.GetDetails().*kField; }>();
    Bind<kClass + "::set_" + kProperty.text, [](TerrainData& terrain, float value) {
        terrain.GetDetails().*kField = value;
        terrain.MarkChanged();
    }>();
}

static const InternalCalls s_DetailCalls([] {
    BindDetailField<"wavingGrassStrength", &DetailMaps::m_WavingGrassStrength>();
    BindDetailField<"wavingGrassAmount", &DetailMaps::m_WavingGrassAmount>();
    BindDetailField<"wavingGrassSpeed", &DetailMaps::m_WavingGrassSpeed>();

    constexpr auto getResolution = [](const TerrainData& terrain) {
        return terrain.GetDetails().GetResolution();
    };
    Bind<"OrvelEngine.TerrainData::get_detailWidth", getResolution>();
    Bind<"OrvelEngine.TerrainData::get_detailHeight", getResolution>();
    BindProperty<"OrvelEngine.TerrainData", "detailResolution", getResolution,
                 [](TerrainData& terrain, int32_t resolution) {
                     terrain.GetDetails().SetResolution(resolution);
                     terrain.UpdateUsers(kPrototypesChanged);
                 }>();
    Bind<"OrvelEngine.TerrainData::get_patchCount",
         [](const TerrainData& terrain) { return terrain.GetDetails().GetPatchCount(); }>();

    BindProperty<"OrvelEngine.TerrainData", "detailPrototypes",
                 [](const TerrainData& terrain) { return terrain.GetDetails().GetPrototypes(); },
                 [](TerrainData& terrain, const std::vector<DetailPrototype>& prototypes) {
                     CheckLayerCount(prototypes.size());
                     terrain.GetDetails().SetPrototypes(prototypes);
                     terrain.UpdateUsers(kPrototypesChanged);
                 }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RemoveDetailPrototype",
         [](TerrainData& terrain, int32_t index) {
             CheckLayer(terrain.GetDetails(), index);
             terrain.GetDetails().RemoveLayer(index);
             terrain.UpdateUsers(kPrototypesChanged);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RefreshPrototypes", [](TerrainData& terrain) {
        terrain.GetDetails().RefreshPrototypes();
        terrain.UpdateUsers(kPrototypesChanged);
    }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_UpdateDetailPrototypesIfDirty",
         [](TerrainData& terrain) { terrain.GetDetails().RefreshPrototypesIfChanged(); }>();
    Bind<"OrvelEngine.TerrainData::get_plantAtlasTexture",
         [](const TerrainData& terrain) { return terrain.GetDetails().GetAtlasTexture(); }>();

    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetSupportedLayers", &GetSupportedLayers>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetDetailLayer", &GetDetailLayer>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_Internal_SetDetailLayer", &SetDetailLayer>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_IsPatchEmpty",
         [](const TerrainData& terrain, int32_t x, int32_t y) {
             return terrain.GetDetails().IsPatchEmpty(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_IsPatchDirty",
         [](const TerrainData& terrain, int32_t x, int32_t y) {
             return terrain.GetDetails().IsPatchDirty(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GetPatchRevision",
         [](const TerrainData& terrain, int32_t x, int32_t y) {
             return terrain.GetDetails().GetPatchRevision(x, y);
         }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_ResetDirtyDetails",
         [](TerrainData& terrain) { terrain.GetDetails().ResetDirty(); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_GenerateDetailMesh", &GenerateDetailMesh>();
});

// ---- Trees

static void FinishTreeChange(TerrainData& terrain, bool areTreesValid) {
    if (!areTreesValid)
        RaiseOrvelException("Each tree needs a finite position and scale, and one of the terrain's " +
                            std::to_string(terrain.GetTrees().GetPrototypes().size()) + " tree prototypes.");
    terrain.UpdateUsers(kPlacementChanged);
}

static void SetTreeInstances(TerrainData& terrain, const std::vector<TreeInstance>& trees) {
    FinishTreeChange(terrain, terrain.GetTrees().SetInstances(trees));
}

static void AddTreeInstance(TerrainData& terrain, const TreeInstance& tree) {
    FinishTreeChange(terrain, terrain.GetTrees().AddInstance(tree));
}

static void RemoveTreePrototype(TerrainData& terrain, int32_t index) {
    if (!terrain.GetTrees().IsPrototype(index))
        RaiseIndexOutOfRangeException("The terrain has no tree prototype " + std::to_string(index) + ".");
    terrain.GetTrees().RemovePrototype(index);
    terrain.UpdateUsers(kWholeTerrainChanged);
}

static const InternalCalls s_TreeCalls([] {
    BindProperty<"OrvelEngine.TerrainData", "treePrototypes",
                 [](const TerrainData& terrain) { return terrain.GetTrees().GetPrototypes(); },
                 [](TerrainData& terrain, const std::vector<TreePrototype>& prototypes) {
                     terrain.GetTrees().SetPrototypes(prototypes);
                     // Trees may have been removed, so the users must drop theirs now and not at the next
                     // draw.
                     terrain.UpdateUsers(kWholeTerrainChanged);
                 }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RemoveTreePrototype", &RemoveTreePrototype>();
    BindProperty<"OrvelEngine.TerrainData", "treeInstances",
                 [](const TerrainData& terrain) { return terrain.GetTrees().GetInstances(); },
                 &SetTreeInstances>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_AddTreeInstance", &AddTreeInstance>();
    Bind<"OrvelEngine.TerrainData::get_treeCount", [](const TerrainData& terrain) {
        return static_cast<int32_t>(terrain.GetTrees().GetInstances().size());
    }>();
    Bind<"OrvelEngine.TerrainData::get_treeRevision",
         [](const TerrainData& terrain) { return terrain.GetTrees().GetRevision(); }>();
    Bind<"OrvelEngine.TerrainData::INTERNAL_CALL_RecalculateTreePositions",
         [](TerrainData& terrain) { terrain.GetTrees().RecalculatePositions(terrain.GetHeightmap()); }>();
});
