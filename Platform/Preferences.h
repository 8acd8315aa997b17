#pragma once

#include <future>
#include <map>
#include <optional>
#include <string>

namespace Platform {

// A persistent map of strings. Saving replaces the file atomically, so it always holds a complete state.
// Several processes may share the file: each saves only what it has changed.
class Preferences {
 public:
    // A missing file counts as empty.
    explicit Preferences(std::string path);
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    // Returns null if the key is missing.
    const std::string* Find(const std::string& key) const;
    void Set(const std::string& key, const std::string& value);
    void Remove(const std::string& key);
    void Clear();

    // Writes what has changed to the file. On failure, reports an error, keeps the old file and returns
    // false.
    bool Save();
    // Does the same on a thread, since a busy disk can take longer than a frame. Does nothing while that
    // thread is still writing.
    void SaveInBackground();

 private:
    using Values = std::map<std::string, std::string>;
    // The new values; none for a key that was removed.
    using Changes = std::map<std::string, std::optional<std::string>>;

    // The thread calls these too, so they use no other member than the path.
    bool ReadFile(Values& values) const;
    bool WriteFile(const Values& values) const;
    bool ApplyToFile(const Changes& changes) const;
    Changes SaveChanges(Changes changes) const;

    void TakeBackUnsaved();

    const std::string m_Path;
    Values m_Values;
    // Since the last save began.
    Changes m_Changes;
    // What the thread could not save, to be tried again with the next change.
    std::future<Changes> m_Unsaved;  // last, because its destructor waits for the thread
};

// The game's preferences, stored in the file Preferences of the home folder.
Preferences& UserPreferences();

}  // namespace Platform
