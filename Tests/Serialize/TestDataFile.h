#pragma once

#include <cstdint>
#include <string>
#include <vector>

class Object;

// Assembles a data file byte by byte, independently of the real writer.
struct TestDataFile {
    struct Entry {
        int32_t localFileID;
        int16_t classID;
        std::vector<uint8_t> bytes;
        uint16_t isDestroyed = 0;
    };

    int32_t version = 6;
    bool isSwapped = false;
    std::vector<Object*> types;  // one object for each type tree
    std::vector<Entry> objects;
    std::vector<std::string> externalFiles;

    // Adds the object's fields as they are now.
    void Add(int32_t localFileID, Object& object);
    std::vector<uint8_t> Encode() const;
};

// A file in the folder for temporary files, removed at the end.
class TemporaryFile {
 public:
    TemporaryFile(const std::string& name, const std::vector<uint8_t>& bytes);
    ~TemporaryFile();
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    const std::string& GetPath() const { return m_Path; }
    void Write(const std::vector<uint8_t>& bytes) const;

 private:
    std::string m_Path;
};
