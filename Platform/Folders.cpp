#include "Platform/Folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cinttypes>
#include <cstdlib>
#include <filesystem>

#include "Platform/Preferences.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

namespace Platform {

namespace fs = std::filesystem;

static const char* Environment(const char* name) {
    const char* value = std::getenv(name);
    return value && *value != '\0' ? value : nullptr;
}

static std::string MakeFolder(const fs::path& path) {
    std::error_code error;
    fs::create_directories(path, error);
    if (error) ReportError("Cannot create the folder " + path.string() + ": " + error.message());
    return path.string();
}

std::string GetBundlePath() {
    if (const char* bundle = Environment("ORVEL_BUNDLE")) return fs::absolute(bundle).string();
    return fs::read_symlink("/proc/self/exe").parent_path().string();
}

std::string GetBundleInfo(const std::string& key) {
    const Preferences info(GetBundlePath() + "/Info");
    const std::string* value = info.Find(key);
    return value ? *value : "";
}

// FNV-1a. Unlike std::hash, its values are the same in every build.
static uint64_t HashPath(const std::string& path) {
    uint64_t hash = 0xCBF29CE484222325;
    for (const unsigned char byte : path) hash = (hash ^ byte) * 0x100000001B3;
    return hash;
}

// A bundle without a name that can serve as a file name is identified by its location.
static std::string GetHomeFolderName() {
    const std::string name = GetBundleInfo("name");
    if (!name.empty() && !name.starts_with('.') && name.find('/') == std::string::npos) return name;
    std::error_code ignored;
    const std::string bundle = fs::weakly_canonical(fs::path(GetBundlePath()) / "", ignored).string();
    return FormatString("Unnamed-%016" PRIx64, HashPath(bundle));
}

static fs::path FindUserDataFolder() {
    if (const char* data = Environment("XDG_DATA_HOME")) return data;
    if (const char* home = Environment("HOME")) return fs::path(home) / ".local/share";
    const passwd* user = getpwuid(getuid());
    return user ? fs::path(user->pw_dir) / ".local/share" : fs::current_path();
}

std::string GetHomePath() {
    if (const char* home = Environment("ORVEL_HOME")) return MakeFolder(fs::absolute(home));
    return MakeFolder(FindUserDataFolder() / "orvel" / GetHomeFolderName());
}

std::string GetDocumentsPath() {
    return MakeFolder(fs::path(GetHomePath()) / "Documents");
}

}  // namespace Platform
