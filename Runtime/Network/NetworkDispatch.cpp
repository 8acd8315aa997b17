// The network manager's work in each frame: dispatching received messages and sending the views' states.

#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessage.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"

// Milliseconds that a connection may hold a place on a server before it sends its client init.
static constexpr uint32_t kClientInitTime = 10000;
// Milliseconds that a proxy or a facilitator may take to answer. A proxy waits for the server in its turn,
// which may be loading a level.
static constexpr uint32_t kServiceAnswerTime = 30000;

static void HandleRemoteCall(const NetworkMessage& message) {
    const std::string error = DispatchRemoteCall(message.data, message.sender);
    if (!error.empty()) NetworkError(nullptr, "%s", error.c_str());
}

void NetworkManager::NetworkUpdate() {
    if (m_HostListDeadline && IsNetworkTimeOver(*m_HostListDeadline)) {
        m_HostListDeadline.reset();
        NetworkError(nullptr, "Unable to connect internally to NAT target(s), no response.");
        SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{kNoHostAnswered});
    }
    m_Helpers.GetConnectionTester().Update();
    m_Pings.Update();
    if (IsReceiving()) DispatchPackets();
    // The level that is about to end has no more news: its views may share their IDs with the next one's.
    if (m_Peer.IsActive() && !m_IsAwaitingLevel) SendStates();
    CloseStalledConnections();
}

void NetworkManager::DispatchPackets() {
    const NetworkReportThrottle throttle;
    RemoveProxiedPlayers(kUnassignedAddress);
    ReceiveBatch batch(m_Peer);
    // A script may stop the queue, ask for a level, or end the whole connection, from a callback.
    while (IsReceiving()) {
        const std::optional<NetworkPacket> packet = batch.Next();
        if (!packet) break;
        HandlePacket(*packet);
    }
    // Last, since a client init may have been waiting while the queue was stopped. Senders take turns, so it
    // is among the first packets even behind a flood.
    if (!IsReceiving()) return;
    CloseOverdueContacts();
}

Contact NetworkManager::IdentifyContact(const SystemAddress& address) {
    Contact contact = {address, m_Contacts.Find(address)};
    const auto add = [&](ContactRole role, bool hasRole) {
        if (hasRole) contact.roles = contact.roles | role;
    };
    const MasterServerInterface* masterServer = GetMasterServerInterfacePtr();
    add(ContactRole::kPlayer, m_Players.FindByAddress(address) != nullptr);
    add(ContactRole::kServer, address == m_Server);
    add(ContactRole::kMasterServer, masterServer && address == masterServer->GetAddress());
    add(ContactRole::kFacilitator, address == m_Helpers.GetFacilitatorAddress());
    add(ContactRole::kProxy, address == m_Helpers.GetProxyAddress());
    add(ContactRole::kConnectionTester, address == m_Helpers.GetConnectionTester().GetServer());
    return contact;
}

