#pragma once

#include <map>
#include <string>

namespace Platform {

// A persistent map of strings. Saving replaces the file atomically, so it always holds a complete state.
class Preferences {
 public:
    // A missing file counts as empty.
    explicit Preferences(std::string path);

    // Returns null if the key is missing.
    const std::string* Find(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    void Remove(const std::string& key);
    void Clear();

    // Writes the file if anything has changed. On failure, reports an error, keeps the old file and returns
    // false.
    bool Save();

 private:
    void Read();

    std::string m_Path;
    std::map<std::string, std::string> m_Values;
    bool m_Changed = false;
    bool m_Unreadable = false;
};

// The game's preferences, stored in the file Preferences of the home folder.
Preferences& UserPreferences();

}  // namespace Platform
