#include <algorithm>

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/GameObjectBounds.h"
#include "Runtime/Camera/LightmapSettings.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/Report.h"

// Scripts may assign to a material slot that does not exist yet.
static void MakeRoomForMaterial(Renderer& renderer, int32_t index) {
    renderer.SetMaterialCount(std::max(index + 1, renderer.GetMaterialCount()));
}

static PPtr<Material> GetFirstMaterial(Renderer& renderer) {
    return renderer.GetMaterialCount() > 0 ? renderer.GetMaterial(0) : PPtr<Material>();
}

static void SetFirstMaterial(Renderer& renderer, PPtr<Material> material) {
    MakeRoomForMaterial(renderer, 0);
    renderer.SetMaterialAt(material, 0);
}

static void SetAllMaterials(Renderer& renderer, const std::vector<PPtr<Material>>& materials) {
    renderer.SetMaterialCount(static_cast<int32_t>(materials.size()));
    for (size_t i = 0; i < materials.size(); ++i)
        renderer.SetMaterialAt(materials[i], static_cast<int32_t>(i));
}

// Replaces a shared material with the renderer's private copy, and returns that.
static Material* GetOwnMaterial(Renderer& renderer, int32_t index) {
    const bool exists = index < renderer.GetMaterialCount();
    Material* shared = exists ? renderer.GetMaterial(index).Resolve() : nullptr;
    Material* own = Orvel::GetInstantiatedMaterial(shared, &renderer);
    if (own != shared) {
        MakeRoomForMaterial(renderer, index);
        renderer.SetMaterialAt(own, index);
    }
    return own;
}

static std::vector<Material*> GetOwnMaterials(Renderer& renderer) {
    std::vector<Material*> materials;
    for (int32_t i = 0; i < renderer.GetMaterialCount(); ++i)
        materials.push_back(GetOwnMaterial(renderer, i));
    return materials;
}

static int32_t GetSubset(const Renderer& renderer, int32_t material) {
    return material >= 0 && material < renderer.GetMaterialCount() ? renderer.GetSubsetIndex(material) : 0;
}

static void SetSubset(Renderer& renderer, int32_t material, int32_t subMesh) {
    // Far above any real renderer's count; a wild index would allocate that many materials.
    constexpr int32_t kMaxAddedMaterials = 4096;
    if (material < 0) return;
    if (material - renderer.GetMaterialCount() >= kMaxAddedMaterials) {
        ReportError("SetSubsetIndex: the material index " + std::to_string(material) + " is out of range",
                    &renderer);
        return;
    }
    MakeRoomForMaterial(renderer, material);
    renderer.SetSubsetIndex(material, subMesh);
}

// Draws immediately with the current pass.
static void RenderNow(Renderer& renderer, int32_t subMesh) {
    VisibleRenderNode node;
    renderer.UpdateTransformInfo(node);
    DrawObjectNow(node.worldMatrix, node.transformType, [&] { renderer.Render(subMesh); });
}

static const InternalCalls s_RendererCalls([] {
    BindProperty<"OrvelEngine.Renderer", "enabled", &Renderer::GetEnabled, &Renderer::SetEnabled>();
    Bind<"OrvelEngine.Renderer::get_isVisible",
         [](Renderer& renderer) { return renderer.IsVisibleInScene(); }>();
    BindProperty<"OrvelEngine.Renderer", "castShadows", &Renderer::GetCastShadows,
                 &Renderer::SetCastShadows>();
    BindProperty<"OrvelEngine.Renderer", "receiveShadows", &Renderer::GetReceiveShadows,
                 &Renderer::SetReceiveShadows>();
    BindProperty<"OrvelEngine.Renderer", "lightmapIndex",
                 [](Renderer& renderer) { return renderer.GetLightmapIndex(); },
                 [](Renderer& renderer, int32_t index) { renderer.SetLightmapIndex(index); }>();
    BindProperty<"OrvelEngine.Renderer", "lightmapTilingOffset",
                 [](Renderer& renderer) { return renderer.GetLightmapTilingOffset(); },
                 &Renderer::SetLightmapTilingOffset>();

    Bind<"OrvelEngine.Renderer::get_sharedMaterial", &GetFirstMaterial>();
    Bind<"OrvelEngine.Renderer::get_sharedMaterials", &Renderer::GetMaterials>();
    Bind<"OrvelEngine.Renderer::get_material",
         [](Renderer& renderer) { return GetOwnMaterial(renderer, 0); }>();
    Bind<"OrvelEngine.Renderer::get_materials", &GetOwnMaterials>();
    Bind<"OrvelEngine.Renderer::set_sharedMaterial", &SetFirstMaterial>();
    Bind<"OrvelEngine.Renderer::set_material", &SetFirstMaterial>();
    Bind<"OrvelEngine.Renderer::set_sharedMaterials", &SetAllMaterials>();
    Bind<"OrvelEngine.Renderer::set_materials", &SetAllMaterials>();

    BindProperty<"OrvelEngine.Renderer", "staticBatchRootTransform", &Renderer::GetStaticBatchRoot,
                 &Renderer::SetStaticBatchRoot>();
    Bind<"OrvelEngine.Renderer::get_staticBatchIndex",
         [](Renderer& renderer) { return renderer.GetStaticBatchKey(); }>();
    BindProperty<"OrvelEngine.Renderer", "subsetIndex",
                 [](Renderer& renderer) { return GetSubset(renderer, 0); },
                 [](Renderer& renderer, int32_t subMesh) { SetSubset(renderer, 0, subMesh); }>();
    Bind<"OrvelEngine.Renderer::INTERNAL_CALL_GetSubsetIndex", &GetSubset>();
    Bind<"OrvelEngine.Renderer::INTERNAL_CALL_SetSubsetIndex", &SetSubset>();

    Bind<"OrvelEngine.Renderer::get_bounds", [](Renderer& renderer) {
        AABB bounds;
        if (const GameObject* gameObject = renderer.GetGameObject())
            GetGameObjectWorldAABB(*gameObject, bounds);
        return bounds;
    }>();
    Bind<"OrvelEngine.Renderer::get_localToWorldMatrix",
         [](Renderer& renderer) { return renderer.GetRenderingTransform()->GetLocalToWorldMatrix(); }>();
    Bind<"OrvelEngine.Renderer::get_worldToLocalMatrix",
         [](Renderer& renderer) { return renderer.GetRenderingTransform()->GetWorldToLocalMatrix(); }>();
    Bind<"OrvelEngine.Renderer::INTERNAL_CALL_Render", &RenderNow>();
});

template <>
struct ScriptCrossing::Element<LightmapData> {
    using Managed = MonoObject*;
    static constexpr uint32_t kSize = 0;
    static constexpr const char* kClassName = nullptr;
    static LightmapData FromScript(MonoObject* data) {
        if (!data) return {};
        return {Element<Texture2D*>::FromScript(GetFirstScriptField<MonoObject*>(data))};
    }
    static MonoObject* ToScript(const LightmapData& lightmap) {
        MonoObject* data = CreateScriptObjectOfClass("LightmapData", "OrvelEngine");
        SetScriptReference(GetFirstScriptField<MonoObject*>(data),
                           Element<PPtr<Texture2D>>::ToScript(lightmap.m_Lightmap));
        return data;
    }
};

static const InternalCalls s_LightmapSettingsCalls([] {
    BindProperty<
        "OrvelEngine.LightmapSettings", "lightmaps", [] { return GetLightmapSettings().GetLightmaps(); },
        [](const std::vector<LightmapData>& lightmaps) { GetLightmapSettings().SetLightmaps(lightmaps); }>();
});
