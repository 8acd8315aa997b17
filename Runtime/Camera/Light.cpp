#include "Runtime/Camera/Light.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/RenderLayers/Flare.h"
#include "Runtime/Camera/RenderLayers/FlareManager.h"
#include "Runtime/Camera/RenderLayers/HaloManager.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/GfxDevice/DeviceLight.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(Light, &Light::InitializeClass)
REQUIRE_COMPONENT(Light, Transform)

// At its range a light has 1/26 of its strength.
constexpr float kFalloff = 25;

void Light::InitializeClass() {
    AddMessageHandler<Light, &Light::OnTransformChanged>(kOnTransformChanged);
    AddMessageHandler<Light, &Light::OnLayersChanged>(kOnLayersChanged);
}

template <class Context>
void ShadowSettings::Transfer(Context& transfer) {
    transfer.Transfer(m_Type, "m_Type", kMetaSetting);
    transfer.Transfer(m_Resolution, "m_Resolution");
    transfer.Transfer(m_Strength, "m_Strength");
    transfer.Transfer(m_Projection, "m_Projection");
    transfer.Transfer(m_ConstantBias, "m_ConstantBias");
    transfer.Transfer(m_ObjectSizeBias, "m_ObjectSizeBias");
}

template <class Context>
void Light::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Type, "m_Type", kMetaSetting);
    transfer.Transfer(m_Color, "m_Color", kMetaSetting);
    transfer.Transfer(m_Attenuate, "m_Attenuate");
    transfer.Align();
    transfer.Transfer(m_Intensity, "m_Intensity");
    transfer.Transfer(m_Range, "m_Range", kMetaSetting);
    transfer.Transfer(m_SpotAngle, "m_SpotAngle", kMetaSetting);
    transfer.Transfer(m_Shadows, "m_Shadows");
    transfer.Transfer(m_Cookie, "m_Cookie");
    transfer.Transfer(m_DrawHalo, "m_DrawHalo", kMetaSetting);
    transfer.Align();
    transfer.Transfer(m_Flare, "m_Flare");
    transfer.Transfer(m_RenderMode, "m_RenderMode");
    transfer.Transfer(m_CullingMask, "m_CullingMask");
}
IMPLEMENT_ENGINE_FIELDS(Light)

static const Transform& GetTransform(const Light& light) {
    return *FindSibling<Transform>(light);
}

static Vector3f GetForward(const Light& light) {
    return GetTransform(light).TransformDirection(Vector3f::zAxis);
}

void Light::CheckConsistency() {
    Super::CheckConsistency();
    // Point lights need a cube map as their cookie; spot and directional lights need a 2D texture.
    Texture* cookie = m_Cookie;
    const bool isCubemap = ObjectCast<Cubemap>(cookie) != nullptr;
    if (cookie && isCubemap != (m_Type == kLightPoint)) m_Cookie = nullptr;
    if (m_Type == kLightSpot && m_Cookie && cookie->GetDataWidth() != cookie->GetDataHeight()) {
        ReportError("Spotlight cookies must be square (width and height must be equal)", this);
        m_Cookie = nullptr;
    }
    m_Range = std::max(m_Range, 0.0f);
    m_SpotAngle = std::clamp(m_SpotAngle, 1.0f, 179.0f);
    m_Shadows.m_ConstantBias = std::clamp(m_Shadows.m_ConstantBias, 0.0f, 10.0f);
    m_Shadows.m_ObjectSizeBias = std::clamp(m_Shadows.m_ObjectSizeBias, 0.0f, 1.0f);
}

void Light::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    RefreshState();
}

void Light::AddToManager() {
    GetRenderSettings().AddLight(*this);
    RefreshState();
}

void Light::RemoveFromManager() {
    GetRenderSettings().RemoveLight(*this);
    RefreshState();
}

void Light::RejoinLevelManagers() {
    // The handle was the previous halo manager's. The flare manager outlives levels.
    m_HaloHandle = 0;
    AddToManager();
}

void Light::OnTransformChanged(TransformChange) {
    RefreshState();
}

void Light::RefreshState() {
    if (IsAddedToManager()) GetRenderSettings().UpdateLight(*this);
    UpdateHalo();
    UpdateFlare();
}

void Light::UpdateHalo() {
    if (!m_DrawHalo || !IsAddedToManager()) {
        if (m_HaloHandle != 0) GetHaloManager().RemoveHalo(std::exchange(m_HaloHandle, 0));
        return;
    }
    if (m_HaloHandle == 0) m_HaloHandle = GetHaloManager().AddHalo();
    const float strength = GetRenderSettings().GetHaloStrength();
    const ColorRGBAf color = m_Color * (strength * m_Intensity * m_Color.a);
    GetHaloManager().UpdateHalo(m_HaloHandle,
                                {GetTransform(*this).GetPosition(), ColorRGBA32::FromColorRGBAf(color),
                                 strength * m_Range, 1u << GetGameObject()->GetLayer()});
}

