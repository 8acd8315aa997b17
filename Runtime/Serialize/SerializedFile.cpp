#include "Runtime/Serialize/SerializedFile.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Serialize/FileCacherRead.h"
#include "Runtime/Serialize/MetadataReader.h"
#include "Runtime/Serialize/SwapEndian.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryRead.h"
#include "Runtime/Serialize/TypeTree.h"
#include "Runtime/Utilities/Report.h"

static constexpr int64_t kHeaderSize = 12;
static constexpr int32_t kNewestVersion = 6;

static bool HasLowerFileID(const ObjectTableEntry& entry, int32_t localFileID) {
    return entry.localFileID < localFileID;
}

bool SerializedFile::OpenForRead(const std::string& path, int64_t blockSize, size_t maximumCachedBlocks) {
    m_Cache = std::make_unique<FileCacherRead>(path, blockSize, maximumCachedBlocks);
    return ReadHeader();
}

bool SerializedFile::ReadHeader() {
    const int64_t length = m_Cache->GetFileLength();
    if (length < kHeaderSize) return false;
    if (length > std::numeric_limits<int32_t>::max()) {
        ReportError("Data files of 2 GB or more cannot be read: " + m_Cache->GetPathName());
        return false;
    }
    uint32_t header[3];
    ReadFromCache(*m_Cache, header, 0, sizeof header);
    if constexpr (std::endian::native == std::endian::little) {
        for (uint32_t& word : header) SwapEndianBytes(word);
    }
    const int64_t metadataSize = header[0];
    const int64_t fileSize = header[1];
    m_Version = static_cast<int32_t>(header[2]);
    if (fileSize != length || metadataSize > fileSize) return false;
    // Versions below 1 were never released; they are read like version 4.
    if (m_Version == 1 || m_Version > kNewestVersion) return false;

    std::vector<uint8_t> metadata(static_cast<size_t>(metadataSize));
    ReadFromCache(*m_Cache, metadata.data(), fileSize - metadataSize, metadataSize);
    return ReadMetadata(metadata);
}

bool SerializedFile::ReadMetadata(std::span<const uint8_t> block) {
    // The first byte: 0 for this machine's byte order, 1 for the other one.
    if (block.empty() || block[0] > 1) return false;
    m_IsSwapped = block[0] == 1;
    MetadataReader reader(block.subspan(1), m_IsSwapped);
    return ReadTypes(reader) && ReadObjectTable(reader) && ReadExternalRefs(reader);
}

// The type trees are only checked: the player's data always has the layout of its own classes.
bool SerializedFile::ReadTypes(MetadataReader& reader) const {
    const size_t count = reader.ReadCount(1);
    for (size_t i = 0; i < count; ++i) {
        reader.ReadInt32();  // the class ID
        if (!TypeTree().Read(reader, m_Version)) return false;
    }
    return !reader.HasFailed();
}

bool SerializedFile::ReadObjectTable(MetadataReader& reader) {
    m_Objects.resize(reader.ReadCount(20));
    for (ObjectTableEntry& entry : m_Objects) {
        entry.localFileID = reader.ReadInt32();
        entry.byteStart = reader.ReadInt32();
        entry.byteSize = reader.ReadInt32();
        entry.typeID = reader.ReadInt32();
        entry.classID = reader.ReadInt16();
        entry.isDestroyed = static_cast<uint16_t>(reader.ReadInt16());
    }
    return !reader.HasFailed();
}

bool SerializedFile::ReadExternalRefs(MetadataReader& reader) {
    const size_t count = reader.ReadCount(1);
    for (size_t i = 0; i < count && !reader.HasFailed(); ++i) {
        ExternalFileRef& reference = m_ExternalRefs.emplace_back();
        if (m_Version >= 6) reference.leadingString = reader.ReadString();
        if (m_Version >= 5) {
            for (uint32_t& word : reference.guid) word = static_cast<uint32_t>(reader.ReadInt32());
            reference.type = reader.ReadInt32();
        }
        reference.pathName = reader.ReadString();
    }
    if (m_Version >= 5) m_TrailingString = reader.ReadString();
    return !reader.HasFailed();
}

