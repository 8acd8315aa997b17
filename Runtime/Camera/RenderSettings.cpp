#include "Runtime/Camera/RenderSettings.h"

#include <algorithm>
#include <cmath>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Light.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Math/ColorVector.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/Material.h"

IMPLEMENT_ENGINE_CLASS(RenderSettings, &RenderSettings::InitializeClass)

// The global properties that the base shader state reads.
static const FastPropertyName kFogColor("_FogColor");
static const FastPropertyName kFogStart("_FogStart");
static const FastPropertyName kFogEnd("_FogEnd");
static const FastPropertyName kFogMode("_FogMode");
static const FastPropertyName kFogDensity("_FogDensity");
static const FastPropertyName kHaloFalloff("_HaloFalloff");
static const FastPropertyName kEffectTexture("_EffectTexture");

// For shaders that ask for linear fog.
constexpr float kLinearFogStart = 0;
constexpr float kLinearFogEnd = 1000;

RenderSettings& GetRenderSettings() {
    return *static_cast<RenderSettings*>(GetManagerBySlot(kRenderSettingsSlot));
}

void RenderSettings::InitializeClass() {
    RegisterFieldRename("RenderSettings", "m_Ambient", "m_AmbientLight");
    InitializeBuiltinTextures();
}

template <class Context>
void RenderSettings::Transfer(Context& transfer) {
    transfer.Transfer(m_Fog, "m_Fog", kMetaSetting);
    transfer.Align();
    transfer.Transfer(m_FogColor, "m_FogColor", kMetaSetting);
    transfer.Transfer(m_FogDensity, "m_FogDensity", kMetaSetting);
    transfer.Transfer(m_AmbientLight, "m_AmbientLight", kMetaSetting);
    transfer.Transfer(m_SkyboxMaterial, "m_SkyboxMaterial", kMetaSetting);
    transfer.Transfer(m_HaloStrength, "m_HaloStrength");
    transfer.Transfer(m_FlareStrength, "m_FlareStrength");
    transfer.Transfer(m_HaloTexture, "m_HaloTexture");
    transfer.Transfer(m_SpotCookie, "m_SpotCookie");
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(RenderSettings)

// Applies the level's halo and flare strengths to all lights.
static void UpdateGlareOfAllLights() {
    std::vector<Object*> lights;
    Object::FindAllDerivedObjects(Light::kClassID, &lights);
    for (Object* light : lights) {
        static_cast<Light*>(light)->UpdateHalo();
        static_cast<Light*>(light)->UpdateFlare();
    }
}

void RenderSettings::OnDataReady(DataReadyMode mode) {
    PublishToShaders();
    gGfxDevice->DisableLight(0);
    if (mode != kDataReadyFromFile) UpdateGlareOfAllLights();
}

void RenderSettings::ApplyDefaults() {
    // A level without stored settings must not keep the previous level's fog and ambient light.
    PublishToShaders();
}

void RenderSettings::PublishToShaders() const {
    PropertySheet* properties = GetGlobalPropertySheet();
    // The data builder runs without the shader library.
    if (!properties) return;
    ApplyGlobalValues();
    Texture* haloTexture = m_HaloTexture;
    properties->SetTexture(kHaloFalloff,
                           haloTexture ? haloTexture : GetAttenuationTexture(kAttenuationRadial));
    properties->SetTexture(kEffectTexture, GetWhiteTexture());
}

void RenderSettings::CheckConsistency() {
    m_FogDensity = std::clamp(m_FogDensity, 0.0f, 1.0f);
    m_HaloStrength = std::clamp(m_HaloStrength, 0.0f, 1.0f);
}

void RenderSettings::ApplyGlobalValues() const {
    PropertySheet& properties = *GetGlobalPropertySheet();
    properties.SetBuiltinVector(kSceneAmbient, ColorToVector(m_AmbientLight));
    properties.SetVectorValue(kFogColor, ColorToVector(m_FogColor));
    properties.SetFloat(kFogStart, kLinearFogStart);
    properties.SetFloat(kFogEnd, kLinearFogEnd);
    properties.SetFloat(kFogMode, static_cast<float>(m_Fog ? kFogExp2 : kFogOff));
    properties.SetFloat(kFogDensity, m_FogDensity);
}

void RenderSettings::SetFog(bool fog) {
    m_Fog = fog;
    ApplyGlobalValues();
    MarkChanged();
}

void RenderSettings::SetFogColor(const ColorRGBAf& color) {
    m_FogColor = color;
    ApplyGlobalValues();
    MarkChanged();
}

void RenderSettings::SetFogDensity(float density) {
    m_FogDensity = density;
    ApplyGlobalValues();
    MarkChanged();
}

float RenderSettings::GetFogFactor(float distance) const {
    if (!m_Fog) return 0;
    const float depth = m_FogDensity * distance;
    return 1 - std::exp(-depth * depth);
}

void RenderSettings::SetAmbientLight(const ColorRGBAf& color) {
    m_AmbientLight = color;
    ApplyGlobalValues();
    MarkChanged();
}

void RenderSettings::SetHaloStrength(float strength) {
    m_HaloStrength = strength;
    UpdateGlareOfAllLights();
    MarkChanged();
}

void RenderSettings::SetFlareStrength(float strength) {
    m_FlareStrength = strength;
    UpdateGlareOfAllLights();
    MarkChanged();
}

Material* RenderSettings::GetSkyboxMaterial() const {
    return m_SkyboxMaterial;
}

void RenderSettings::SetSkyboxMaterial(Material* material) {
    m_SkyboxMaterial = material;
    MarkChanged();
}

Texture2D* RenderSettings::GetSpotCookie() const {
    Texture2D* cookie = m_SpotCookie;
    return cookie ? cookie : GetBuiltinResource<Texture2D>("Soft.psd");
}

std::vector<Light*> RenderSettings::FindLights(LightType type, int32_t layer) const {
    std::vector<Light*> found;
    for (const LightEntry& entry : m_Lights) {
        const BitField layers{entry.light->GetCullingMask()};
        if (entry.light->GetType() == type && layers.Contains(static_cast<uint32_t>(layer)))
            found.push_back(entry.light);
    }
    return found;
}

void RenderSettings::AddLight(Light& light) {
    if (!m_EntryOfLight.contains(&light))
        m_EntryOfLight[&light] = m_Lights.insert(m_Lights.end(), {light.GetBounds(), &light});
}

void RenderSettings::RemoveLight(Light& light) {
    if (const auto removed = m_EntryOfLight.extract(&light)) m_Lights.erase(removed.mapped());
}

void RenderSettings::UpdateLight(Light& light) {
    const auto found = m_EntryOfLight.find(&light);
    if (found != m_EntryOfLight.end()) found->second->bounds = light.GetBounds();
}
