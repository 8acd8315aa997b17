#include "Runtime/Network/Kit/PendingLinks.h"

#include <enet/enet.h>

#include <span>
#include <tuple>

#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/PeerConnection.h"

// Milliseconds.
static constexpr uint32_t kWrongPasswordDelay = 1000;

static bool IsFree(const ENetPeer& link) {
    return link.state == ENET_PEER_STATE_DISCONNECTED;
}

// A link without a connection is half open, or closing.
static bool IsPending(const ENetPeer& link) {
    const PeerConnection* connection = static_cast<const PeerConnection*>(link.data);
    return !IsFree(link) && (!connection || (connection->IsIncoming() && !connection->IsEstablished()));
}

void PendingLinks::Reset(ENetHost& host) {
    m_Host = &host;
    m_Attempts.assign(host.peerCount, {});
}

uint32_t PendingLinks::GetAge(const ENetPeer& link) {
    Attempt& attempt = m_Attempts[link.incomingPeerID];
    if (!attempt.isKnown || attempt.connectID != link.connectID)
        attempt = {link.connectID, GetNetworkTime(), true};
    return GetNetworkTime() - attempt.startTime;
}

std::vector<ENetPeer*> PendingLinks::FindExpired() {
    std::vector<ENetPeer*> expired;
    for (ENetPeer& link : std::span(m_Host->peers, m_Host->peerCount)) {
        if (!IsPending(link)) {
            m_Attempts[link.incomingPeerID].isKnown = false;
        } else if (GetAge(link) >= kHandshakeTime) {
            expired.push_back(&link);
        }
    }
    return expired;
}

ENetPeer* PendingLinks::ChooseVictim() {
    const std::span links(m_Host->peers, m_Host->peerCount);
    std::unordered_map<SystemAddress, int> socketCounts;
    std::unordered_map<uint32_t, int> machineCounts;
    for (const ENetPeer& link : links) {
        if (IsFree(link)) return nullptr;
        if (!IsPending(link)) continue;
        ++socketCounts[{link.address.host, link.address.port}];
        ++machineCounts[link.address.host];
    }
    ENetPeer* victim = nullptr;
    std::tuple<int, int, uint32_t> highestRank;
    for (ENetPeer& link : links) {
        if (!IsPending(link)) continue;
        const std::tuple rank(machineCounts[link.address.host],
                              socketCounts[{link.address.host, link.address.port}], GetAge(link));
        if (rank <= highestRank) continue;
        highestRank = rank;
        victim = &link;
    }
    return victim;
}

void PendingLinks::NoteWrongPassword(uint32_t host) {
    std::erase_if(m_NextLogins, [](const auto& entry) { return IsNetworkTimeOver(entry.second); });
    m_NextLogins[host] = GetNetworkTime() + kWrongPasswordDelay;
}

bool PendingLinks::MayLogIn(uint32_t host) const {
    const auto time = m_NextLogins.find(host);
    return time == m_NextLogins.end() || IsNetworkTimeOver(time->second);
}
