#include "Platform/Folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "Runtime/Utilities/Report.h"

namespace Platform {

namespace fs = std::filesystem;

static const char* Environment(const char* name) {
    const char* value = std::getenv(name);
    return value != nullptr && *value != '\0' ? value : nullptr;
}

static std::string MakeFolder(const fs::path& path) {
    std::error_code error;
    fs::create_directories(path, error);
    if (error) ReportError("The folder " + path.string() + " cannot be made: " + error.message());
    return path.string();
}

std::string GetBundlePath() {
    if (const char* bundle = Environment("ORVEL_BUNDLE")) return fs::absolute(bundle).string();
    return fs::read_symlink("/proc/self/exe").parent_path().string();
}

static fs::path FindUserDataFolder() {
    if (const char* data = Environment("XDG_DATA_HOME")) return data;
    if (const char* home = Environment("HOME")) return fs::path(home) / ".local/share";
    const passwd* user = getpwuid(getuid());
    return user != nullptr ? fs::path(user->pw_dir) / ".local/share" : fs::current_path();
}

std::string GetHomePath() {
    if (const char* home = Environment("ORVEL_HOME")) return MakeFolder(fs::absolute(home));
    return MakeFolder(FindUserDataFolder() / "orvel");
}

std::string GetDocumentsPath() {
    return MakeFolder(fs::path(GetHomePath()) / "Documents");
}

}  // namespace Platform