void NetworkManager::HandlePacket(const NetworkPacket& packet) {
    const Contact sender = IdentifyContact(packet.sender);
    const NetworkMessage message(packet.data, packet.sender);
    // What a player had sent before it was thrown out may still be waiting.
    const NetworkPlayerRecord* player = m_Players.FindByAddress(packet.sender);
    const bool isEnd = message.id == kDisconnectionNotification || message.id == kConnectionLost;
    if (player && player->isDisconnected && !isEnd) return;
    if (m_Helpers.GetUseNAT() && sender.Is(ContactRole::kFacilitator) &&
        m_Punchthrough.HandlePacket(packet)) {
        if (!m_Punchthrough.IsWaiting()) m_Contacts.Remove(packet.sender);
        return;
    }
    switch (message.id) {
        case kRemoteCallMessage:
            return HandleRemoteCall(message);
        case kConnectionAccepted:
            return HandleConnectionAccepted(packet, sender);
        case kNewIncomingConnection:
            return HandleNewConnection(sender);
        case kDisconnectionNotification:
        case kConnectionLost:
            return HandleDisconnection(message.id, sender);
        case kConnectionAttemptFailed:
        case kNoFreeIncomingConnections:
        case kPublicKeyMismatch:
        case kConnectionBanned:
        case kInvalidPassword:
            return HandleRefusal(message.id, sender);
        case kModifiedPacket:
            return NetworkError(nullptr, "A packet has been tampered with in transit.");
        case kPong:
            return HandlePong(packet.sender);
        case kNATTargetNotConnected:
        case kNATConnectionToTargetLost:
            if (sender.Is(ContactRole::kFacilitator)) return HandleNATFailure(message);
            break;
        case kTableReply:
        case kUnknownTable:
        case kIncorrectTablePassword:
        case kHostRowID:
        case kMasterServerText:
            if (sender.Is(ContactRole::kMasterServer))
                return GetMasterServerInterface().ProcessPacket(packet);
            break;
        case kMasterServerRedirect:
            if (sender.Is(ContactRole::kMasterServer))
                return GetMasterServerInterface().RedirectHost(message.ReadBody());
            break;
        case kStateUpdate:
        case kInitialState:
            return ProcessStateUpdate(message);
        case kServerInit:
            return ProcessServerInit(message);
        case kRemoveRPCs:
            return m_Calls.ProcessRemoveRPCs(message);
        case kClientInit:
            // The connections that this server has opened itself never proved its password.
            if (sender.Is(ContactRole::kNewcomer)) return ProcessClientInit(message, kUnassignedAddress);
            break;
        case kProxiedMessage:
            return HandleProxiedMessage(message);
        case kProxyServerInit:
            return HandleProxyReply(message);
        default:
            break;
    }
    message.ReportUnhandled();
}

// Connections.

void NetworkManager::HandleRefusal(uint8_t messageID, const Contact& sender) {
    const std::string address = ToString(sender.address);
    if (sender.Is(ContactRole::kMasterServer) && !sender.Is(ContactRole::kServer)) {
        NetworkFailure(
            "The connection request to master server at %s failed. Are you sure it can be connected to?",
            address.c_str());
        GetMasterServerInterface().ResetPendingFlags();
        SendMessageToAllGameObjects(kOnFailedToConnectToMasterServer, int32_t{messageID});
        return;
    }
    switch (messageID) {
        case kConnectionAttemptFailed:
            NetworkFailure(
                "The connection request to %s failed. Are you sure the server can be connected to?",
                address.c_str());
            break;
        case kNoFreeIncomingConnections:
            NetworkFailure("The system we attempted to connect to is not accepting new connections.");
            break;
        case kPublicKeyMismatch:
            NetworkFailure(
                "We preset an RSA public key which does not match what the system we connected to is using.");
            break;
        case kConnectionBanned:
            NetworkFailure("We are banned from the system we attempted to connect to.");
            break;
        default:
            NetworkFailure(
                m_Helpers.GetUseProxy() && sender.Is(ContactRole::kProxy)
                    ? "The proxy server is using a password and has refused our connection because we did not set it correctly."
                    : "The remote system is using a password and has refused our connection because we did not set the correct password.");
            break;
    }
    SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{messageID});
}

void NetworkManager::HandleNATFailure(const NetworkMessage& message) {
    m_Punchthrough.Cancel();
    m_Contacts.Remove(message.sender);
    SystemAddress target;
    message.ReadBody().Read(target);
    if (message.id == kNATTargetNotConnected) {
        NetworkFailure("NAT target %s not connected to NAT facilitator %s\n", ToString(target).c_str(),
                       ToString(message.sender).c_str());
    } else {
        NetworkFailure("Connection to target %s lost\n", ToString(target).c_str());
    }
    SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{message.id});
}

