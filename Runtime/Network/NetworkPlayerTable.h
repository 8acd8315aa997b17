#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Utilities/DynamicBitset.h"

constexpr uint32_t kNetworkGroupCount = 32;
constexpr uint32_t kAllNetworkGroups = 0xFFFFFFFF;
constexpr int32_t kNoPlayer = -1;
constexpr int32_t kServerPlayer = 0;
// On a server: its own player ID as reached through a proxy.
constexpr int32_t kProxiedServerPlayer = -2;

// Returns 0 for a group that is out of range.
inline uint32_t GetNetworkGroupBit(uint32_t group) {
    return group < kNetworkGroupCount ? uint32_t{1} << group : 0;
}

// A connected player. Scripts see only the ID, as a NetworkPlayer.
struct NetworkPlayerRecord {
    int32_t playerID = kNoPlayer;
    // The player's index in each view's scope and initial-state sets.
    int32_t slot = -1;
    SystemAddress address;
    // The groups that are accepted from the player, and sent to it.
    uint32_t receiveMask = kAllNetworkGroups;
    uint32_t sendMask = kAllNetworkGroups;
    // Set from the end of the connection until the record is removed.
    bool isDisconnected = false;
    // For a proxied player, the proxy's connection that all its messages go through.
    SystemAddress relay;

    bool IsProxied() const { return relay.IsAssigned(); }
};

// Players in the order in which they joined. On a client the server is the only one.
class NetworkPlayerTable {
 public:
    const std::vector<NetworkPlayerRecord>& GetRecords() const { return m_Records; }
    bool IsEmpty() const { return m_Records.empty(); }
    // Both return null for an unknown player.
    NetworkPlayerRecord* Find(int32_t playerID);
    NetworkPlayerRecord* FindByAddress(const SystemAddress& address);

    // Returns the lowest free slot, and marks it as used.
    int32_t TakeSlot();
    void Add(const NetworkPlayerRecord& record) { m_Records.push_back(record); }
    void Remove(int32_t playerID);
    void Clear();

 private:
    std::vector<NetworkPlayerRecord> m_Records;
    DynamicBitset m_UsedSlots;
};
