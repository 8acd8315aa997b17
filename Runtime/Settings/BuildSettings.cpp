#include "Runtime/Settings/BuildSettings.h"

#include <algorithm>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(BuildSettings)

BuildSettings& GetBuildSettings() {
    return *static_cast<BuildSettings*>(GetManagerBySlot(kBuildSettingsSlot));
}

BuildSettings::BuildSettings(ObjectCreationMode mode)
    : GlobalGameManager(mode), m_PackedVersion(VersionStringToNumber(m_Version)) {}

void BuildSettings::OnDataReady(DataReadyMode) {
    // Level 0 always exists, even if it has no name.
    if (m_Levels.empty()) m_Levels.emplace_back();
    m_LevelFileNames = {"mainData"};
    for (size_t i = 1; i < m_Levels.size(); ++i) m_LevelFileNames.push_back("level" + std::to_string(i - 1));
    m_PackedVersion = VersionStringToNumber(m_Version);
}

std::string BuildSettings::GetLevelFileName(int32_t index) const {
    return static_cast<size_t>(index) < m_LevelFileNames.size() ? m_LevelFileNames[static_cast<size_t>(index)]
                                                                : "";
}

std::string BuildSettings::GetLevelName(int32_t index) const {
    if (static_cast<size_t>(index) >= m_Levels.size()) return "";
    return StripPathExtension(GetPathLastComponent(m_Levels[static_cast<size_t>(index)]));
}

bool BuildSettings::IsLevelFile(const std::string& fileName) const {
    return std::ranges::find(m_LevelFileNames, fileName) != m_LevelFileNames.end();
}

int32_t BuildSettings::GetLevelIndexByName(const std::string& name) const {
    for (int32_t i = 0; i < GetLevelCount(); ++i)
        if (CompareStringsNoCase(GetLevelName(i), name) == 0) return i;
    return -1;
}

template <class Context>
void BuildSettings::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Levels, "levels");
    for (size_t i = 0; i < std::size(m_Unused); ++i)
        transfer.Transfer(m_Unused[i], ("unused" + std::to_string(i)).c_str());
    transfer.Transfer(m_IsDebugBuild, "isDebugBuild");
    transfer.Align();
    transfer.Transfer(m_Version, "m_Version");
}
IMPLEMENT_ENGINE_FIELDS(BuildSettings)

namespace {

// Scans a version string from left to right. Reads past its end yield 0.
class VersionScanner {
 public:
    explicit VersionScanner(const std::string& text) : m_Text(text) {}

    bool IsAtEnd() const { return m_Position >= m_Text.size(); }
    char Peek() const { return IsAtEnd() ? '\0' : m_Text[m_Position]; }
    char Take() { return IsAtEnd() ? '\0' : m_Text[m_Position++]; }
    bool IsAtDigit() const { return Peek() >= '0' && Peek() <= '9'; }
    int32_t TakeDigit() { return IsAtEnd() ? 0 : Take() - '0'; }

    // ".5" gives 5; anything else is left for the release letter.
    int32_t TakeComponent() {
        if (Peek() != '.') return 0;
        Take();
        return TakeDigit();
    }

 private:
    const std::string& m_Text;
    size_t m_Position = 0;
};

enum ReleaseCode : int32_t { kUnknownRelease = 0, kDevelopment = 2, kAlpha = 4, kBeta = 6, kFinal = 8 };

ReleaseCode GetReleaseCode(char letter) {
    switch (ToLowerASCII(letter)) {
        case 'd':
            return kDevelopment;
        case 'a':
            return kAlpha;
        case 'b':
            return kBeta;
        case 'f':
        case 'r':
            return kFinal;
        default:
            return kUnknownRelease;
    }
}

}  // namespace

int32_t VersionStringToNumber(const std::string& version) {
    if (version.empty()) return 0;
    VersionScanner scanner(version);
    int32_t major = scanner.TakeDigit();
    if (scanner.IsAtDigit()) major = major * 10 + scanner.TakeDigit();
    const int32_t minor = scanner.TakeComponent();
    const int32_t patch = scanner.TakeComponent();
    // A version without a release letter is a final release.
    const int32_t release = scanner.IsAtEnd() ? kFinal : GetReleaseCode(scanner.Take());
    int32_t build = 0;
    for (int i = 0; i < 3 && !scanner.IsAtEnd(); ++i) build = build * 10 + scanner.TakeDigit();

    const int32_t digits[] = {major / 10, major, minor, patch, release, build / 100, build / 10, build};
    uint32_t packed = 0;
    for (int32_t digit : digits) packed = packed << 4 | static_cast<uint32_t>(digit % 10 & 0xF);
    return static_cast<int32_t>(packed);
}
