#include "Runtime/Network/NetworkPlayerTable.h"

#include <algorithm>

NetworkPlayerRecord* NetworkPlayerTable::Find(int32_t playerID) {
    const auto found = std::find_if(m_Records.begin(), m_Records.end(),
                                    [&](const auto& record) { return record.playerID == playerID; });
    return found != m_Records.end() ? &*found : nullptr;
}

NetworkPlayerRecord* NetworkPlayerTable::FindByAddress(const SystemAddress& address) {
    const auto found = std::find_if(m_Records.begin(), m_Records.end(),
                                    [&](const auto& record) { return record.address == address; });
    return found != m_Records.end() ? &*found : nullptr;
}

int32_t NetworkPlayerTable::TakeSlot() {
    uint32_t slot = 0;
    while (slot < m_UsedSlots.Count() && m_UsedSlots.Test(slot)) ++slot;
    if (slot == m_UsedSlots.Count()) m_UsedSlots.Resize(slot + 1, false);
    m_UsedSlots.Set(slot);
    return static_cast<int32_t>(slot);
}

void NetworkPlayerTable::Remove(int32_t playerID) {
    const NetworkPlayerRecord* record = Find(playerID);
    if (!record) return;
    const uint32_t slot = static_cast<uint32_t>(record->slot);
    if (slot < m_UsedSlots.Count()) m_UsedSlots.Set(slot, false);
    m_Records.erase(m_Records.begin() + (record - m_Records.data()));
}

void NetworkPlayerTable::Clear() {
    m_Records.clear();
    m_UsedSlots.Resize(0, false);
}
