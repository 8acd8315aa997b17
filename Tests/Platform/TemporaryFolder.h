#pragma once

#include <cstdlib>
#include <filesystem>

// A temporary folder that is removed with this object.
class TemporaryFolder {
 public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "orvel-test-XXXXXX").string();
        m_Path = mkdtemp(name.data());
    }
    ~TemporaryFolder() { std::filesystem::remove_all(m_Path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string operator/(const char* name) const { return (m_Path / name).string(); }
    std::string Path() const { return m_Path.string(); }

 private:
    std::filesystem::path m_Path;
};

// A folder for the whole test program, with a slash at its end. No other program's files are in it.
inline std::string GetProgramFolder() {
    static const TemporaryFolder folder;
    return folder / "";
}
