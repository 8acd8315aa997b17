#pragma once

#include <array>

#include "Runtime/BaseClasses/GameManager.h"

enum QualityLevel : int32_t { kFastest, kFast, kSimple, kGood, kBeautiful, kFantastic, kQualityLevelCount };

// The rendering options of one level.
struct QualitySetting {
    static constexpr const char* kTypeName = "QualitySetting";
    template <class Context>
    void Transfer(Context& transfer);
    void Repair();

    int32_t pixelLightCount = 0;
    int32_t shadows = 0;
    int32_t shadowResolution = 0;
    int32_t shadowCascades = 1;
    float shadowDistance = 30;
    int32_t blendWeights = 1;    // bones per skinned vertex: 1, 2 or 4
    int32_t textureQuality = 0;  // top mip levels that every texture skips
    int32_t anisotropicTextures = 0;
    int32_t antiAliasing = 0;
    bool softVegetation = false;
    bool syncToVBL = false;
};

// The graphics quality levels. The current level is saved in the preferences.
class QualitySettings : public GlobalGameManager {
    ENGINE_CLASS(QualitySettings, GlobalGameManager, 47)
    ENGINE_FIELDS

    explicit QualitySettings(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;

    int32_t GetCurrentLevel() const { return m_EditorQuality; }
    // Clamps the level to the valid range.
    void SetCurrentLevel(int32_t level);
    const QualitySetting& GetCurrent() const { return m_Settings[static_cast<size_t>(m_EditorQuality)]; }
    // Applies the current level's texture options.
    void ApplyTextureSettings() const;

    void SetPixelLightCount(int32_t count);
    void SetShadowCascades(int32_t cascades);
    void SetShadowDistance(float distance);
    void SetSoftVegetation(bool soft);

 private:
    QualitySetting& ChangeCurrent();

    int32_t m_DefaultStandaloneQuality = kGood;
    int32_t m_DefaultWebPlayerQuality = kGood;
    int32_t m_EditorQuality = kGood;
    // The extra entry is for web players. It is stored but never used.
    std::array<QualitySetting, kQualityLevelCount + 1> m_Settings;
};

QualitySettings& GetQualitySettings();
