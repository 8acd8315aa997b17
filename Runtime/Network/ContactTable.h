#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Utilities/EnumFlags.h"

// What another peer is to this one. It may be several things at once, such as master server and facilitator.
enum class ContactRole : uint32_t {
    kNone = 0,

    // From the course of the connection, kept in the table of contacts.
    // Has logged in to this server but not yet sent its client init. Only a newcomer can become a direct
    // player.
    kNewcomer = 1 << 0,
    // The proxy has connected to this server from another of its ports.
    kRelay = 1 << 1,
    // A proxy or facilitator that has yet to answer a request.
    kAwaitedService = 1 << 2,
    // Left after a redirect; its disconnection is ignored.
    kFormerService = 1 << 3,

    // From the table of players and the settings.
    kPlayer = 1 << 4,
    // To a client.
    kServer = 1 << 5,
    kMasterServer = 1 << 6,
    kFacilitator = 1 << 7,
    kProxy = 1 << 8,
    kConnectionTester = 1 << 9,
};
template <>
constexpr bool kIsFlagEnum<ContactRole> = true;

struct Contact {
    SystemAddress address;
    ContactRole roles;

    bool Is(ContactRole any) const { return (roles & any) != ContactRole::kNone; }
};

// The roles that other peers have from the course of their connections, at most one each.
class ContactTable {
 public:
    // Replaces an earlier role. With a time, in milliseconds, the contact is overdue when that is over.
    void Set(const SystemAddress& address, ContactRole role, std::optional<uint32_t> time = std::nullopt);
    void Remove(const SystemAddress& address) { m_Entries.erase(address); }
    void RemoveAll(ContactRole role);
    void Clear() { m_Entries.clear(); }

    ContactRole Find(const SystemAddress& address) const;
    size_t Count(ContactRole role) const;
    // Returns each contact only once.
    std::vector<Contact> TakeOverdue();

 private:
    struct Entry {
        ContactRole role;
        std::optional<uint32_t> deadline;
    };

    std::unordered_map<SystemAddress, Entry> m_Entries;
};
