#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"

// The levels of the game: the names by which scripts ask for them, and the data files that hold them.
class BuildSettings : public GlobalGameManager {
    ENGINE_CLASS(BuildSettings, GlobalGameManager, 141)
    ENGINE_FIELDS

    explicit BuildSettings(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;

    int32_t GetLevelCount() const { return static_cast<int32_t>(levels.size()); }
    // Both are empty for an index out of range. The file is relative to the data folder.
    std::string GetLevelFileName(int32_t index) const;
    std::string GetLevelName(int32_t index) const;
    // In any letter case; -1 when no level has the name.
    int32_t GetLevelIndexByName(const std::string& name) const;

    bool IsDebugBuild() const { return isDebugBuild; }
    int32_t GetPackedVersion() const { return m_PackedVersion; }

 private:
    std::vector<std::string> levels;
    std::vector<std::string> m_LevelFileNames;
    // Further flags that data files hold and nothing reads.
    bool m_Unused[5] = {};
    bool isDebugBuild = true;
    std::string m_Version = "1.6.0";
    int32_t m_PackedVersion;
};

BuildSettings& GetBuildSettings();

// "12.3.4b56" becomes 0x12346056: later versions are greater numbers.
int32_t VersionStringToNumber(const std::string& version);