void NetworkManager::HandleConnectionAccepted(const NetworkPacket& packet, const Contact& sender) {
    const std::string address = ToString(sender.address);
    if (sender.Is(ContactRole::kMasterServer)) {
        GetMasterServerInterface().ProcessPacket(packet);
    } else if (sender.Is(ContactRole::kFacilitator) && (m_Helpers.GetUseNAT() || IsServer())) {
        NetworkLog(nullptr, "Connected to facilitator at %s\n", address.c_str());
        if (IsServer()) return;
        NetworkLog(nullptr, "Doing NAT punch through to %s using %s\n", ToString(m_Server).c_str(),
                   address.c_str());
        m_Punchthrough.ConnectThrough(sender.address, m_Server, m_ConnectPassword);
        WipeSecret(m_ConnectPassword);
        AwaitAnswerFrom(sender.address);
    } else if (sender.Is(ContactRole::kProxy) && IsServer()) {
        if (!m_Helpers.GetUseProxy()) {
            NetworkFailure("Connected to proxy server but proxy support not enabled.");
            return;
        }
        AwaitAnswerFrom(sender.address);
        BitStream request;
        request.Write(uint8_t{kProxyServerInit});
        request.Write(kNetworkProtocolVersion);
        if (m_Peer.Send(request.GetBytes(), sender.address, Delivery::kReliable)) {
            NetworkLog(nullptr, "Sending init req. to proxy server at %s", address.c_str());
        } else {
            NetworkFailure("Failed to send server init to proxy server.");
        }
    } else if (m_PeerType == kPeerDisconnected) {
        RequestClientInit(sender.address);
    }
}

void NetworkManager::RequestClientInit(const SystemAddress& sender) {
    BitStream request;
    if (m_Helpers.GetUseProxy()) {
        AwaitAnswerFrom(sender);
        request.Write(uint8_t{kProxyClientInit});
        request.Write(kNetworkProtocolVersion);
        request.Write(m_Server);
        request.WriteBit(!m_ConnectPassword.empty());
        if (!m_ConnectPassword.empty()) {
            request.Write(static_cast<uint32_t>(m_ConnectPassword.size()));
            request.WriteBytes(
                {reinterpret_cast<const uint8_t*>(m_ConnectPassword.data()), m_ConnectPassword.size()});
        }
        request.WriteBit(m_Helpers.GetUseNAT());
        request.Write(kNetworkProtocolVersion);
        WipeSecret(m_ConnectPassword);
        NetworkLog(nullptr, "Sending init req. to %s, relayed through proxy", ToString(m_Server).c_str());
    } else {
        request.Write(uint8_t{kClientInit});
        request.Write(kNetworkProtocolVersion);
        m_Server = sender;
    }
    if (!m_Peer.Send(request.GetBytes(), sender, Delivery::kReliable))
        NetworkFailure("Failed to send client init to server.");
    NetworkLog(nullptr, "Connected to %s\n", ToString(sender).c_str());
}

void NetworkManager::HandleNewConnection(const Contact& sender) {
    if (IsServer()) m_Contacts.Set(sender.address, ContactRole::kNewcomer, kClientInitTime);
    if (sender.Is(ContactRole::kConnectionTester)) {
        m_Helpers.GetConnectionTester().FinishReachable();
    } else if (IsServer()) {
        NetworkLog(nullptr, "New connection established (%s)", ToString(sender.address).c_str());
    } else {
        m_Peer.CloseConnection(sender.address, true);
        NetworkError(nullptr, "New incoming connection but not a server.");
    }
}

void NetworkManager::AwaitAnswerFrom(const SystemAddress& service) {
    m_Contacts.Set(service, ContactRole::kAwaitedService, kServiceAnswerTime);
}

void NetworkManager::CloseOverdueContacts() {
    for (const Contact& contact : m_Contacts.TakeOverdue()) {
        const std::string address = ToString(contact.address);
        if (contact.Is(ContactRole::kNewcomer)) {
            NetworkError(nullptr, "Closing the connection from %s, which has sent no client init.",
                         address.c_str());
            m_Contacts.Remove(contact.address);
        } else {
            // Scripts are notified as if the service had closed the connection.
            NetworkFailure(
                "Closing the connection to the proxy or facilitator at %s, which has not answered.",
                address.c_str());
        }
        m_Peer.CloseConnection(contact.address, true);
    }
}

