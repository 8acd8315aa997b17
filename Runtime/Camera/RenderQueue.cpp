#include "Runtime/Camera/RenderQueue.h"

#include <algorithm>
#include <bit>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/BaseRenderer.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/LightmapSettings.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Math/ColorVector.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/RenderQueues.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Shaders/ShaderKeywords.h"
#include "Runtime/Utilities/Report.h"

static const FastPropertyName kColor("_Color");
static const RenderQueue* s_CurrentQueue = nullptr;

const RenderQueue* RenderQueue::GetCurrent() {
    return s_CurrentQueue;
}

BaseRenderer* RenderQueueCurrentObject() {
    const SceneNode* node = s_CurrentQueue ? s_CurrentQueue->m_CurrentEntry->visibleNode->sceneNode : nullptr;
    return node ? node->renderer : nullptr;
}

// ---- What is to be drawn

// Maps a float to an integer of the same order, so that a NaN cannot break the sort.
static int32_t MakeOrdered(float value) {
    const int32_t bits = std::bit_cast<int32_t>(value);
    return bits < 0 ? bits ^ 0x7FFFFFFF : bits;
}

static int32_t GetNearness(const Vector3f& center, const RenderQueueView& view) {
    return MakeOrdered(view.isOrthographic ? view.worldToCamera.MultiplyPoint3(center).z
                                           : -SqrMagnitude(center - view.cameraPosition));
}

enum class PassLighting { kNotDrawn, kLit, kUnlit };

// This device has vertex lighting only, so passes for pixel lights are never drawn.
static PassLighting GetPassLighting(LightMode mode, bool hasLights) {
    switch (mode) {
        case kLightModeVertexOrNone:
        case kLightModeAlways:
            return PassLighting::kLit;
        case kLightModeVertex:
        case kLightModeVertexOnly:
        case kLightModeVertexOrPixel:
            return hasLights ? PassLighting::kLit : PassLighting::kNotDrawn;
        case kLightModePixelOrNone:
        case kLightModeNone:
            return hasLights ? PassLighting::kNotDrawn : PassLighting::kUnlit;
        default:
            return PassLighting::kNotDrawn;
    }
}

void RenderQueue::AddRenderer(VisibleRenderNode& visible, const RenderQueueView& view) {
    const SceneNode& node = *visible.sceneNode;
    const BaseRenderer& renderer = *node.renderer;
    const int32_t materialCount = renderer.GetMaterialCount();
    if (materialCount == 0) return;

    Entry entry{};
    entry.visibleNode = &visible;
    entry.lights = SelectLightsForRenderer(node, m_Lights);
    Item item{};
    item.nearness = GetNearness(node.bounds.m_Center, view);
    item.staticBatchKey = renderer.GetStaticBatchKey();
    for (int32_t i = 0; i < materialCount; ++i) {
        Material* material = renderer.GetMaterial(i);
        if (!material) material = Orvel::GetDefaultMaterial();
        const Shader* shader = ResolveReplacementShader(*material->GetShader(), view.replacementShader,
                                                        view.replacementTag, entry.subShader);
        if (!shader) continue;
        const PropertySheet* ownProperties = renderer.GetOwnProperties();
        const Vector4f* color = ownProperties ? ownProperties->FindVector(kColor) : nullptr;
        if (!color) color = material->GetProperties().FindVector(kColor);
        entry.color = color ? VectorToColor(*color) : ColorRGBAf{1, 1, 1, 1};
        entry.material = material->GetInstanceID();
        entry.shader = shader->GetInstanceID();
        entry.subset = renderer.GetSubsetIndex(i);

        item.material = entry.material;
        item.queue = material->GetRenderQueue();
        AddPasses(entry, item, *shader);
    }
}

void RenderQueue::AddPasses(const Entry& entry, Item item, const Shader& shader) {
    const Lumishade::SubShader* subShader = shader.GetParsedShader().GetSubShader(entry.subShader);
    if (!subShader) return;
    const bool isOpaque = item.queue >= kFirstOpaqueQueue && item.queue <= kLastOpaqueQueue;
    if (isOpaque) item.nearness = 0;
    // The sub-meshes of a combined mesh are not sorted by index.
    if (item.staticBatchKey == 0) item.subset = static_cast<uint32_t>(entry.subset);
    item.entry = static_cast<uint32_t>(m_Entries.size());
    m_Entries.push_back(entry);

    const bool hasSoftVegetation = GetQualitySettings().GetCurrent().softVegetation;
    const auto& passes = subShader->GetPasses();
    for (size_t i = 0; i < passes.size(); ++i) {
        const PassLighting lighting = GetPassLighting(passes[i]->GetLightMode(), entry.lights.lightCount > 0);
        if (lighting == PassLighting::kNotDrawn || (passes[i]->NeedsSoftVegetation() && !hasSoftVegetation))
            continue;
        item.pass = static_cast<uint32_t>(i);
        item.isLit = lighting == PassLighting::kLit;
        item.onlySetsState = passes[i]->OnlySetsState();
        m_Items.push_back(item);
        item.isLaterPass |= passes[i]->DrawsIntoPicture();
    }
}

// This device draws no shadows.
static void SelectShadowKeywords() {
    static const int32_t shadowsOff = GetShaderKeywordIndex("SHADOWS_OFF");
    static const int32_t shadowKinds[] = {
        GetShaderKeywordIndex("SHADOWS_NATIVE"), GetShaderKeywordIndex("SHADOWS_SCREEN"),
        GetShaderKeywordIndex("SHADOWS_CUBE"), GetShaderKeywordIndex("SHADOWS_PCF4")};
    EnableShaderKeyword(shadowsOff);
    for (const int32_t keyword : shadowKinds) DisableShaderKeyword(keyword);
}

