#pragma once

#include <string>
#include <string_view>

#include "Runtime/Network/Kit/SystemAddress.h"

class NetworkPeer;
struct NetworkPacket;

// Connects two peers that are behind NAT routers. A facilitator that both are connected to gives each the
// other's external address; datagrams that both send there at once open their routers for the replies.
class NATPunchthrough {
 public:
    explicit NATPunchthrough(NetworkPeer& peer) : m_Peer(peer) {}
    ~NATPunchthrough();

    // The outcome arrives at the peer as for any connection attempt.
    void ConnectThrough(const SystemAddress& facilitator, const SystemAddress& target,
                        std::string_view password);
    // Takes a packet from the facilitator. Returns true when it was consumed.
    bool HandlePacket(const NetworkPacket& packet);
    // Whether the facilitator has yet to answer ConnectThrough.
    bool IsWaiting() const { return m_IsWaiting; }
    void Cancel();

 private:
    NetworkPeer& m_Peer;
    bool m_IsWaiting = false;
    std::string m_Password;
};
