#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"

class Flare;
class Texture;
enum TransformChange : int32_t;

enum LightType : int32_t { kLightSpot = 0, kLightDirectional = 1, kLightPoint = 2 };

enum LightRenderMode : int32_t { kLightAutomatic = 0, kLightAlwaysPixel = 1, kLightAlwaysVertex = 2 };

// Stored for scripts only: this device draws no shadows.
struct ShadowSettings {
    static constexpr const char* kTypeName = "ShadowSettings";
    template <class Context>
    void Transfer(Context& transfer);

    int32_t m_Type = 0;
    int32_t m_Resolution = -1;
    float m_Strength = 0.8f;
    int32_t m_Projection = 1;
    float m_ConstantBias = 0.07f;
    float m_ObjectSizeBias = 0.01f;
};

// Lights the renderers around it. Spot and directional lights shine along the transform's +z axis.
class Light : public Behaviour {
    ENGINE_CLASS(Light, Behaviour, 108)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void AddToManager() override;
    void RemoveFromManager() override;
    void RejoinLevelManagers() override;

    LightType GetType() const { return m_Type; }
    void SetType(LightType type);
    const ColorRGBAf& GetColor() const { return m_Color; }
    void SetColor(const ColorRGBAf& color);
    // Whether the light fades with distance.
    bool GetAttenuate() const { return m_Attenuate; }
    void SetAttenuate(bool attenuate);
    // 0 to 8.
    float GetIntensity() const { return m_Intensity; }
    void SetIntensity(float intensity);
    float GetRange() const { return m_Range; }
    void SetRange(float range);
    // The full cone angle in degrees.
    float GetSpotAngle() const { return m_SpotAngle; }
    void SetSpotAngle(float degrees);
    // The texture that the light projects.
    Texture* GetCookie() const;
    void SetCookie(Texture* cookie);
    Flare* GetFlare() const;
    void SetFlare(Flare* flare);
    LightRenderMode GetRenderMode() const { return m_RenderMode; }
    void SetRenderMode(LightRenderMode mode) { m_RenderMode = mode; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    void SetCullingMask(uint32_t mask) { m_CullingMask.m_Bits = mask; }
    const ShadowSettings& GetShadows() const { return m_Shadows; }
    ShadowSettings& GetShadows() { return m_Shadows; }

    // The world bounds of the light's range.
    AABB GetBounds() const;
    // Loads the light into a device unit. The world matrix has to be the view matrix.
    void SetupDeviceLight(int32_t unit, float intensityScale) const;
    // These synchronise the halo and the flare with the light and the render settings.
    void UpdateHalo();
    void UpdateFlare();

 private:
    void OnTransformChanged(TransformChange changes);
    void OnLayersChanged() { RefreshState(); }
    // Updates the light's bounds, halo and flare.
    void RefreshState();
    bool CanShine() const;

    LightType m_Type = kLightPoint;
    ColorRGBAf m_Color{1, 1, 1, 1};
    bool m_Attenuate = true;
    float m_Intensity = 1;
    float m_Range = 10;
    float m_SpotAngle = 30;
    ShadowSettings m_Shadows;
    PPtr<Texture> m_Cookie;
    bool m_DrawHalo = false;
    PPtr<Flare> m_Flare;
    LightRenderMode m_RenderMode = kLightAutomatic;
    BitField m_CullingMask{0xFFFFFFFF};

    // Handles from the halo and flare managers; 0 for none.
    int32_t m_HaloHandle = 0;
    int32_t m_FlareHandle = 0;
};

// The fraction of the light's intensity that remains at a distance.
float LightDistanceAttenuation(const Light& light, float squaredDistance);
// The light's colour at a position, ignoring a spot light's cone.
ColorRGBAf LightAttenuatedColor(const Light& light, const Vector3f& position);
// The weight of the light's type when lights are ranked for a renderer.
float LightTypeImportanceFactor(const Light& light);