void RenderQueue::BuildRenderQueue(const std::vector<VisibleRenderNode*>& visibleNodes,
                                   const RenderQueueView& view) {
    if (m_IsDrawing) {
        ReportError("Recursive rendering with the same camera is not possible");
        return;
    }
    m_IsDrawing = true;
    const CullingScope scope;
    m_Entries.clear();
    m_Lights.clear();
    m_Items.clear();
    for (VisibleRenderNode* visible : visibleNodes)
        if (visible->sceneNode) AddRenderer(*visible, view);
    std::sort(m_Items.begin(), m_Items.end());
    SelectShadowKeywords();
    DrawRenderQueue(view);
    m_IsDrawing = false;
}

// ---- Drawing

void RenderQueue::DrawRenderQueue(const RenderQueueView& view) {
    // The first pass sends its whole state.
    gGfxDevice->InvalidateCombinerCache();
    gCurrentPassSheet = nullptr;
    m_WorldToCamera = view.worldToCamera;

    RenderableWalk renderables(GetRenderManager());
    const auto drawRenderables = [&](int32_t queueLimit) {
        gGfxDevice->FlushRetainedDrawCalls();
        gGfxDevice->EndDynamicBatching();
        RunPassFinishCallback();
        s_CurrentQueue = nullptr;
        gCurrentVisibleRenderNode = nullptr;
        gGfxDevice->SetWorldMatrix(view.worldToCamera);
        renderables.VisitUpTo(queueLimit, [&](Renderable& renderable, int32_t queue) {
            renderable.Render(queue, view.replacementShader, view.replacementTag);
        });
        m_State = {};
    };

    for (size_t i = 0; i < m_Items.size(); ++i) {
        if (i == 0 || m_Items[i].queue != m_Items[i - 1].queue) {
            drawRenderables(m_Items[i].queue);
            gGfxDevice->BeginDynamicBatching(view.worldToCamera);
        }
        DrawItem(m_Items[i]);
    }
    drawRenderables(INT32_MAX);
    ResetCurrentLightmap();
}

RenderQueue::State RenderQueue::GetState(const Item& item, const BaseRenderer& renderer) const {
    const Entry& entry = m_Entries[item.entry];
    State state;
    state.material = entry.material;
    state.shader = entry.shader;
    state.subShader = entry.subShader;
    state.pass = item.pass;
    state.isLit = item.isLit;
    state.isLaterPass = item.isLaterPass;
    state.lightmap = GetLightmapSettings().GetLightmapTexture(renderer.GetLightmapIndex());
    state.lightmapTilingOffset = renderer.GetLightmapTilingOffset();
    return state;
}

bool RenderQueue::AreLightsSame(const LightBlock& a, const LightBlock& b) const {
    const SelectedLight* first = m_Lights.data() + a.firstLight;
    return a.lightCount == b.lightCount && a.ambient == b.ambient &&
           std::equal(first, first + a.lightCount, m_Lights.data() + b.firstLight);
}

void RenderQueue::SetupCurrentObject() const {
    const Entry& entry = *m_CurrentEntry;
    s_CurrentQueue = this;
    gCurrentVisibleRenderNode = entry.visibleNode;
    gGfxDevice->SetWorldMatrix(m_WorldToCamera);
    if (m_State.isLit) {
        SetupVertexLights(m_Lights.data() + entry.lights.firstLight, entry.lights.lightCount);
    } else {
        DisableVertexLights();
    }
    SetupObjectAmbient(entry.lights, entry.color);
    SetupPassAmbient(!m_State.isLaterPass, entry.color);
    SetCurrentLightmap(m_State.lightmapTilingOffset, m_State.lightmap);
}

bool RenderQueue::SetupState() const {
    Material* material = ResolveInstanceID<Material>(m_State.material);
    Shader* shader = ResolveInstanceID<Shader>(m_State.shader);
    if (!material || !shader) return false;
    SetupCurrentObject();
    return material->SetPassWithShader(static_cast<int32_t>(m_State.pass), *shader, m_State.subShader);
}

void RenderQueue::DrawItem(const Item& item) {
    const Entry& entry = m_Entries[item.entry];
    // A script may have removed the renderer from the scene.
    if (!entry.visibleNode->sceneNode) return;
    BaseRenderer& renderer = *entry.visibleNode->sceneNode->renderer;
    m_CurrentEntry = &entry;
    s_CurrentQueue = this;
    gCurrentVisibleRenderNode = entry.visibleNode;

    PropertySheet* const outerProperties = GetGlobalPropertySheet(kObjectPropertySheet);
    PropertySheet* const ownProperties = renderer.GetOwnProperties();
    SetGlobalPropertySheet(kObjectPropertySheet, ownProperties);
    const State state = GetState(item, renderer);
    if (ownProperties || state != m_State || !AreLightsSame(entry.lights, m_StateLights)) {
        m_State = state;
        m_StateLights = entry.lights;
        m_IsStateDrawable = SetupState();
    }
    // A script pass may have taken the renderer out of the scene too.
    if (m_IsStateDrawable && entry.visibleNode->sceneNode) {
        gGfxDevice->SetBatchingMatrix(entry.visibleNode->worldMatrix);
        SetupObjectScale(entry.visibleNode->transformType);
        gGfxDevice->SetBatchingKey(0);
        renderer.Render(entry.subset);
    }
    RunPassFinishCallback();
    // A script pass may have requested this picture while it drew another object.
    SetGlobalPropertySheet(kObjectPropertySheet, outerProperties);
    // This state was specific to the object, so the next one must not reuse it.
    if (ownProperties || !item.onlySetsState) m_State = {};
}
