#pragma once

#include <list>
#include <unordered_map>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"

enum LightType : int32_t;
class Light;
class Texture2D;

// A level's fog, ambient light, skybox, and halo and flare strengths, and the list of its enabled lights.
class RenderSettings : public LevelGameManager {
    ENGINE_CLASS(RenderSettings, LevelGameManager, 104)
    ENGINE_FIELDS

    using LevelGameManager::LevelGameManager;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void ApplyDefaults() override;

    bool GetFog() const { return m_Fog; }
    void SetFog(bool fog);
    const ColorRGBAf& GetFogColor() const { return m_FogColor; }
    void SetFogColor(const ColorRGBAf& color);
    float GetFogDensity() const { return m_FogDensity; }
    void SetFogDensity(float density);
    // The fraction of an object at this distance that fog hides, 0 to 1.
    float GetFogFactor(float distance) const;
    const ColorRGBAf& GetAmbientLight() const { return m_AmbientLight; }
    void SetAmbientLight(const ColorRGBAf& color);
    float GetHaloStrength() const { return m_HaloStrength; }
    void SetHaloStrength(float strength);
    float GetFlareStrength() const { return m_FlareStrength; }
    void SetFlareStrength(float strength);
    // The skybox of cameras without their own; may be null.
    Material* GetSkyboxMaterial() const;
    void SetSkyboxMaterial(Material* material);
    // The cookie for spot lights without one: the level's, or else a built-in soft disc.
    Texture2D* GetSpotCookie() const;

    // An enabled light and the bounds of its range.
    struct LightEntry {
        AABB bounds;
        Light* light;
    };
    const std::list<LightEntry>& GetLights() const { return m_Lights; }
    // The enabled lights of a type whose culling mask includes the layer.
    std::vector<Light*> FindLights(LightType type, int32_t layer) const;
    void AddLight(Light& light);
    void RemoveLight(Light& light);
    // Called when a light has moved or changed its range.
    void UpdateLight(Light& light);

 private:
    void PublishToShaders() const;
    // Publishes only the fog and the ambient light.
    void ApplyGlobalValues() const;

    bool m_Fog = false;
    ColorRGBAf m_FogColor{0.5f, 0.5f, 0.5f, 1};
    float m_FogDensity = 0.01f;
    ColorRGBAf m_AmbientLight{0.2f, 0.2f, 0.2f, 1};
    PPtr<Material> m_SkyboxMaterial;
    float m_HaloStrength = 0.5f;
    float m_FlareStrength = 1;
    PPtr<Texture2D> m_HaloTexture;
    PPtr<Texture2D> m_SpotCookie;

    // In the order in which they were switched on, which decides between equally important lights.
    std::list<LightEntry> m_Lights;
    std::unordered_map<const Light*, std::list<LightEntry>::iterator> m_EntryOfLight;
};

RenderSettings& GetRenderSettings();