void NetworkManager::HandleDisconnection(uint8_t messageID, const Contact& sender) {
    m_Contacts.Remove(sender.address);
    const std::string address = ToString(sender.address);
    if (sender.Is(ContactRole::kMasterServer)) {
        NetworkLog(nullptr, "Lost connection to master server, reconnecting and resending host info");
        GetMasterServerInterface().ResetPendingFlags();
        GetMasterServerInterface().UpdateHost();
    } else if (IsServer() && !sender.Is(ContactRole::kPlayer) &&
               sender.Is(ContactRole::kFormerService | ContactRole::kConnectionTester)) {
        return;
    } else if (IsServer() && sender.Is(ContactRole::kFacilitator)) {
        if (m_Helpers.ConnectToFacilitator()) {
            NetworkNotice("Connection lost to NAT facilitator, reconnecting.\n");
        } else {
            NetworkFailure("Failed to reconnect to NAT facilitator at %s\n", address.c_str());
        }
    } else if (sender.Is(ContactRole::kRelay) ||
               (m_Helpers.GetUseProxy() && sender.Is(ContactRole::kProxy))) {
        NetworkLogFull(nullptr, "Lost connection to proxy server at %s", address.c_str());
        if (IsServer()) {
            LoseRelay(sender);
        } else {
            LoseServer(messageID);
        }
    } else if (IsServer()) {
        NetworkNotice("A client has disconnected from this server. Player ID %d, IP %s",
                      FindPlayerID(sender.address), address.c_str());
        RemovePlayer(sender.address);
    } else if (sender.Is(ContactRole::kServer)) {
        NetworkNotice("The server has disconnected from the client. Most likely the server has shut down.");
        LoseServer(messageID);
    } else if (sender.Is(ContactRole::kFacilitator) && m_Punchthrough.IsWaiting()) {
        NetworkNotice("Lost connection to NAT facilitator at %s before reaching the server.",
                      address.c_str());
        m_Punchthrough.Cancel();
        LoseServer(messageID);
    }
}

void NetworkManager::LoseServer(uint8_t messageID) {
    m_Contacts.RemoveAll(ContactRole::kAwaitedService);
    // Scripts answer by loading the menu, whose views must match those of the next server.
    m_LevelPrefix = 0;
    if (!NotifyDisconnect(messageID)) return;
    for (NetworkView& view : m_Views.GetAllViews()) view.LetGo();
    m_PeerType = kPeerDisconnected;
    m_Players.Clear();
}

void NetworkManager::HandlePong(const SystemAddress& sender) {
    NetworkNotice("Received pong from %s", ToString(sender).c_str());
    if (!m_HostListDeadline) return;
    m_HostListDeadline.reset();
    NetworkConnectionError error;
    if (m_PeerType == kPeerDisconnected) {
        error = ConnectInternal(sender);
    } else {
        // The current game ends only now that a new host has answered.
        std::string password = m_ConnectPassword;
        error = Connect(GetHostText(sender.host), sender.port, 0, password);
        WipeSecret(password);
    }
    // The script's call to Connect has already returned without an error.
    if (error != kNoConnectionError) SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{error});
}

// States.

void NetworkManager::ProcessStateUpdate(const NetworkMessage& message) {
    BitStream body = message.ReadBody();
    NetworkMessageInfo info;
    if (!info.viewID.Read(body)) return message.ReportUnhandled();
    if (message.time) info.timeStamp = NetworkTimeToSeconds(*message.time);
    info.sender = FindPlayerID(message.sender);
    NetworkView* view = m_Views.ViewIDToNetworkView(info.viewID);
    if (!view) {
        NetworkError(nullptr, "Received state update for view id' %s' but the NetworkView doesn't exist",
                     info.viewID.ToString().c_str());
    } else if (MayUpdateState(*view, message.sender)) {
        view->ReceiveState(body, info, message.id);
    }
}

bool NetworkManager::MayUpdateState(const NetworkView& view, const SystemAddress& sender) {
    if (!IsReceivingEnabled(sender, static_cast<uint32_t>(view.GetGroup()))) {
        NetworkLog(&view,
                   "Received state update for view '%s' and ignored it because the channel %d is disabled.\n",
                   view.GetViewID().ToString().c_str(), view.GetGroup());
        return false;
    }
    if (IsServer()) {
        if (GetOwner(view.GetViewID()) == FindPlayerID(sender)) return true;
        NetworkError(
            &view, "State update for view '%s' was received from %s, who doesn't own it. Packet was ignored.",
            view.GetViewID().ToString().c_str(), ToString(sender).c_str());
        return false;
    }
    if (view.GetOwnerAddress().host != 0) {
        NetworkError(&view,
                     "State update for an object this players owns has been received. Packet was ignored.");
        return false;
    }
    if (sender == m_Server) return true;
    NetworkError(
        &view,
        "State update was received from someone else than the server. Packet was ignored. Sender was %s",
        ToString(sender).c_str());
    return false;
}

