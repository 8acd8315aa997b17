#include "Runtime/Camera/Light.h"
#include "Runtime/Camera/LightSelection.h"
#include "Runtime/Camera/RenderLayers/Flare.h"
#include "Runtime/Camera/RenderLayers/LensFlare.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"

// The bindings of lights, lens flares and the level's render settings.

template <auto kSetting>
static auto GetShadowSetting(const Light& light) {
    return light.GetShadows().*kSetting;
}

template <auto kSetting, class T>
static void SetShadowSetting(Light& light, T value) {
    light.GetShadows().*kSetting = value;
    light.MarkChanged();
}

static const InternalCalls s_LightCalls([] {
    BindProperty<"OrvelEngine.Light", "type", &Light::GetType, &Light::SetType>();
    BindProperty<"OrvelEngine.Light", "color", &Light::GetColor, &Light::SetColor>();
    BindProperty<"OrvelEngine.Light", "intensity", &Light::GetIntensity, &Light::SetIntensity>();
    BindProperty<"OrvelEngine.Light", "attenuate", &Light::GetAttenuate, &Light::SetAttenuate>();
    BindProperty<"OrvelEngine.Light", "range", &Light::GetRange, &Light::SetRange>();
    BindProperty<"OrvelEngine.Light", "spotAngle", &Light::GetSpotAngle, &Light::SetSpotAngle>();
    BindProperty<"OrvelEngine.Light", "cookie", &Light::GetCookie, &Light::SetCookie>();
    BindProperty<"OrvelEngine.Light", "flare", &Light::GetFlare, &Light::SetFlare>();
    BindProperty<"OrvelEngine.Light", "renderMode", &Light::GetRenderMode, &Light::SetRenderMode>();
    BindProperty<"OrvelEngine.Light", "cullingMask", &Light::GetCullingMask, &Light::SetCullingMask>();

    BindProperty<"OrvelEngine.Light", "shadows", &GetShadowSetting<&ShadowSettings::m_Type>,
                 &SetShadowSetting<&ShadowSettings::m_Type, int32_t>>();
    BindProperty<"OrvelEngine.Light", "shadowStrength", &GetShadowSetting<&ShadowSettings::m_Strength>,
                 &SetShadowSetting<&ShadowSettings::m_Strength, float>>();
    BindProperty<"OrvelEngine.Light", "shadowConstantBias",
                 &GetShadowSetting<&ShadowSettings::m_ConstantBias>,
                 &SetShadowSetting<&ShadowSettings::m_ConstantBias, float>>();
    BindProperty<"OrvelEngine.Light", "shadowObjectSizeBias",
                 &GetShadowSetting<&ShadowSettings::m_ObjectSizeBias>,
                 &SetShadowSetting<&ShadowSettings::m_ObjectSizeBias, float>>();

    BindProperty<"OrvelEngine.Light", "pixelLightCount",
                 [] { return GetQualitySettings().GetCurrent().pixelLightCount; },
                 [](int32_t count) { GetQualitySettings().SetPixelLightCount(count); }>();
    Bind<"OrvelEngine.Light::INTERNAL_CALL_GetLights",
         [](LightType type, int32_t layer) { return GetRenderSettings().FindLights(type, layer); }>();
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_SetupVertexLights", &SetupLightsForDrawing>();
});

static const InternalCalls s_LensFlareCalls([] {
    BindProperty<"OrvelEngine.LensFlare", "flare", &LensFlare::GetFlare, &LensFlare::SetFlare>();
    BindProperty<"OrvelEngine.LensFlare", "brightness", &LensFlare::GetBrightness,
                 &LensFlare::SetBrightness>();
    BindProperty<"OrvelEngine.LensFlare", "color", &LensFlare::GetColor, &LensFlare::SetColor>();
});

static const InternalCalls s_RenderSettingsCalls([] {
    BindProperty<"OrvelEngine.RenderSettings", "fog", [] { return GetRenderSettings().GetFog(); },
                 [](bool fog) { GetRenderSettings().SetFog(fog); }>();
    BindProperty<"OrvelEngine.RenderSettings", "fogColor", [] { return GetRenderSettings().GetFogColor(); },
                 [](const ColorRGBAf& color) { GetRenderSettings().SetFogColor(color); }>();
    BindProperty<"OrvelEngine.RenderSettings", "fogDensity",
                 [] { return GetRenderSettings().GetFogDensity(); },
                 [](float density) { GetRenderSettings().SetFogDensity(density); }>();
    BindProperty<"OrvelEngine.RenderSettings", "ambientLight",
                 [] { return GetRenderSettings().GetAmbientLight(); },
                 [](const ColorRGBAf& color) { GetRenderSettings().SetAmbientLight(color); }>();
    BindProperty<"OrvelEngine.RenderSettings", "haloStrength",
                 [] { return GetRenderSettings().GetHaloStrength(); },
                 [](float strength) { GetRenderSettings().SetHaloStrength(strength); }>();
    BindProperty<"OrvelEngine.RenderSettings", "flareStrength",
                 [] { return GetRenderSettings().GetFlareStrength(); },
                 [](float strength) { GetRenderSettings().SetFlareStrength(strength); }>();
    BindProperty<"OrvelEngine.RenderSettings", "skybox",
                 [] { return GetRenderSettings().GetSkyboxMaterial(); },
                 [](Material* material) { GetRenderSettings().SetSkyboxMaterial(material); }>();
});
