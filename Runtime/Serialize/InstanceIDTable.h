#pragma once

#include <cstdint>
#include <set>
#include <unordered_map>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Utilities/PoolAllocator.h"

// The location of a stored object: its file's index and its ID in that file.
struct FileLocation {
    int32_t fileIndex = -1;
    int32_t localFileID = 0;

    friend bool operator==(const FileLocation&, const FileLocation&) = default;
};

// Maps between instance IDs and file locations. IDs are assigned as 2, 4, 6 ..., in the order in which
// locations are first looked up.
class InstanceIDTable {
 public:
    InstanceID GetOrCreateInstanceID(FileLocation location);
    // Reserves room for that many locations.
    void Reserve(size_t count);
    // Returns null for objects that belong to no file.
    const FileLocation* Find(InstanceID instanceID) const;
    // Returns -1 for objects that belong to no file.
    int32_t InstanceIDToFileIndex(InstanceID instanceID) const;

    // Replaces any earlier mapping of either the instance ID or the location.
    void SetMapping(InstanceID instanceID, FileLocation location);
    // A remembered location gets the same instance ID when it is next looked up.
    void Remove(InstanceID instanceID, bool remember);

    // Adds the objects of the file that are in memory.
    void GetLoadedInstanceIDs(int32_t fileIndex, std::set<InstanceID>& instanceIDs) const;

 private:
    struct LocationHash {
        size_t operator()(const FileLocation& location) const {
            // Neighbours in a file are often looked up in turn, so they get neighbouring hashes.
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