void NetworkManager::SendStates() {
    const double now = GetTimeManager().GetRealtimeSinceStartup();
    if (1 / m_Sendrate + m_LastSendTime >= now || m_Players.IsEmpty()) return;
    m_LastSendTime = now;
    // OnSerializeNetworkView may destroy or disable other views.
    std::vector<NetworkView*> views;
    for (NetworkView& view : m_Views.GetSynchronizedViews()) views.push_back(&view);
    for (NetworkView* view : views) {
        if (!view->IsAddedToManager() || !IsSendingEnabled(static_cast<uint32_t>(view->GetGroup()))) continue;
        if (IsServer() || view->GetOwnerAddress() == m_Peer.GetOwnAddress()) view->SendState();
    }
}

// Client and server init.

void NetworkManager::ProcessClientInit(const NetworkMessage& message, const SystemAddress& relay) {
    const SystemAddress& client = message.sender;
    uint32_t version = 0;
    if (!message.ReadBody().Read(version) || m_Players.FindByAddress(client))
        return message.ReportUnhandled();
    m_Contacts.Remove(client);
    NetworkLogFull(nullptr, "Network protocol version %u connected", version);
    NetworkPlayerRecord player;
    player.playerID = ++m_LastPlayerID;
    player.address = client;
    player.relay = relay;
    if (player.IsProxied())
        NetworkLog(nullptr, "Registering new proxied client %s", ToString(client).c_str());
    GivePlayerSlot(player);
    m_Players.Add(player);
    CountProxiedPlayers();

    const int32_t batchSize = m_ViewIDs.GetBatchSize();
    const int32_t batchCount = (m_MinimumAllocatable - 1) / batchSize + 1;
    BitStream init;
    init.Write(uint8_t{kServerInit});
    init.Write(kNetworkProtocolVersion);
    init.Write(m_OwnPlayerID);
    init.Write(player.playerID);
    init.Write(batchSize);
    init.Write(batchCount);
    for (int32_t i = 0; i < batchCount; ++i) init.Write(m_ViewIDs.AllocateBatch(player.playerID));
    if (SendToPlayer(player, init.GetBytes(), Delivery::kReliable)) {
        NetworkLog(nullptr, "Sent initalization to player %d", player.playerID);
    } else {
        NetworkFailure("Failed to send initialization message to new client");
    }
    m_Calls.SendBufferedRPCs(player);
    SendMessageToAllGameObjects(kOnPlayerConnected, player.playerID);
}

void NetworkManager::ProcessServerInit(const NetworkMessage& message) {
    const SystemAddress& server = m_Helpers.GetUseProxy() ? m_Helpers.GetProxyAddress() : m_Server;
    BitStream body = message.ReadBody();
    uint32_t version = 0;
    int32_t serverPlayerID = 0, playerID = 0, batchSize = 0, batchCount = 0;
    const bool isValid = m_PeerType == kPeerDisconnected && message.sender == server && body.Read(version) &&
                         body.Read(serverPlayerID) && body.Read(playerID) && body.Read(batchSize) &&
                         body.Read(batchCount) && batchSize > 0;
    if (!isValid) return message.ReportUnhandled();
    m_OwnPlayerID = playerID;
    m_ViewIDs.Initialize(batchSize, m_MinimumAllocatable, serverPlayerID, playerID);
    for (int32_t batch = 0; batchCount > 0 && body.Read(batch) && m_ViewIDs.AddBatch(batch); --batchCount) {
    }
    NetworkPlayerRecord record;
    record.playerID = serverPlayerID;
    record.address = message.sender;
    GivePlayerSlot(record);
    m_Players.Add(record);
    m_PeerType = kPeerClient;
    m_SendMask = kAllNetworkGroups;
    m_Server = server;
    m_Contacts.RemoveAll(ContactRole::kAwaitedService);
    SendMessageToAllGameObjects(kOnConnectedToServer, {});
    NetworkLog(nullptr, "Set player ID to %d\n", m_OwnPlayerID);
}
