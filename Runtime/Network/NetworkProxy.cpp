// A proxy relays the messages of clients that cannot reach the server directly.

#include <algorithm>

#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessage.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkReport.h"

bool NetworkManager::SendToPlayer(const NetworkPlayerRecord& player, std::span<const uint8_t> message,
                                  Delivery delivery) {
    if (IsClient()) return SendToServer(message, delivery);
    if (!player.IsProxied()) return m_Peer.Send(message, player.address, delivery);
    BitStream envelope;
    envelope.Write(uint8_t{kProxyToClient});
    envelope.Write(player.address);
    envelope.WriteBytes(message);
    return m_Peer.Send(envelope.GetBytes(), player.relay, delivery);
}

bool NetworkManager::SendToServer(std::span<const uint8_t> message, Delivery delivery) {
    if (!m_Helpers.GetUseProxy()) return m_Peer.Send(message, m_Server, delivery);
    BitStream envelope;
    envelope.Write(uint8_t{kProxyToServer});
    envelope.WriteBytes(message);
    return m_Peer.Send(envelope.GetBytes(), m_Helpers.GetProxyAddress(), delivery);
}

void NetworkManager::HandleProxyReply(const NetworkMessage& message) {
    BitStream body = message.ReadBody();
    uint32_t version = 0;
    uint16_t port = 0;
    if (!IsServer() || !m_Helpers.GetUseProxy() || message.sender != m_Helpers.GetProxyAddress() ||
        !body.Read(version) || !body.Read(port))
        return message.ReportUnhandled();
    m_Contacts.Remove(m_Helpers.GetProxyAddress());
    NetworkLogFull(nullptr, "Proxy version %u", version);
    if (port != 0) {
        m_Helpers.SetRelayPort(port);
        NetworkLogFull(nullptr, "Successfully initialized relay service from proxy server. Using port %u.",
                       port);
    } else {
        NetworkLogFull(nullptr,
                       "Failed to initialize relay service from proxy server. No available ports reported.");
    }
    SendMessageToAllGameObjects(kOnServerInitialized, port != 0 ? kProxiedServerPlayer : kNoPlayer);
}

// The proxy may also connect from another of its ports, and then looks like any client on its machine or
// behind its router. Such a connection must have logged in, cannot be a player too, and speaks only for the
// clients that it has brought itself.
bool NetworkManager::MayRelayFor(const SystemAddress& relay, const SystemAddress& client) {
    if (!IsServer() || !m_Helpers.GetUseProxy() || relay.host != m_Helpers.GetProxyAddress().host ||
        m_Peer.IsConnected(client))
        return false;
    const NetworkPlayerRecord* player = m_Players.FindByAddress(client);
    if (player && (!player->IsProxied() || player->isDisconnected)) return false;
    if (relay == m_Helpers.GetProxyAddress()) return true;
    const ContactRole role = m_Contacts.Find(relay);
    return (role == ContactRole::kNewcomer || role == ContactRole::kRelay) &&
           (!player || player->relay == relay);
}

void NetworkManager::HandleProxiedMessage(const NetworkMessage& envelope) {
    BitStream body = envelope.ReadBody();
    SystemAddress client;
    if (!body.Read(client) || body.GetUnreadBitCount() == 0 || !MayRelayFor(envelope.sender, client))
        return envelope.ReportUnhandled();
    if (m_Contacts.Find(envelope.sender) == ContactRole::kNewcomer) {
        m_Contacts.Set(envelope.sender, ContactRole::kRelay);
        CountProxiedPlayers();
    }
    NetworkPlayerRecord* player = m_Players.FindByAddress(client);
    if (player) player->relay = envelope.sender;

    const NetworkMessage message(envelope.body.subspan(body.GetReadPosition() / 8), client);
    switch (message.id) {
        case kRemoteCallMessage:
            if (const std::string error = DispatchRemoteCall(message.data, client); !error.empty())
                NetworkError(nullptr, "Error receiving proxy RPC: %s", error.c_str());
            return;
        case kDisconnectionNotification:
            NetworkLog(nullptr, "A proxied client has disconnected from this server. Player ID %d, IP %s",
                       FindPlayerID(client), ToString(client).c_str());
            // A player that the server has thrown out is gone by the time the proxy confirms it.
            if (player) RemovePlayer(client);
            return;
        case kStateUpdate:
        case kInitialState:
            NetworkLogFull(nullptr, "State update from client %s, through proxy", ToString(client).c_str());
            return ProcessStateUpdate(message);
        case kRemoveRPCs:
            return m_Calls.ProcessRemoveRPCs(message);
        case kClientInit:
            return AdmitProxiedClient(message, envelope.sender);
        default:
            return NetworkError(nullptr, "Unhandled relayed message %d from %s", message.id,
                                ToString(envelope.sender).c_str());
    }
}

void NetworkManager::AdmitProxiedClient(const NetworkMessage& clientInit, const SystemAddress& relay) {
    const SystemAddress& client = clientInit.sender;
    if (!m_Peer.IsFull() || m_Players.FindByAddress(client)) return ProcessClientInit(clientInit, relay);
    NetworkLog(nullptr, "Refusing the proxied client %s because the server is full",
               ToString(client).c_str());
    NetworkPlayerRecord refused;
    refused.address = client;
    refused.relay = relay;
    CloseProxiedConnection(refused, true);
}

void NetworkManager::CountProxiedPlayers() {
    const auto playerCount = std::ranges::count_if(m_Players.GetRecords(), &NetworkPlayerRecord::IsProxied);
    const auto relayCount = static_cast<ptrdiff_t>(m_Contacts.Count(ContactRole::kRelay));
    m_Peer.SetExtraIncomingCount(static_cast<int>(playerCount - relayCount));
}

// As for a direct player, scripts are notified in the next update.
void NetworkManager::CloseProxiedConnection(NetworkPlayerRecord& player, bool notify) {
    const uint8_t notification[] = {kDisconnectionNotification};
    if (notify && !player.isDisconnected) SendToPlayer(player, notification, Delivery::kReliable);
    player.isDisconnected = true;
}

void NetworkManager::RemoveProxiedPlayers(const SystemAddress& lostRelay) {
    std::vector<SystemAddress> addresses;
    for (const NetworkPlayerRecord& player : m_Players.GetRecords())
        if (player.IsProxied() && (player.isDisconnected || player.relay == lostRelay))
            addresses.push_back(player.address);
    // A script that is notified of one may end the game for all.
    for (const SystemAddress& address : addresses)
        if (m_Players.FindByAddress(address)) RemovePlayer(address);
}

void NetworkManager::LoseRelay(const Contact& relay) {
    CountProxiedPlayers();
    RemoveProxiedPlayers(relay.address);
    if (relay.Is(ContactRole::kAwaitedService)) SendMessageToAllGameObjects(kOnServerInitialized, kNoPlayer);
}
