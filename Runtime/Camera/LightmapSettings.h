#pragma once

#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"

class Texture2D;

struct LightmapData {
    static constexpr const char* kTypeName = "LightmapData";
    template <class Context>
    void Transfer(Context& transfer);

    PPtr<Texture2D> m_Lightmap;
};

// The textures that hold a level's baked light. Renderers name theirs by its place in the list.
class LightmapSettings : public LevelGameManager {
    ENGINE_CLASS(LightmapSettings, LevelGameManager, 157)
    ENGINE_FIELDS

    using LevelGameManager::LevelGameManager;

    void OnDataReady(DataReadyMode mode) override;

    const std::vector<LightmapData>& GetLightmaps() const { return m_Lightmaps; }
    void SetLightmaps(const std::vector<LightmapData>& lightmaps);
    // The texture's name on the device; 0 for none.
    int32_t GetLightmapTexture(int32_t index) const;

 private:
    void ResolveLightmaps();

    std::vector<LightmapData> m_Lightmaps;
    // For each of them; 0 where there was no texture when the list was set.
    std::vector<int32_t> m_TextureNames;
};

LightmapSettings& GetLightmapSettings();
