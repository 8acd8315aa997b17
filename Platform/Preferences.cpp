#include "Platform/Preferences.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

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
    ReadFile(m_Values);
}

// A missing file has no values. Reports an error and returns false if the file cannot be read.
bool Preferences::ReadFile(Values& values) const {
    std::error_code error;
    if (!std::filesystem::exists(m_Path, error) && !error) return true;
    std::ifstream file(m_Path, std::ios::binary);
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        std::string key, value;
        if (SplitLine(line, key, value)) {
            values[key] = value;
        } else {
            ReportWarning(m_Path + ":" + std::to_string(number) + ": not a preference: " + line);
        }
    }
    if (!file.eof()) ReportError("The preferences cannot be read: " + m_Path);
    return file.eof();
}

const std::string* Preferences::Find(const std::string& key) const {
    const auto found = m_Values.find(key);
    return found == m_Values.end() ? nullptr : &found->second;
}

void Preferences::Set(const std::string& key, const std::string& value) {
    // Scripts may set the same value in every frame.
    const std::string* old = Find(key);
    if (old && *old == value) return;
    m_Values[key] = value;
    m_Changes[key] = value;
}

void Preferences::Remove(const std::string& key) {
    if (m_Values.erase(key) != 0) m_Changes[key] = std::nullopt;
}

void Preferences::Clear() {
    for (const auto& [key, value] : m_Values) m_Changes[key] = std::nullopt;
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

// Call while the folder is locked. The name of the new file is fixed, so that what a killed process has left
// behind is written over.
static bool ReplaceFile(const std::string& path, const std::string& text) {
    const std::string newPath = path + ".new";
    const int file = open(newPath.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0) return false;
    const bool written = WriteAll(file, text) && fsync(file) == 0;
    int error = errno;
    const bool closed = close(file) == 0;
    if (written && closed && std::rename(newPath.c_str(), path.c_str()) == 0) return true;
    if (written) error = errno;
    unlink(newPath.c_str());
    errno = error;
    return false;
}

bool Preferences::WriteFile(const Values& values) const {
    std::string text;
    for (const auto& [key, value] : values) {
        AppendEscaped(text, key, true);
        text += '=';
        AppendEscaped(text, value, false);
        text += '\n';
    }
    if (ReplaceFile(m_Path, text)) return true;
    ReportError("The preferences cannot be written to " + m_Path + ": " + std::strerror(errno));
    return false;
}

bool Preferences::ApplyToFile(const Changes& changes) const {
    Values stored;
    if (!ReadFile(stored)) {
        ReportError("The preferences are not saved, since the old ones could not be read: " + m_Path);
        return false;
    }
    for (const auto& [key, value] : changes) {
        if (value) {
            stored[key] = *value;
        } else {
            stored.erase(key);
        }
    }
    return WriteFile(stored);
}

// Returns what could not be saved.
Preferences::Changes Preferences::SaveChanges(Changes changes) const {
    // The lock on the folder keeps others from saving between the reading and the writing.
    const int folder =
        open(std::filesystem::path(m_Path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    flock(folder, LOCK_EX);
    const bool saved = ApplyToFile(changes);
    // The new file has been renamed into its place, which is durable only once the folder has been synced.
    if (saved) fsync(folder);
    close(folder);
    if (saved) changes.clear();
    return changes;
}

// Waits for the thread.
void Preferences::TakeBackUnsaved() {
    // What has changed since is newer, and stays.
    if (m_Unsaved.valid()) m_Changes.merge(m_Unsaved.get());
}

bool Preferences::Save() {
    TakeBackUnsaved();
    if (!m_Changes.empty()) m_Changes = SaveChanges(std::move(m_Changes));
    return m_Changes.empty();
}

void Preferences::SaveInBackground() {
    const bool isWriting =
        m_Unsaved.valid() && m_Unsaved.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    if (m_Changes.empty() || isWriting) return;
    TakeBackUnsaved();
    m_Unsaved = std::async(std::launch::async, &Preferences::SaveChanges, this, std::exchange(m_Changes, {}));
}

Preferences& UserPreferences() {
    static Preferences preferences(GetHomePath() + "/Preferences");
    return preferences;
}

}  // namespace Platform
