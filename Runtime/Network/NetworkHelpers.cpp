#include "Runtime/Network/NetworkHelpers.h"

#include "Runtime/Network/ContactTable.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkServices.h"

void NetworkHelpers::Reset() {
    m_UseNAT = false;
    m_Facilitator = {0, kFacilitatorService.defaultPort};
    m_UseProxy = false;
    m_Proxy = {0, kProxyService.defaultPort};
    m_RelayPort = 0;
    WipeSecret(m_ProxyPassword);
    m_Tester.SetAddress({0, kConnectionTesterService.defaultPort});
}

// The facilitator.

bool NetworkHelpers::ResolveFacilitator() {
    return ResolveService(m_Facilitator, kFacilitatorService);
}

const SystemAddress& NetworkHelpers::FindFacilitator() {
    if (!ResolveFacilitator())
        NetworkFailure(
            "Cannot resolve facilitator address, make sure you are connected to the internet before attempting operations which require access to the facilitator (like connection testing) or set the address to something accessible to you.");
    return m_Facilitator;
}

bool NetworkHelpers::ConnectToFacilitator() const {
    return m_Peer.Connect(m_Facilitator, "");
}

void NetworkHelpers::ConnectServerToFacilitator() {
    if (m_Peer.IsConnected(m_Facilitator)) return;
    if (!ResolveFacilitator())
        NetworkFailure(
            "Cannot resolve facilitator address, make sure you are connected to the internet before initializing the server with NAT punchthrough enabled");
    if (!ConnectToFacilitator()) NetworkFailure("Failed to connect to NAT facilitator\n");
}

void NetworkHelpers::ChangeFacilitator(const SystemAddress& address, ContactTable& contacts) {
    const bool wasConnected = m_Peer.IsConnected(m_Facilitator);
    m_Peer.CloseConnection(m_Facilitator, true);
    contacts.Set(m_Facilitator, ContactRole::kFormerService);
    m_Facilitator = address;
    if (wasConnected && !ConnectToFacilitator())
        NetworkFailure("Internal problem connecting to new facilitator address");
}

// The proxy.

void NetworkHelpers::SetProxyPassword(const std::string& password) {
    WipeSecret(m_ProxyPassword);
    m_ProxyPassword = password;
}

bool NetworkHelpers::ResolveProxy() {
    return ResolveService(m_Proxy, kProxyService);
}

bool NetworkHelpers::ConnectToProxy() const {
    return m_Peer.Connect(m_Proxy, m_ProxyPassword);
}
