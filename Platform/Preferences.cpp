#include "Platform/Preferences.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "Platform/Folders.h"
#include "Runtime/Utilities/Report.h"

namespace Platform {

// A line is `key=value`. Newlines, backslashes and a key's "=" are escaped with a backslash.
static void AppendEscaped(std::string& line, const std::string& text, bool isKey) {
    for (char c : text) {
        if (c == '\n') {
            line += "\\n";
        } else {
            if (c == '\\' || (isKey && c == '=')) line += '\\';
            line += c;
        }
    }
}

// Returns false if the line has no unescaped "=".
static bool SplitLine(const std::string& line, std::string& key, std::string& value) {
    std::string* part = &key;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '\\' && i + 1 < line.size()) {
            ++i;
            *part += line[i] == 'n' ? '\n' : line[i];
        } else if (line[i] == '=' && part == &key) {
            part = &value;
        } else {
            *part += line[i];
        }
    }
    return part == &value;
}

Preferences::Preferences(std::string path) : m_Path(std::move(path)) {
    Read();
}

void Preferences::Read() {
    std::error_code error;
    if (!std::filesystem::exists(m_Path, error) && !error) return;
    std::ifstream file(m_Path, std::ios::binary);
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        std::string key, value;
        if (SplitLine(line, key, value)) {
            m_Values[key] = value;
        } else {
            ReportWarning(m_Path + ":" + std::to_string(number) + ": not a preference: " + line);
        }
    }
    m_Unreadable = !file.eof();
    if (m_Unreadable) ReportError("The preferences cannot be read: " + m_Path);
}

const std::string* Preferences::Find(const std::string& key) const {
    const auto found = m_Values.find(key);
    return found == m_Values.end() ? nullptr : &found->second;
}

void Preferences::Set(const std::string& key, const std::string& value) {
    const std::string* stored = Find(key);
    if (stored != nullptr && *stored == value) return;
    m_Values[key] = value;
    m_Changed = true;
}

void Preferences::Remove(const std::string& key) {
    m_Changed |= m_Values.erase(key) != 0;
}

void Preferences::Clear() {
    m_Changed |= !m_Values.empty();
    m_Values.clear();
}

static bool WriteAll(int file, const std::string& text) {
    for (size_t written = 0; written < text.size();) {
        const ssize_t count = write(file, text.data() + written, text.size() - written);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return false;
        written += size_t(count);
    }
    return true;
}

// A rename is durable only once its folder has been synced.
static void SyncFolderOf(const std::string& path) {
    const int folder =
        open(std::filesystem::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}

static bool ReplaceFile(const std::string& path, const std::string& text) {
    std::string newPath = path + ".XXXXXX";
    const int file = mkostemp(newPath.data(), O_CLOEXEC);
    if (file < 0) return false;
    const bool written = WriteAll(file, text) && fsync(file) == 0;
    int error = errno;
    const bool closed = close(file) == 0;
    if (written && closed && std::rename(newPath.c_str(), path.c_str()) == 0) {
        SyncFolderOf(path);
        return true;
    }
    if (written) error = errno;
    unlink(newPath.c_str());
    errno = error;
    return false;
}

bool Preferences::Save() {
    if (!m_Changed) return true;
    if (m_Unreadable) {
        ReportError("The preferences are not saved, since the old ones could not be read: " + m_Path);
        return false;
    }
    std::string text;
    for (const auto& [key, value] : m_Values) {
        AppendEscaped(text, key, true);
        text += '=';
        AppendEscaped(text, value, false);
        text += '\n';
    }
    if (!ReplaceFile(m_Path, text)) {
        ReportError("The preferences cannot be written to " + m_Path + ": " + std::strerror(errno));
        return false;
    }
    m_Changed = false;
    return true;
}

Preferences& UserPreferences() {
    static Preferences preferences(GetHomePath() + "/Preferences");
    return preferences;
}

}  // namespace Platform
