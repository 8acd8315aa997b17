// The network manager's connections to the facilitator and the master server.

#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkServices.h"

SystemAddress NetworkManager::GetFacilitatorAddress(bool resolve) {
    if (resolve && !ResolveService(m_Facilitator, kFacilitatorService))
        NetworkFailure(
            "Cannot resolve facilitator address, make sure you are connected to the internet before attempting operations which require access to the facilitator (like connection testing) or set the address to something accessible to you.");
    return m_Facilitator;
}

void NetworkManager::ChangeFacilitator(const SystemAddress& address) {
    const bool wasConnected = m_Peer.IsConnected(m_Facilitator);
    m_Peer.CloseConnection(m_Facilitator, true);
    m_Contacts.Set(m_Facilitator, ContactRole::kFormerService);
    m_Facilitator = address;
    if (wasConnected && !m_Peer.Connect(address, ""))
        NetworkFailure("Internal problem connecting to new facilitator address");
}

void NetworkManager::LeaveMasterServer(const SystemAddress& address) {
    m_Contacts.Set(address, ContactRole::kFormerService);
    m_Peer.CloseConnection(address, true);
}

void NetworkManager::ConnectServerToFacilitator() {
    if (m_Peer.IsConnected(m_Facilitator)) return;
    if (!ResolveService(m_Facilitator, kFacilitatorService))
        NetworkFailure(
            "Cannot resolve facilitator address, make sure you are connected to the internet before initializing the server with NAT punchthrough enabled");
    if (!m_Peer.Connect(m_Facilitator, "")) NetworkFailure("Failed to connect to NAT facilitator\n");
}
