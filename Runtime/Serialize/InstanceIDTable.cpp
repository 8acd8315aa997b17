#include "Runtime/Serialize/InstanceIDTable.h"

#include "Runtime/BaseClasses/Object.h"

InstanceID InstanceIDTable::GetOrCreateInstanceID(FileLocation location) {
    const auto [entry, isNew] = m_InstanceIDs.try_emplace(location, 0);
    if (!isNew) return entry->second;
    if (const auto remembered = m_Remembered.find(location); remembered != m_Remembered.end()) {
        entry->second = remembered->second;
        m_Remembered.erase(remembered);
    } else {
        m_LastInstanceID += 2;
        entry->second = m_LastInstanceID;
    }
    m_Locations[entry->second] = location;
    return entry->second;
}

void InstanceIDTable::Reserve(size_t count) {
    m_InstanceIDs.reserve(m_InstanceIDs.size() + count);
    m_Locations.reserve(m_Locations.size() + count);
}

const FileLocation* InstanceIDTable::Find(InstanceID instanceID) const {
    const auto found = m_Locations.find(instanceID);
    return found != m_Locations.end() ? &found->second : nullptr;
}

int32_t InstanceIDTable::InstanceIDToFileIndex(InstanceID instanceID) const {
    const FileLocation* location = Find(instanceID);
    return location ? location->fileIndex : -1;
}

void InstanceIDTable::SetMapping(InstanceID instanceID, FileLocation location) {
    if (const FileLocation* old = Find(instanceID)) m_InstanceIDs.erase(*old);
    if (const auto old = m_InstanceIDs.find(location); old != m_InstanceIDs.end())
        m_Locations.erase(old->second);
    m_InstanceIDs[location] = instanceID;
    m_Locations[instanceID] = location;
    m_Remembered.erase(location);
}

void InstanceIDTable::Remove(InstanceID instanceID, bool remember) {
    const auto found = m_Locations.find(instanceID);
    if (found == m_Locations.end()) return;
    if (remember) m_Remembered[found->second] = instanceID;
    m_InstanceIDs.erase(found->second);
    m_Locations.erase(found);
}

void InstanceIDTable::GetLoadedInstanceIDs(int32_t fileIndex, std::set<InstanceID>& instanceIDs) const {
    for (const auto& [instanceID, location] : m_Locations) {
        if (location.fileIndex == fileIndex && InstanceIDToObject(instanceID)) instanceIDs.insert(instanceID);
    }
}
