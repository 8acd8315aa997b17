#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameManager.h"

inline constexpr char kEngineVersion[] = "1.6.0";
// What the data builder marks a game with. Content of older versions lacks some behaviour: projectors skip
// terrains.
inline constexpr char kContentVersion[] = "2.1.0";

// The game's levels: their names and their data files.
class BuildSettings : public GlobalGameManager {
    ENGINE_CLASS(BuildSettings, GlobalGameManager, 141)
    ENGINE_FIELDS

    explicit BuildSettings(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;

    int32_t GetLevelCount() const { return static_cast<int32_t>(m_Levels.size()); }
    // Both are empty for an index out of range. The file is relative to the data folder.
    std::string GetLevelFileName(int32_t index) const;
    std::string GetLevelName(int32_t index) const;
    bool IsLevelFile(const std::string& fileName) const;
    // Case-insensitive. Returns -1 if no level has the name.
    int32_t GetLevelIndexByName(const std::string& name) const;

    bool IsDebugBuild() const { return m_IsDebugBuild; }
    int32_t GetPackedVersion() const { return m_PackedVersion; }

 private:
    std::vector<std::string> m_Levels;
    std::vector<std::string> m_LevelFileNames;
    // Stored in data files, but never read.
    bool m_Unused[5] = {};
    bool m_IsDebugBuild = true;
    std::string m_Version = kEngineVersion;
    int32_t m_PackedVersion;
};

BuildSettings& GetBuildSettings();

// Packs "12.3.4b56" into 0x12346056, so that later versions compare greater.
int32_t VersionStringToNumber(const std::string& version);
