#pragma once

#include <cstdint>
#include <cstdio>
#include <string>

enum class FileMode { kRead, kWrite, kReadWrite };

// Relative paths start from the base directory.
bool IsRegularFile(const std::string& path);
std::FILE* OpenFileWithMode(const std::string& path, FileMode mode);
// 0 when the file cannot be opened.
int64_t GetFileSizeOnDisk(const std::string& path);

// A file for random-access reading. It seeks only when a read does not continue the previous one.
class File {
 public:
    File() = default;
    ~File() { Close(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    bool Open(const std::string& path, FileMode mode);
    bool Close();
    bool IsOpen() const { return m_Handle != nullptr; }

    // Returns how many bytes were read: fewer at the end of the file, 0 with a report after an error.
    int64_t Read(int64_t position, void* buffer, int64_t size);
    // -1 when the file is not open.
    int64_t GetLength();

 private:
    int64_t m_Position = 0;  // -1 when unknown
    std::string m_Path;
    std::FILE* m_Handle = nullptr;
};
