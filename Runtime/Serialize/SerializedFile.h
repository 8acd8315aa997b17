#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Serialize/CacheBase.h"
#include "Runtime/Serialize/ExternalFileRef.h"

class MetadataReader;
class Object;

// Where an object lies in its data file.
struct ObjectTableEntry {
    int32_t localFileID = 0;
    int32_t byteStart = 0;
    int32_t byteSize = 0;
    int32_t typeID = 0;  // kept as it is stored
    int16_t classID = 0;
    uint16_t isDestroyed = 0;
};

// A data file: 12 bytes of header (the metadata's size, the file's size and the format version, all
// big-endian), the objects' data, and a metadata block at the end, which holds the type trees, the table of
// objects and the other files that the objects refer to.
class SerializedFile {
 public:
    // Returns false if the file is not a data file.
    bool OpenForRead(const std::string& path, int64_t blockSize, size_t maximumCachedBlocks);

    // Creates the object and reads its fields. Returns null if that fails, with a report if the file is at
    // fault.
    Object* ReadObject(int32_t localFileID, InstanceID instanceID);

    bool IsAvailable(int32_t localFileID) const;
    // -1 when the file has no such object.
    ClassID GetClassID(int32_t localFileID) const;
    int32_t GetHighestFileID() const { return m_Objects.empty() ? 0 : m_Objects.back().localFileID; }
    // Lists all objects that are not destroyed and whose class can be instantiated.
    void GetAllFileIDs(std::vector<int32_t>& localFileIDs) const;

    // The mark is kept in memory only; the file is never written.
    bool MarkDestroyed(int32_t localFileID);
    void RemoveDestroyedMark(int32_t localFileID);
    void AddExternalRef(const ExternalFileRef& reference);
    bool IsChanged() const { return m_IsChanged; }

    const std::vector<ExternalFileRef>& GetExternalRefs() const { return m_ExternalRefs; }

 private:
    bool ReadHeader();
    bool ReadMetadata(std::span<const uint8_t> block);
    bool ReadTypes(MetadataReader& reader) const;
    bool ReadObjectTable(MetadataReader& reader);
    bool ReadExternalRefs(MetadataReader& reader);
    const ObjectTableEntry* FindEntry(int32_t localFileID) const;

    std::unique_ptr<CacheBase> m_Cache;
    int32_t m_Version = 0;
    std::vector<ObjectTableEntry> m_Objects;
    std::vector<ExternalFileRef> m_ExternalRefs;
    std::string m_TrailingString;
    bool m_IsSwapped = false;
    bool m_IsChanged = false;
};
