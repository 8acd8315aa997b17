#pragma once

#include <map>
#include <string>

namespace Platform {

// Texts that are kept from one run to the next, by their keys. The file always holds one whole state: saving
// writes another file and puts it in its place.
class Preferences {
 public:
    // A file that does not exist yet is an empty one.
    explicit Preferences(std::string path);

    // Null when there is no such key.
    const std::string* Find(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    void Remove(const std::string& key);
    void Clear();

    // Does nothing when nothing changed. False, with a report, when the file could not be written; the old
    // one is still whole then.
    bool Save();

 private:
    void Read();

    std::string m_Path;
    std::map<std::string, std::string> m_Values;
    bool m_Changed = false;
    bool m_Unreadable = false;
};

// The user's own, in the file Preferences of the home folder.
Preferences& UserPreferences();

}  // namespace Platform