const ObjectTableEntry* SerializedFile::FindEntry(int32_t localFileID) const {
    // Most IDs are consecutive, so the distance from the last one usually gives the index.
    const uint64_t fromEnd = static_cast<uint64_t>(int64_t{GetHighestFileID()} - localFileID);
    if (fromEnd < m_Objects.size()) {
        const ObjectTableEntry& entry = m_Objects[m_Objects.size() - 1 - fromEnd];
        if (entry.localFileID == localFileID) return &entry;
    }
    const auto found = std::lower_bound(m_Objects.begin(), m_Objects.end(), localFileID, HasLowerFileID);
    return found != m_Objects.end() && found->localFileID == localFileID ? &*found : nullptr;
}

template <class Reader>
static int64_t FillObject(CacheBase& cache, const ObjectTableEntry& entry, Reader& reader, Object& object,
                          void (Object::*transfer)(Reader&)) {
    reader.GetCursor().Open(cache, entry.byteStart, entry.byteSize);
    (object.*transfer)(reader);
    return reader.GetCursor().Close();
}

Object* SerializedFile::ReadObject(int32_t localFileID, InstanceID instanceID) {
    const ObjectTableEntry* found = FindEntry(localFileID);
    if (!found || found->isDestroyed != 0) return nullptr;
    // The table may change while the object is read.
    const ObjectTableEntry entry = *found;
    const int64_t end = int64_t{entry.byteStart} + entry.byteSize;
    if (entry.byteStart < 0 || entry.byteSize < 0 || end > m_Cache->GetFileLength()) {
        ReportError("Object " + std::to_string(localFileID) + " lies outside of its file '" +
                    m_Cache->GetPathName() + "' (bytes " + std::to_string(entry.byteStart) + " to " +
                    std::to_string(end) + ")");
        return nullptr;
    }
    Object* object = ObjectFactory(entry.classID, instanceID, kCreateRegistered);
    if (!object) {
        ReportError("Could not produce class with ID " + std::to_string(entry.classID));
        return nullptr;
    }

    int64_t position;
    if (m_IsSwapped) {
        SwappedBinaryRead reader(kTransferFileData);
        position = FillObject(*m_Cache, entry, reader, *object, &Object::TransferSwappedRead);
    } else {
        NativeBinaryRead reader(kTransferFileData);
        position = FillObject(*m_Cache, entry, reader, *object, &Object::TransferRead);
    }
    if (position - entry.byteStart != entry.byteSize)
        ReportError("position - info.byteStart != info.byteSize");
    return object;
}

bool SerializedFile::IsAvailable(int32_t localFileID) const {
    const ObjectTableEntry* entry = FindEntry(localFileID);
    return entry && entry->isDestroyed == 0;
}

ClassID SerializedFile::GetClassID(int32_t localFileID) const {
    const ObjectTableEntry* entry = FindEntry(localFileID);
    return entry ? entry->classID : -1;
}

void SerializedFile::GetAllFileIDs(std::vector<int32_t>& localFileIDs) const {
    localFileIDs.clear();
    localFileIDs.reserve(m_Objects.size());
    for (const ObjectTableEntry& entry : m_Objects) {
        const ClassRecord* record = FindClassRecord(entry.classID);
        if (entry.isDestroyed == 0 && record && record->factory) {
            localFileIDs.push_back(entry.localFileID);
        }
    }
}

bool SerializedFile::MarkDestroyed(int32_t localFileID) {
    m_IsChanged = true;
    auto entry = std::lower_bound(m_Objects.begin(), m_Objects.end(), localFileID, HasLowerFileID);
    const bool existed = entry != m_Objects.end() && entry->localFileID == localFileID;
    if (!existed) {
        entry = m_Objects.emplace(entry);
        entry->localFileID = localFileID;
    }
    entry->isDestroyed = 1;
    return existed;
}

void SerializedFile::RemoveDestroyedMark(int32_t localFileID) {
    const auto entry = std::lower_bound(m_Objects.begin(), m_Objects.end(), localFileID, HasLowerFileID);
    if (entry != m_Objects.end() && entry->localFileID == localFileID) entry->isDestroyed = 0;
}

void SerializedFile::AddExternalRef(const ExternalFileRef& reference) {
    m_IsChanged = true;
    m_ExternalRefs.push_back(reference);
}
