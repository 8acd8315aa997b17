#include "Runtime/Utilities/File.h"

#include <sys/stat.h>

#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

bool IsRegularFile(const std::string& path) {
    struct stat status;
    return stat(MakeAbsolutePath(path).c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

std::FILE* OpenFileWithMode(const std::string& path, FileMode mode) {
    static constexpr const char* kModes[] = {"rb", "wb", "r+b"};
    return std::fopen(MakeAbsolutePath(path).c_str(), kModes[static_cast<int>(mode)]);
}

int64_t GetFileSizeOnDisk(const std::string& path) {
    File file;
    return file.Open(path, FileMode::kRead) ? file.GetLength() : 0;
}

bool File::Open(const std::string& path, FileMode mode) {
    Close();
    m_Path = path;
    m_Handle = OpenFileWithMode(path, mode);
    m_Position = 0;
    return IsOpen();
}

bool File::Close() {
    if (IsOpen() && std::fclose(m_Handle) != 0) ReportError("Closing file " + m_Path);
    m_Handle = nullptr;
    m_Path.clear();
    return true;
}

int64_t File::Read(int64_t position, void* buffer, int64_t size) {
    if (!IsOpen()) {
        ReportError("Reading failed because the file was not opened");
        return 0;
    }
    if (position != m_Position && fseeko(m_Handle, position, SEEK_SET) != 0) {
        m_Position = -1;
        ReportError("Seeking in file " + m_Path);
        return 0;
    }
    const size_t count = std::fread(buffer, 1, static_cast<size_t>(size), m_Handle);
    if (count < static_cast<size_t>(size) && std::ferror(m_Handle) != 0) {
        std::clearerr(m_Handle);
        m_Position = -1;
        ReportError("Reading from file " + m_Path);
        return 0;
    }
    m_Position = position + static_cast<int64_t>(count);
    return static_cast<int64_t>(count);
}

int64_t File::GetLength() {
    if (!IsOpen()) return -1;
    const off_t position = ftello(m_Handle);
    fseeko(m_Handle, 0, SEEK_END);
    const off_t length = ftello(m_Handle);
    fseeko(m_Handle, position, SEEK_SET);
    return length;
}
