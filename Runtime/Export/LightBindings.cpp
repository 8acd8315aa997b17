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
    Bind<"OrvelEngine.Light::get_type", &Light::GetType>();
    Bind<"OrvelEngine.Light::set_type", &Light::SetType>();
    Bind<"OrvelEngine.Light::get_color", &Light::GetColor>();
    Bind<"OrvelEngine.Light::set_color", &Light::SetColor>();
    Bind<"OrvelEngine.Light::get_intensity", &Light::GetIntensity>();
    Bind<"OrvelEngine.Light::set_intensity", &Light::SetIntensity>();
    Bind<"OrvelEngine.Light::get_attenuate", &Light::GetAttenuate>();
    Bind<"OrvelEngine.Light::set_attenuate", &Light::SetAttenuate>();
    Bind<"OrvelEngine.Light::get_range", &Light::GetRange>();
    Bind<"OrvelEngine.Light::set_range", &Light::SetRange>();
    Bind<"OrvelEngine.Light::get_spotAngle", &Light::GetSpotAngle>();
    Bind<"OrvelEngine.Light::set_spotAngle", &Light::SetSpotAngle>();
    Bind<"OrvelEngine.Light::get_cookie", &Light::GetCookie>();
    Bind<"OrvelEngine.Light::set_cookie", &Light::SetCookie>();
    Bind<"OrvelEngine.Light::get_flare", &Light::GetFlare>();
    Bind<"OrvelEngine.Light::set_flare", &Light::SetFlare>();
    Bind<"OrvelEngine.Light::get_renderMode", &Light::GetRenderMode>();
    Bind<"OrvelEngine.Light::set_renderMode", &Light::SetRenderMode>();
    Bind<"OrvelEngine.Light::get_cullingMask", &Light::GetCullingMask>();
    Bind<"OrvelEngine.Light::set_cullingMask", &Light::SetCullingMask>();

    Bind<"OrvelEngine.Light::get_shadows", &GetShadowSetting<&ShadowSettings::m_Type>>();
    Bind<"OrvelEngine.Light::set_shadows", &SetShadowSetting<&ShadowSettings::m_Type, int32_t>>();
    Bind<"OrvelEngine.Light::get_shadowStrength", &GetShadowSetting<&ShadowSettings::m_Strength>>();
    Bind<"OrvelEngine.Light::set_shadowStrength", &SetShadowSetting<&ShadowSettings::m_Strength, float>>();
    Bind<"OrvelEngine.Light::get_shadowConstantBias", &GetShadowSetting<&ShadowSettings::m_ConstantBias>>();
    Bind<"OrvelEngine.Light::set_shadowConstantBias",
         &SetShadowSetting<&ShadowSettings::m_ConstantBias, float>>();
    Bind<"OrvelEngine.Light::get_shadowObjectSizeBias",
         &GetShadowSetting<&ShadowSettings::m_ObjectSizeBias>>();
    Bind<"OrvelEngine.Light::set_shadowObjectSizeBias",
         &SetShadowSetting<&ShadowSettings::m_ObjectSizeBias, float>>();

    Bind<"OrvelEngine.Light::get_pixelLightCount",
         [] { return GetQualitySettings().GetCurrent().pixelLightCount; }>();
    Bind<"OrvelEngine.Light::set_pixelLightCount",
         [](int32_t count) { GetQualitySettings().SetPixelLightCount(count); }>();
    Bind<"OrvelEngine.Light::INTERNAL_CALL_GetLights",
         [](LightType type, int32_t layer) { return GetRenderSettings().FindLights(type, layer); }>();
    Bind<"OrvelEngine.Graphics::INTERNAL_CALL_SetupVertexLights", &SetupLightsForDrawing>();
});

static const InternalCalls s_LensFlareCalls([] {
    Bind<"OrvelEngine.LensFlare::get_flare", &LensFlare::GetFlare>();
    Bind<"OrvelEngine.LensFlare::set_flare", &LensFlare::SetFlare>();
    Bind<"OrvelEngine.LensFlare::get_brightness", &LensFlare::GetBrightness>();
    Bind<"OrvelEngine.LensFlare::set_brightness", &LensFlare::SetBrightness>();
    Bind<"OrvelEngine.LensFlare::get_color", &LensFlare::GetColor>();
    Bind<"OrvelEngine.LensFlare::set_color", &LensFlare::SetColor>();
});

static const InternalCalls s_RenderSettingsCalls([] {
    Bind<"OrvelEngine.RenderSettings::get_fog", [] { return GetRenderSettings().GetFog(); }>();
    Bind<"OrvelEngine.RenderSettings::set_fog", [](bool fog) { GetRenderSettings().SetFog(fog); }>();
    Bind<"OrvelEngine.RenderSettings::get_fogColor", [] { return GetRenderSettings().GetFogColor(); }>();
    Bind<"OrvelEngine.RenderSettings::set_fogColor",
         [](const ColorRGBAf& color) { GetRenderSettings().SetFogColor(color); }>();
    Bind<"OrvelEngine.RenderSettings::get_fogDensity", [] { return GetRenderSettings().GetFogDensity(); }>();
    Bind<"OrvelEngine.RenderSettings::set_fogDensity",
         [](float density) { GetRenderSettings().SetFogDensity(density); }>();
    Bind<"OrvelEngine.RenderSettings::get_ambientLight",
         [] { return GetRenderSettings().GetAmbientLight(); }>();
    Bind<"OrvelEngine.RenderSettings::set_ambientLight",
         [](const ColorRGBAf& color) { GetRenderSettings().SetAmbientLight(color); }>();
    Bind<"OrvelEngine.RenderSettings::get_haloStrength",
         [] { return GetRenderSettings().GetHaloStrength(); }>();
    Bind<"OrvelEngine.RenderSettings::set_haloStrength",
         [](float strength) { GetRenderSettings().SetHaloStrength(strength); }>();
    Bind<"OrvelEngine.RenderSettings::get_flareStrength",
         [] { return GetRenderSettings().GetFlareStrength(); }>();
    Bind<"OrvelEngine.RenderSettings::set_flareStrength",
         [](float strength) { GetRenderSettings().SetFlareStrength(strength); }>();
    Bind<"OrvelEngine.RenderSettings::get_skybox", [] { return GetRenderSettings().GetSkyboxMaterial(); }>();
    Bind<"OrvelEngine.RenderSettings::set_skybox",
         [](Material* material) { GetRenderSettings().SetSkyboxMaterial(material); }>();
});
