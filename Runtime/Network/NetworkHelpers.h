#pragma once

#include <string>

#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/Kit/SystemAddress.h"

class ContactTable;
class NetworkPeer;

// The services that help players to reach each other, as scripts have chosen them; the choice outlives a
// game. An address with host 0 selects the default host, which is looked up when the service is needed.
class NetworkHelpers {
 public:
    // The game's peer, which connects to the facilitator and the proxy.
    explicit NetworkHelpers(NetworkPeer& peer) : m_Peer(peer) {}
    void Reset();

    bool GetUseNAT() const { return m_UseNAT; }
    void SetUseNAT(bool useNAT) { m_UseNAT = useNAT; }
    const SystemAddress& GetFacilitatorAddress() const { return m_Facilitator; }
    void SetFacilitatorAddress(const SystemAddress& address) { m_Facilitator = address; }
    // Returns false when there is no default host.
    bool ResolveFacilitator();
    // Reports when there is no default host.
    const SystemAddress& FindFacilitator();
    bool ConnectToFacilitator() const;
    // Unless it is connected already.
    void ConnectServerToFacilitator();
    // Also moves the connection to the present facilitator, which becomes a former service.
    void ChangeFacilitator(const SystemAddress& address, ContactTable& contacts);

    bool GetUseProxy() const { return m_UseProxy; }
    void SetUseProxy(bool useProxy) { m_UseProxy = useProxy; }
    const SystemAddress& GetProxyAddress() const { return m_Proxy; }
    void SetProxyAddress(const SystemAddress& address) { m_Proxy = address; }
    const std::string& GetProxyPassword() const { return m_ProxyPassword; }
    void SetProxyPassword(const std::string& password);
    // Where this server's clients find it at the proxy, which chooses the port.
    SystemAddress GetRelayAddress() const { return {m_Proxy.host, m_RelayPort}; }
    void SetRelayPort(uint16_t port) { m_RelayPort = port; }
    bool ResolveProxy();
    bool ConnectToProxy() const;

    ConnectionTester& GetConnectionTester() { return m_Tester; }

 private:
    NetworkPeer& m_Peer;
    bool m_UseNAT = false;
    SystemAddress m_Facilitator;
    bool m_UseProxy = false;
    SystemAddress m_Proxy;
    std::string m_ProxyPassword;
    uint16_t m_RelayPort = 0;
    ConnectionTester m_Tester;
};
