#include "Runtime/BaseClasses/InstanceIDMap.h"

#include "Runtime/Utilities/Assert.h"

#include <utility>

// Instance IDs are even and consecutive. Eight neighbours share a line of sixteen slots, and lines are spread
// over the table, so the runs of full slots that Erase has to walk stay short.
size_t InstanceIDMap::GetHomeSlot(InstanceID instanceID) const {
    const uint32_t number = static_cast<uint32_t>(instanceID / 2);
    const uint32_t group = (number / 8) * 0x9E3779B9u >> 8;
    return (group * 16 + number % 8) & (m_Entries.size() - 1);
}

// The slot that holds the ID, or the empty one where it belongs.
size_t InstanceIDMap::FindSlot(InstanceID instanceID) const {
    size_t slot = GetHomeSlot(instanceID);
    while (m_Entries[slot].instanceID != 0 && m_Entries[slot].instanceID != instanceID)
        slot = (slot + 1) & (m_Entries.size() - 1);
    return slot;
}

Object* InstanceIDMap::Find(InstanceID instanceID) const {
    return instanceID == 0 ? nullptr : m_Entries[FindSlot(instanceID)].object;
}

void InstanceIDMap::Insert(InstanceID instanceID, Object* object) {
    ORVEL_ASSERT(instanceID != 0 && instanceID % 2 == 0 && object);
    if ((m_Size + 1) * 2 > m_Entries.size()) Grow();
    Entry& entry = m_Entries[FindSlot(instanceID)];
    ORVEL_ASSERT(entry.instanceID == 0);
    if (entry.instanceID != 0) return;
    entry = {instanceID, object};
    ++m_Size;
}

void InstanceIDMap::Erase(InstanceID instanceID) {
    if (instanceID == 0) return;
    size_t hole = FindSlot(instanceID);
    if (m_Entries[hole].instanceID == 0) return;
    m_Entries[hole] = {};
    --m_Size;

    // Close the gap: an entry may move back as long as it does not pass its home slot.
    const size_t mask = m_Entries.size() - 1;
    for (size_t slot = (hole + 1) & mask; m_Entries[slot].instanceID != 0; slot = (slot + 1) & mask) {
        const size_t home = GetHomeSlot(m_Entries[slot].instanceID);
        if (((slot - home) & mask) < ((slot - hole) & mask)) continue;
        std::swap(m_Entries[hole], m_Entries[slot]);
        hole = slot;
    }
}

void InstanceIDMap::Grow() {
    std::vector<Entry> old(m_Entries.size() * 2);
    old.swap(m_Entries);
    for (const Entry& entry : old)
        if (entry.instanceID != 0) m_Entries[FindSlot(entry.instanceID)] = entry;
}
