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

// A level's lightmaps. Renderers refer to them by index.
class LightmapSettings : public LevelGameManager {
    ENGINE_CLASS(LightmapSettings, LevelGameManager, 157)
    ENGINE_FIELDS

    using LevelGameManager::LevelGameManager;

    void OnDataReady(DataReadyMode mode) override;

    const std::vector<LightmapData>& GetLightmaps() const { return m_Lightmaps; }
    void SetLightmaps(const std::vector<LightmapData>& lightmaps);
    // Returns the lightmap's GL name, or 0 if there is none.
    int32_t GetLightmapTexture(int32_t index) const;

 private:
    void ResolveLightmaps();

    std::vector<LightmapData> m_Lightmaps;
    // The GL name of each lightmap; 0 if it had no texture when the list was set.
    std::vector<int32_t> m_TextureNames;
};

LightmapSettings& GetLightmapSettings();
