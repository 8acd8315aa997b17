#include "Runtime/Network/ContactTable.h"

#include <algorithm>

#include "Runtime/Network/Kit/NetworkClock.h"

void ContactTable::Set(const SystemAddress& address, ContactRole role, std::optional<uint32_t> time) {
    if (time) time = GetNetworkTime() + *time;
    m_Entries[address] = {role, time};
}

void ContactTable::RemoveAll(ContactRole role) {
    std::erase_if(m_Entries, [&](const auto& entry) { return entry.second.role == role; });
}

ContactRole ContactTable::Find(const SystemAddress& address) const {
    const auto entry = m_Entries.find(address);
    return entry != m_Entries.end() ? entry->second.role : ContactRole::kNone;
}

size_t ContactTable::Count(ContactRole role) const {
    const auto hasRole = [&](const auto& entry) { return entry.second.role == role; };
    return static_cast<size_t>(std::ranges::count_if(m_Entries, hasRole));
}

std::vector<Contact> ContactTable::TakeOverdue() {
    std::vector<Contact> overdue;
    for (auto& [address, entry] : m_Entries) {
        if (!entry.deadline || !IsNetworkTimeOver(*entry.deadline)) continue;
        entry.deadline.reset();
        overdue.push_back({address, entry.role});
    }
    return overdue;
}
