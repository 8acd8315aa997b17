#include "Runtime/Camera/LightmapSettings.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(LightmapSettings)

LightmapSettings& GetLightmapSettings() {
    return *static_cast<LightmapSettings*>(GetManagerBySlot(kLightmapSettingsSlot));
}

void LightmapSettings::OnDataReady(DataReadyMode) {
    ResolveLightmaps();
}

void LightmapSettings::SetLightmaps(const std::vector<LightmapData>& lightmaps) {
    m_Lightmaps = lightmaps;
    ResolveLightmaps();
}

void LightmapSettings::ResolveLightmaps() {
    m_TextureNames.clear();
    for (const LightmapData& lightmap : m_Lightmaps) {
        const Texture2D* texture = lightmap.m_Lightmap;
        m_TextureNames.push_back(texture ? texture->GetInstanceID() : 0);
    }
}

int32_t LightmapSettings::GetLightmapTexture(int32_t index) const {
    const size_t place = static_cast<size_t>(index);
    // A script may have destroyed the texture.
    return place < m_TextureNames.size() && InstanceIDToObject(m_TextureNames[place]) ? m_TextureNames[place]
                                                                                      : 0;
}

template <class Context>
void LightmapData::Transfer(Context& transfer) {
    transfer.Transfer(m_Lightmap, "m_Lightmap");
}

template <class Context>
void LightmapSettings::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Lightmaps, "m_Lightmaps");
}
IMPLEMENT_ENGINE_FIELDS(LightmapSettings)
