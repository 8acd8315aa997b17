#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Utilities/DynamicBitset.h"

constexpr uint32_t kAllNetworkGroups = 0xFFFFFFFF;
constexpr int32_t kNoPlayer = -1;
// On a server: itself, as clients reach it through a proxy.
constexpr int32_t kProxiedServerPlayer = -2;

// Groups are bits of masks; there are 32 of them.
inline uint32_t GetNetworkGroupBit(uint32_t group) {
    return group < 32 ? uint32_t{1} << group : 0;
}

// A connected player as this peer knows him. Scripts know the ID alone, as a NetworkPlayer.
struct NetworkPlayerRecord {
    int32_t playerID = kNoPlayer;
    // Where network views keep what he has got of them.
    int32_t slot = -1;
    SystemAddress address;
    // The groups that are taken from him, and sent to him.
    uint32_t receiveMask = kAllNetworkGroups;
    uint32_t sendMask = kAllNetworkGroups;
    // While his record is on its way out.
    bool isDisconnected = false;
    // For a proxied player, the proxy's connection that all its messages go through.
    SystemAddress relay;

    bool IsProxied() const { return relay.IsAssigned(); }
};

// In the order in which they came. On a client the server is the only one.
class NetworkPlayerTable {
 public:
    const std::vector<NetworkPlayerRecord>& GetRecords() const { return m_Records; }
    bool IsEmpty() const { return m_Records.empty(); }
    // Null when there is none.
    NetworkPlayerRecord* Find(int32_t playerID);
    NetworkPlayerRecord* FindByAddress(const SystemAddress& address);

    // The lowest slot that no player has.
    int32_t TakeSlot();
    void Add(const NetworkPlayerRecord& record) { m_Records.push_back(record); }
    void Remove(int32_t playerID);
    void Clear();

 private:
    std::vector<NetworkPlayerRecord> m_Records;
    DynamicBitset m_UsedSlots;
};
