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
    bool GetRunInBackground() const { return m_RunInBackground; }
    void SetRunInBackground(bool value);

    // The URL that a web player was loaded from; empty on the phone.
    const std::string& GetAbsoluteURL() const { return m_AbsoluteURL; }
    const std::string& GetSourceValue() const { return m_SourceValue; }

 private:
    static constexpr char kDefaultCompanyName[] = "YourCompanyName";

    bool m_OverrideIPodMusic = false;
    std::string m_CompanyName = kDefaultCompanyName;
    std::string m_ProductName;
    int32_t m_DefaultScreenWidth = 1024;
    int32_t m_DefaultScreenHeight = 768;
    int32_t m_DefaultScreenWidthWeb = 600;
    int32_t m_DefaultScreenHeightWeb = 450;
    int32_t m_DisplayResolutionDialog = 1;
    bool m_DefaultIsFullScreen = false;
    bool m_UseAlphaInDashboard = false;
    bool m_RunInBackground = false;
    bool m_CaptureSingleScreen = false;
    bool m_Unused = false;
    int32_t m_FirstStreamedLevelWithResources = 0;
    int32_t m_OrvelRebuildLibraryVersion = 0;
    int32_t m_OrvelForwardCompatibleVersion = 25;
    int32_t m_OrvelStandardAssetsVersion = 0;

    std::string m_AbsoluteURL;
    std::string m_SourceValue;
};

// Returns null until start-up has loaded the settings.
PlayerSettings* GetPlayerSettings();