void Light::UpdateFlare() {
    if (!m_Flare || !IsAddedToManager()) {
        if (m_FlareHandle != 0) GetFlareManager().RemoveFlare(std::exchange(m_FlareHandle, 0));
        return;
    }
    if (m_FlareHandle == 0) m_FlareHandle = GetFlareManager().AddFlare();
    const bool isDirectional = m_Type == kLightDirectional;
    // The conversion clamps the colour, whatever the light's intensity.
    const ColorRGBA32 color = ColorRGBA32::FromColorRGBAf(m_Color * m_Intensity);
    GetFlareManager().UpdateFlare(
        m_FlareHandle, {.flare = m_Flare,
                        .position = isDirectional ? GetForward(*this) : GetTransform(*this).GetPosition(),
                        .isDirectional = isDirectional,
                        .brightness = GetRenderSettings().GetFlareStrength(),
                        .color = ColorRGBAf::FromColorRGBA32(color),
                        .layerMask = 1u << GetGameObject()->GetLayer()});
}

void Light::SetType(LightType type) {
    m_Type = type;
    RefreshState();
}

void Light::SetColor(const ColorRGBAf& color) {
    m_Color = color;
    RefreshState();
}

void Light::SetAttenuate(bool attenuate) {
    m_Attenuate = attenuate;
    RefreshState();
}

void Light::SetIntensity(float intensity) {
    m_Intensity = std::clamp(intensity, 0.0f, 8.0f);
    MarkChanged();
    RefreshState();
}

void Light::SetRange(float range) {
    m_Range = range > 0 ? range : 0;
    RefreshState();
}

void Light::SetSpotAngle(float degrees) {
    m_SpotAngle = degrees;
    CheckConsistency();
    RefreshState();
}

Texture* Light::GetCookie() const {
    return m_Cookie;
}

void Light::SetCookie(Texture* cookie) {
    if (m_Cookie == PPtr<Texture>(cookie)) return;
    m_Cookie = cookie;
    MarkChanged();
    CheckConsistency();
    RefreshState();
}

Flare* Light::GetFlare() const {
    return m_Flare;
}

void Light::SetFlare(Flare* flare) {
    m_Flare = flare;
    UpdateFlare();
}

AABB Light::GetBounds() const {
    constexpr float kEverywhere = 1000000;
    if (m_Type == kLightDirectional) return {Vector3f::zero, Vector3f::one * kEverywhere};
    return {GetTransform(*this).GetPosition(), Vector3f::one * m_Range};
}

float LightDistanceAttenuation(const Light& light, float squaredDistance) {
    if (!light.GetAttenuate()) return 1;
    const float range = light.GetRange();
    return range > 0 ? 1 / (1 + kFalloff / (range * range) * squaredDistance) : 0;
}

ColorRGBAf LightAttenuatedColor(const Light& light, const Vector3f& position) {
    const ColorRGBAf color = light.GetColor() * light.GetIntensity();
    switch (light.GetType()) {
        case kLightDirectional:
            return color;
        case kLightPoint:
        case kLightSpot:
            return color * LightDistanceAttenuation(
                               light, SqrMagnitude(GetTransform(light).GetPosition() - position));
        default:
            return {0, 0, 0, 0};
    }
}

float LightTypeImportanceFactor(const Light& light) {
    const bool hasCookie = light.GetCookie() != nullptr;
    switch (light.GetType()) {
        case kLightSpot:
            return 2;
        case kLightDirectional:
            return hasCookie ? 2 : 1.4f;
        case kLightPoint:
            return hasCookie ? 2 : 1;
        default:
            return 1;
    }
}

bool Light::CanShine() const {
    return m_Type == kLightDirectional ||
           ((m_Type == kLightPoint || m_Type == kLightSpot) && (!m_Attenuate || m_Range > 0));
}

void Light::SetupDeviceLight(int32_t unit, float intensityScale) const {
    if (m_Type < kLightSpot || m_Type > kLightPoint) ReportError("Unsupported light type", this);
    if (!CanShine()) {
        gGfxDevice->DisableLight(unit);
        return;
    }
    const Vector3f forward = GetForward(*this);
    const Vector3f position = GetTransform(*this).GetPosition();
    DeviceLight description;
    description.diffuse = description.specular = m_Color * (m_Intensity * intensityScale);
    description.range = m_Range;
    if (m_Type == kLightDirectional) {
        description.position = {forward.x, forward.y, forward.z, 0};
    } else {
        description.position = {position.x, position.y, position.z, 1};
        if (m_Attenuate) description.quadraticAttenuation = kFalloff / (m_Range * m_Range);
    }
    if (m_Type == kLightSpot) {
        description.spotDirection = forward;
        description.spotAngle = m_SpotAngle;
    }
    gGfxDevice->EnableLight(unit);
    gGfxDevice->SetLight(unit, description);
}
