#pragma once

#include <string>

#include "Runtime/BaseClasses/GameManager.h"

// The game's identity and presentation settings.
class PlayerSettings : public GlobalGameManager {
    ENGINE_CLASS(PlayerSettings, GlobalGameManager, 129)
    ENGINE_FIELDS

    explicit PlayerSettings(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;

    // Whether the game's audio stops the music that the user is listening to.
    bool OverridesIPodMusic() const { return m_OverrideIPodMusic; }
    bool GetRunInBackground() const { return runInBackground; }
    void SetRunInBackground(bool value);

    // The URL that a web player was loaded from; empty on the phone.
    const std::string& GetAbsoluteURL() const { return m_AbsoluteURL; }
    const std::string& GetSourceValue() const { return m_SourceValue; }

 private:
    static constexpr char kDefaultCompanyName[] = "YourCompanyName";

    bool m_OverrideIPodMusic = false;
    std::string companyName = kDefaultCompanyName;
    std::string productName;
    int32_t defaultScreenWidth = 1024;
    int32_t defaultScreenHeight = 768;
    int32_t defaultScreenWidthWeb = 600;
    int32_t defaultScreenHeightWeb = 450;
    int32_t displayResolutionDialog = 1;
    bool defaultIsFullScreen = false;
    bool useAlphaInDashboard = false;
    bool runInBackground = false;
    bool captureSingleScreen = false;
    bool m_Unused = false;
    int32_t firstStreamedLevelWithResources = 0;
    int32_t orvelRebuildLibraryVersion = 0;
    int32_t orvelForwardCompatibleVersion = 25;
    int32_t orvelStandardAssetsVersion = 0;

    std::string m_AbsoluteURL;
    std::string m_SourceValue;
};

// Returns null until start-up has loaded the settings.
PlayerSettings* GetPlayerSettings();
