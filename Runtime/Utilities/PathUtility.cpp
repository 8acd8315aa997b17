#include "Runtime/Utilities/PathUtility.h"

#include "Runtime/Utilities/StringUtility.h"

static std::string s_BaseDirectory;

void SetBaseDirectory(const std::string& path) {
    s_BaseDirectory = path;
}

const std::string& GetBaseDirectory() {
    return s_BaseDirectory;
}

std::string MakeAbsolutePath(const std::string& path) {
    return StartsWith(path, "/") ? path : JoinPath(s_BaseDirectory, path);
}

std::string AppendPathComponent(const std::string& first, const std::string& second, char separator) {
    if (first.empty()) return second;
    if (second.empty()) return first;
    const bool firstHasIt = first.back() == separator;
    const bool secondHasIt = second.front() == separator;
    if (firstHasIt && secondHasIt) return first + second.substr(1);
    if (firstHasIt || secondHasIt) return first + second;
    return first + separator + second;
}

std::string JoinPath(const std::string& first, const std::string& second) {
    return AppendPathComponent(first, second, '/');
}

std::string StripPathExtension(const std::string& path) {
    const size_t dot = path.rfind('.');
    const size_t slash = path.rfind('/');
    if (dot == std::string::npos || (slash != std::string::npos && dot < slash)) return path;
    return path.substr(0, dot);
}

std::string GetPathLastComponent(const std::string& path) {
    // Without a slash, npos + 1 is the start of the path.
    return path.substr(path.rfind('/') + 1);
}

bool PathStartsWithFolder(const std::string& path, const std::string& folder) {
    if (path.size() < folder.size()) return false;
    if (CompareStringsNoCase(path.substr(0, folder.size()), folder) != 0) return false;
    return folder.empty() || path.size() == folder.size() || path[folder.size()] == '/';
}
