#pragma once

#include <list>
#include <unordered_map>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Color.h"

class Light;
class Texture2D;

namespace Orvel {
class Material;
}

// The light and the air of a level: fog, ambient light, sky and glare, and the lights that shine in it.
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
    // How much of something at this distance the fog hides, 0 to 1.
    float GetFogFactor(float distance) const;
    const ColorRGBAf& GetAmbientLight() const { return m_AmbientLight; }
    void SetAmbientLight(const ColorRGBAf& color);
    float GetHaloStrength() const { return m_HaloStrength; }
    void SetHaloStrength(float strength);
    float GetFlareStrength() const { return m_FlareStrength; }
    void SetFlareStrength(float strength);
    // For cameras that have none of their own; null is no sky.
    Orvel::Material* GetSkyboxMaterial() const;
    void SetSkyboxMaterial(Orvel::Material* material);
    // The cookie for spot lights without one: the level's, or else a built-in soft disc.
    Texture2D* GetSpotCookie() const;

    // The lights that are switched on, each with the box that it reaches.
    struct LightEntry {
        AABB bounds;
        Light* light;
    };
    const std::list<LightEntry>& GetLights() const { return m_Lights; }
    // Those of a LightType that shine on a layer.
    std::vector<Light*> FindLights(int32_t type, int32_t layer) const;
    void AddLight(Light& light);
    void RemoveLight(Light& light);
    // After the light has moved or changed its reach.
    void UpdateLight(Light& light);

 private:
    void PublishToShaders() const;
    // Fog and ambient light alone.
    void ApplyGlobalValues() const;

    bool m_Fog = false;
    ColorRGBAf m_FogColor{0.5f, 0.5f, 0.5f, 1};
    float m_FogDensity = 0.01f;
    ColorRGBAf m_AmbientLight{0.2f, 0.2f, 0.2f, 1};
    PPtr<Orvel::Material> m_SkyboxMaterial;
    float m_HaloStrength = 0.5f;
    float m_FlareStrength = 1;
    PPtr<Texture2D> m_HaloTexture;
    PPtr<Texture2D> m_SpotCookie;

    // In the order in which they were switched on, which decides between equally important lights.
    std::list<LightEntry> m_Lights;
    std::unordered_map<const Light*, std::list<LightEntry>::iterator> m_EntryOfLight;
};

RenderSettings& GetRenderSettings();
