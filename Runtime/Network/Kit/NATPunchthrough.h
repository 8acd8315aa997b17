#pragma once

#include <string>
#include <string_view>

#include "Runtime/Network/Kit/SystemAddress.h"

class NetworkPeer;
struct NetworkPacket;

// Connects two peers that routers hide. A facilitator whom both have connected to tells each the address that
// the other has outside; messages that both send there at once open the path for those that come back.
class NATPunchthrough {
 public:
    explicit NATPunchthrough(NetworkPeer& peer) : m_Peer(peer) {}
    ~NATPunchthrough();

    // What comes of it arrives at the peer like that of any connection.
    void ConnectThrough(const SystemAddress& facilitator, const SystemAddress& target,
                        std::string_view password);
    // For packets of the facilitator. True when nobody else needs to see it.
    bool HandlePacket(const NetworkPacket& packet);
    // Whether the facilitator has yet to answer ConnectThrough.
    bool IsWaiting() const { return m_IsWaiting; }
    void Cancel();

 private:
    NetworkPeer& m_Peer;
    bool m_IsWaiting = false;
    std::string m_Password;
};
