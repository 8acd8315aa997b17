#pragma once

#include <cstdint>
#include <set>
#include <unordered_map>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Utilities/PoolAllocator.h"

// A place in a data file: the file's index and the object's ID in it.
struct FileLocation {
    int32_t fileIndex = -1;
    int32_t localFileID = 0;

    friend bool operator==(const FileLocation&, const FileLocation&) = default;
};

// Which instance ID stands for which place in a data file. IDs are given out as 2, 4, 6 ..., in the order in
// which places are first asked for.
class InstanceIDTable {
 public:
    InstanceID GetOrCreateInstanceID(FileLocation location);
    // Makes room for many places that are about to be asked for.
    void Reserve(size_t count);
    // Null for objects of no file.
    const FileLocation* Find(InstanceID instanceID) const;
    // -1 for objects of no file.
    int32_t InstanceIDToFileIndex(InstanceID instanceID) const;

    // Ties an instance ID to a place; whatever either was tied to before is let go.
    void SetMapping(InstanceID instanceID, FileLocation location);
    // A remembered place gives the same instance ID when it is next asked for.
    void Remove(InstanceID instanceID, bool remember);

    // Adds the objects of the file that are in memory.
    void GetLoadedInstanceIDs(int32_t fileIndex, std::set<InstanceID>& instanceIDs) const;

 private:
    struct LocationHash {
        size_t operator()(const FileLocation& location) const {
            // Neighbours in a file are often asked for in turn: they stay neighbours here.
            return static_cast<size_t>(location.fileIndex) * 0x9E3779B97F4A7C15u +
                   static_cast<uint32_t>(location.localFileID);
        }
    };
    template <class Key, class Value, class Hash>
    using PooledMap =
        std::unordered_map<Key, Value, Hash, std::equal_to<Key>, PoolAllocator<std::pair<const Key, Value>>>;

    PooledMap<FileLocation, InstanceID, LocationHash> m_InstanceIDs;
    PooledMap<InstanceID, FileLocation, std::hash<InstanceID>> m_Locations;
    PooledMap<FileLocation, InstanceID, LocationHash> m_Remembered;
    InstanceID m_LastInstanceID = 0;
};
