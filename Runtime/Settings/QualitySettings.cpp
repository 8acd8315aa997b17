#include "Runtime/Settings/QualitySettings.h"

#include <algorithm>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Graphics/Texture.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Settings/PlayerPrefs.h"

IMPLEMENT_ENGINE_CLASS(QualitySettings)

static constexpr char kPreferenceKey[] = "OrvelGraphicsQuality";

static constexpr std::array<const char*, kQualityLevelCount + 1> kLevelNames = {
    "Fastest", "Fast", "Simple", "Good", "Beautiful", "Fantastic", "WebPlayer",
};

static constexpr std::array<QualitySetting, kQualityLevelCount + 1> kDefaultSettings = {{
    {0, 0, 0, 1, 30, 1, 1, 0, 0, false, false},
    {0, 0, 0, 1, 30, 2, 0, 0, 0, false, false},
    {1, 1, 0, 1, 30, 2, 0, 1, 0, false, false},
    {2, 2, 1, 2, 100, 2, 0, 1, 0, true, false},
    {3, 2, 2, 2, 150, 4, 0, 2, 2, true, false},
    {4, 2, 2, 4, 300, 4, 0, 2, 2, true, false},
    {2, 1, 1, 1, 150, 2, 0, 1, 2, true, false},
}};

QualitySettings& GetQualitySettings() {
    return *static_cast<QualitySettings*>(GetManagerBySlot(kQualitySettingsSlot));
}

static int32_t ClampLevel(int32_t level) {
    return std::clamp<int32_t>(level, kFastest, kFantastic);
}

QualitySettings::QualitySettings(ObjectCreationMode mode)
    : GlobalGameManager(mode), m_Settings(kDefaultSettings) {}

void QualitySetting::Repair() {
    pixelLightCount = std::max(pixelLightCount, 0);
    shadows = std::clamp(shadows, 0, 2);
    shadowResolution = std::clamp(shadowResolution, 0, 2);
    shadowCascades = std::clamp(shadowCascades, 1, 4);
    blendWeights = std::clamp(blendWeights, 1, 4);
    if (blendWeights == 3) blendWeights = 2;
    textureQuality = std::clamp(textureQuality, 0, 3);
    anisotropicTextures = std::clamp(anisotropicTextures, 0, 3);
}

void QualitySettings::CheckConsistency() {
    for (QualitySetting& setting : m_Settings) setting.Repair();
    m_EditorQuality = ClampLevel(m_EditorQuality);
}

void QualitySettings::OnDataReady(DataReadyMode) {
    m_EditorQuality = ClampLevel(PlayerPrefsGetInt(kPreferenceKey, m_EditorQuality));
    ApplyTextureSettings();
}

void QualitySettings::ApplyTextureSettings() const {
    SetAnisotropicFilteringMode(static_cast<AnisotropicFiltering>(GetCurrent().anisotropicTextures));
    SetMasterTextureLimit(GetCurrent().textureQuality);
}

void QualitySettings::SetCurrentLevel(int32_t level) {
    level = ClampLevel(level);
    if (level == m_EditorQuality) return;
    m_EditorQuality = level;
    MarkChanged();
    PlayerPrefsSetInt(kPreferenceKey, level);
    ApplyTextureSettings();
}

QualitySetting& QualitySettings::ChangeCurrent() {
    MarkChanged();
    return m_Settings[static_cast<size_t>(m_EditorQuality)];
}

void QualitySettings::SetPixelLightCount(int32_t count) {
    ChangeCurrent().pixelLightCount = count;
}
void QualitySettings::SetShadowCascades(int32_t cascades) {
    ChangeCurrent().shadowCascades = cascades;
}
void QualitySettings::SetShadowDistance(float distance) {
    ChangeCurrent().shadowDistance = distance;
}
void QualitySettings::SetSoftVegetation(bool soft) {
    ChangeCurrent().softVegetation = soft;
}

template <class Context>
void QualitySetting::Transfer(Context& transfer) {
    transfer.Transfer(pixelLightCount, "pixelLightCount", kMetaSetting);
    transfer.Transfer(shadows, "shadows", kMetaSetting);
    transfer.Transfer(shadowResolution, "shadowResolution", kMetaSetting);
    transfer.Transfer(shadowCascades, "shadowCascades", kMetaSetting);
    transfer.Transfer(shadowDistance, "shadowDistance", kMetaSetting);
    transfer.Transfer(blendWeights, "blendWeights", kMetaSetting);
    transfer.Transfer(textureQuality, "textureQuality", kMetaSetting);
    transfer.Transfer(anisotropicTextures, "anisotropicTextures", kMetaSetting);
    transfer.Transfer(antiAliasing, "antiAliasing", kMetaSetting);
    transfer.Transfer(softVegetation, "softVegetation", kMetaSetting);
    transfer.Transfer(syncToVBL, "syncToVBL", kMetaSetting);
    transfer.Align();
}

template <class Context>
void QualitySettings::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_DefaultStandaloneQuality, "m_DefaultStandaloneQuality", kMetaSetting);
    transfer.Transfer(m_DefaultWebPlayerQuality, "m_DefaultWebPlayerQuality", kMetaSetting);
    transfer.Transfer(m_EditorQuality, "m_EditorQuality", kMetaSetting);
    for (size_t i = 0; i < m_Settings.size(); ++i)
        transfer.Transfer(m_Settings[i], kLevelNames[i],
                          i == kQualityLevelCount ? kMetaSetting | kMetaInternal : kMetaSetting);
}
IMPLEMENT_ENGINE_FIELDS(QualitySettings)
