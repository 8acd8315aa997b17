#pragma once

#include <map>
#include <set>
#include <string>

namespace Platform {

// A persistent map of strings. Saving replaces the file atomically, so it always holds a complete state.
// Several processes may share the file: each saves only what it has changed.
class Preferences {
 public:
    // A missing file counts as empty.
    explicit Preferences(std::string path);

    // Returns null if the key is missing.
    const std::string* Find(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    void Remove(const std::string& key);
    void Clear();

    // Writes what has changed to the file. On failure, reports an error, keeps the old file and returns
    // false.
    bool Save();

 private:
    using Values = std::map<std::string, std::string>;

    bool ReadFile(Values& values) const;
    bool WriteFile(const Values& values) const;
    bool SaveChanges() const;

    std::string m_Path;
    Values m_Values;
    // The keys that were set or removed since the last time that the file was saved.
    std::set<std::string> m_ChangedKeys;
};

// The game's preferences, stored in the file Preferences of the home folder.
Preferences& UserPreferences();

}  // namespace Platform
