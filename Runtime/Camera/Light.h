#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"

class Flare;
class Texture;

enum LightType : int32_t { kLightSpot = 0, kLightDirectional = 1, kLightPoint = 2 };

enum LightRenderMode : int32_t { kLightAutomatic = 0, kLightAlwaysPixel = 1, kLightAlwaysVertex = 2 };

// Kept for scripts: nothing here casts shadows.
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

// Shines on the renderers around it: along the +z axis of its transform, or from its place.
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

    int32_t GetType() const { return m_Type; }
    void SetType(int32_t type);
    const ColorRGBAf& GetColor() const { return m_Color; }
    void SetColor(const ColorRGBAf& color);
    // Whether the light gets weaker with the distance.
    bool GetAttenuate() const { return m_Attenuate; }
    void SetAttenuate(bool attenuate);
    // 0 to 8.
    float GetIntensity() const { return m_Intensity; }
    void SetIntensity(float intensity);
    float GetRange() const { return m_Range; }
    void SetRange(float range);
    // Of the full cone, in degrees.
    float GetSpotAngle() const { return m_SpotAngle; }
    void SetSpotAngle(float degrees);
    // The picture that the light throws.
    Texture* GetCookie() const;
    void SetCookie(Texture* cookie);
    Flare* GetFlare() const;
    void SetFlare(Flare* flare);
    int32_t GetRenderMode() const { return m_RenderMode; }
    void SetRenderMode(int32_t mode) { m_RenderMode = mode; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    void SetCullingMask(uint32_t mask) { m_CullingMask.m_Bits = mask; }
    const ShadowSettings& GetShadows() const { return m_Shadows; }
    ShadowSettings& GetShadows() { return m_Shadows; }

    // The box that the light reaches.
    AABB GetBounds() const;
    // Loads the light into a unit of the device, whose world matrix has to be the view.
    void SetupDeviceLight(int32_t unit, float intensityScale) const;
    // Halo and flare follow the light and the level's settings.
    void UpdateHalo();
    void UpdateFlare();

 private:
    void OnTransformChanged(int32_t changeMask);
    // Tells everyone who keeps something about the light.
    void RefreshState();
    bool CanShine() const;

    int32_t m_Type = kLightPoint;
    ColorRGBAf m_Color{1, 1, 1, 1};
    bool m_Attenuate = true;
    float m_Intensity = 1;
    float m_Range = 10;
    float m_SpotAngle = 30;
    ShadowSettings m_Shadows;
    PPtr<Texture> m_Cookie;
    bool m_DrawHalo = false;
    PPtr<Flare> m_Flare;
    int32_t m_RenderMode = kLightAutomatic;
    BitField m_CullingMask{0xFFFFFFFF};

    // With the managers of halos and flares; 0 for none.
    int32_t m_HaloHandle = 0;
    int32_t m_FlareHandle = 0;
};

// How much of a light is left at a distance.
float LightDistanceAttenuation(const Light& light, float squaredDistance);
// What arrives at a place, wherever a spot points.
ColorRGBAf LightAttenuatedColor(const Light& light, const Vector3f& position);
// How much sooner than others a light of this kind is chosen for a renderer.
float LightTypeImportanceFactor(const Light& light);
