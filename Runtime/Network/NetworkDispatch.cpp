// What the network manager does once a frame: it handles all that has arrived, and sends the views' states.

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Mono/GameObjectUtility.h"
#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"

// Where the message itself begins, behind its time stamp.
static size_t GetMessageStart(std::span<const uint8_t> data) {
    return !data.empty() && data.front() == kTimeStamp ? kTimeStampSize : 0;
}

static bool IsMasterServer(const SystemAddress& address) {
    const MasterServerInterface* masterServer = GetMasterServerInterfacePtr();
    return masterServer && masterServer->GetAddress() == address;
}

static void HandleRemoteCall(std::span<const uint8_t> message, const SystemAddress& sender,
                             const char* prefix) {
    const std::string error = DispatchRemoteCall(message, sender);
    if (!error.empty()) NetworkError(nullptr, "%s%s", prefix, error.c_str());
}

void NetworkManager::NetworkUpdate() {
    if (m_HostListDeadline && IsNetworkTimeOver(*m_HostListDeadline)) {
        m_HostListDeadline.reset();
        NetworkError(nullptr, "Unable to connect internally to NAT target(s), no response.");
        SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{kNoHostAnswered});
    }
    if (m_Tester) m_TesterStatus = m_Tester->Poll();
    m_Pings.Update();
    // A script may stop the queue, or the whole connection, while it hears of a message.
    while (m_IsMessageQueueRunning) {
        const std::optional<NetworkPacket> packet = m_Peer.Receive();
        if (!packet) break;
        HandlePacket(*packet);
    }
    if (m_Peer.IsActive()) SendStates();
}

void NetworkManager::HandlePacket(const NetworkPacket& packet) {
    const SystemAddress& sender = packet.sender;
    const size_t start = GetMessageStart(packet.data);
    const uint8_t messageID = start < packet.data.size() ? packet.data[start] : packet.data.front();
    if (m_UseNAT && sender == m_Facilitator && m_Punchthrough.HandlePacket(packet)) return;
    switch (messageID) {
        case kRemoteCallMessage:
            return HandleRemoteCall(packet.data, sender, "");
        case kConnectionAccepted:
            return HandleConnectionAccepted(packet);
        case kNewIncomingConnection:
            return HandleNewConnection(sender);
        case kDisconnectionNotification:
        case kConnectionLost:
            return HandleDisconnection(messageID, sender);
        case kConnectionAttemptFailed:
        case kNoFreeIncomingConnections:
        case kPublicKeyMismatch:
        case kConnectionBanned:
        case kInvalidPassword:
            return HandleRefusal(messageID, sender);
        case kModifiedPacket:
            return NetworkError(nullptr, "A packet has been tampered with in transit.");
        case kPong:
            return HandlePong(sender);
        case kNATTargetNotConnected:
        case kNATConnectionToTargetLost:
            return HandleNATFailure(packet);
        case kTableReply:
        case kUnknownTable:
        case kIncorrectTablePassword:
        case kHostRowID:
        case kMasterServerText:
            if (IsMasterServer(sender)) return GetMasterServerInterfacePtr()->ProcessPacket(packet);
            break;
        case kMasterServerRedirect:
            if (IsMasterServer(sender)) return HandleMasterServerRedirect(packet);
            break;
        case kStateUpdate:
        case kInitialState: {
            BitStream message(packet.data);
            return ProcessStateUpdate(message, sender);
        }
        case kServerInit:
            return ProcessServerInit(packet);
        case kRemoveRPCs:
            return ProcessRemoveRPCs(packet);
        case kClientInit: {
            BitStream message(packet.data);
            return ProcessClientInit(message, sender, sender);
        }
        case kProxiedMessage:
            return HandleProxiedMessage(packet);
        case kProxyServerInit:
            return HandleProxyReply(packet);
        default:
            break;
    }
    NetworkError(nullptr, "Unhandled message %d from %s", messageID, ToString(sender).c_str());
}

// Connections.

void NetworkManager::HandleRefusal(uint8_t messageID, const SystemAddress& sender) {
    const std::string address = ToString(sender);
    if (messageID == kConnectionAttemptFailed && IsServer() && IsMasterServer(sender)) {
        NetworkFailure(
            "The connection request to master server at %s failed. Are you sure it can be connected to?",
            address.c_str());
        GetMasterServerInterfacePtr()->ResetPendingFlags();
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
                m_UseProxy && sender == m_Proxy
                    ? "The proxy server is using a password and has refused our connection because we "
                      "did not set it correctly."
                    : "The remote system is using a password and has refused our connection because we "
                      "did not set the correct password.");
            break;
    }
    SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{messageID});
}

void NetworkManager::HandleNATFailure(const NetworkPacket& packet) {
    if (packet.sender != m_Facilitator) return;
    BitStream message(packet.data);
    uint8_t messageID = 0;
    SystemAddress target;
    message.Read(messageID);
    message.Read(target);
    if (messageID == kNATTargetNotConnected) {
        NetworkFailure("NAT target %s not connected to NAT facilitator %s\n", ToString(target).c_str(),
                       ToString(packet.sender).c_str());
    } else {
        NetworkFailure("Connection to target %s lost\n", ToString(target).c_str());
    }
    SendMessageToAllGameObjects(kOnFailedToConnect, int32_t{messageID});
}

void NetworkManager::HandleConnectionAccepted(const NetworkPacket& packet) {
    const SystemAddress& sender = packet.sender;
    const std::string address = ToString(sender);
    if (IsMasterServer(sender)) {
        GetMasterServerInterfacePtr()->ProcessPacket(packet);
    } else if (sender == m_Facilitator && (m_UseNAT || IsServer())) {
        NetworkLog(nullptr, "Connected to facilitator at %s\n", address.c_str());
        if (IsServer()) return;
        NetworkLog(nullptr, "Doing NAT punch through to %s using %s\n", ToString(m_Server).c_str(),
                   address.c_str());
        m_Punchthrough.ConnectThrough(sender, m_Server, m_ConnectPassword);
        WipeSecret(m_ConnectPassword);
    } else if (sender == m_Proxy && IsServer()) {
        if (!m_UseProxy) {
            NetworkFailure("Connected to proxy server but proxy support not enabled.");
            return;
        }
        BitStream request;
        request.Write(uint8_t{kProxyServerInit});
        request.Write(kNetworkProtocolVersion);
        if (m_Peer.Send(request.GetBytes(), sender, Delivery::kReliable)) {
            NetworkLog(nullptr, "Sending init req. to proxy server at %s", address.c_str());
        } else {
            NetworkFailure("Failed to send server init to proxy server.");
        }
    } else if (m_PeerType == kPeerDisconnected) {
        RequestClientInit(sender);
    }
}

void NetworkManager::RequestClientInit(const SystemAddress& sender) {
    BitStream request;
    if (m_UseProxy) {
        request.Write(uint8_t{kProxyClientInit});
        request.Write(kNetworkProtocolVersion);
        request.Write(m_Server);
        request.WriteBit(!m_ConnectPassword.empty());
        if (!m_ConnectPassword.empty()) {
            request.Write(static_cast<uint32_t>(m_ConnectPassword.size()));
            request.WriteBytes(
                {reinterpret_cast<const uint8_t*>(m_ConnectPassword.data()), m_ConnectPassword.size()});
        }
        request.WriteBit(m_UseNAT);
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

void NetworkManager::HandleNewConnection(const SystemAddress& sender) {
    if (m_Tester && sender == m_TesterAddress) {
        m_Tester->FinishReachable();
        m_TesterStatus = kTestPublicAddressWorks;
    } else if (IsServer()) {
        NetworkLog(nullptr, "New connection established (%s)", ToString(sender).c_str());
    } else {
        m_Peer.CloseConnection(sender, true);
        NetworkError(nullptr, "New incoming connection but not a server.");
    }
}

void NetworkManager::HandleDisconnection(uint8_t messageID, const SystemAddress& sender) {
    const std::string address = ToString(sender);
    if (IsMasterServer(sender)) {
        NetworkLog(nullptr, "Lost connection to master server, reconnecting and resending host info");
        GetMasterServerInterfacePtr()->ResetPendingFlags();
        GetMasterServerInterfacePtr()->UpdateHost();
    } else if ((IsServer() && (sender == m_PreviousMasterServer || sender == m_PreviousFacilitator)) ||
               sender == m_TesterAddress) {
        return;
    } else if (IsServer() && sender == m_Facilitator) {
        if (m_Peer.Connect(m_Facilitator, "")) {
            NetworkNotice("Connection lost to NAT facilitator, reconnecting.\n");
        } else {
            NetworkFailure("Failed to reconnect to NAT facilitator at %s\n", address.c_str());
        }
    } else if (m_UseProxy && sender == m_Proxy) {
        NetworkLogFull(nullptr, "Lost connection to proxy server at %s", address.c_str());
        if (IsClient()) LoseServer(messageID);
        if (IsServer()) RemoveProxiedPlayers();
    } else if (IsServer()) {
        NetworkNotice("A client has disconnected from this server. Player ID %d, IP %s", FindPlayerID(sender),
                      address.c_str());
        RemovePlayer(sender);
    } else if (sender == m_Server) {
        NetworkNotice("The server has disconnected from the client. Most likely the server has shut down.");
        LoseServer(messageID);
    }
}

void NetworkManager::LoseServer(uint8_t messageID) {
    if (!TellOfDisconnect(messageID)) return;
    m_PeerType = kPeerDisconnected;
    m_Players.Clear();
}

void NetworkManager::HandlePong(const SystemAddress& sender) {
    NetworkNotice("Received pong from %s", ToString(sender).c_str());
    if (!m_HostListDeadline) return;
    m_HostListDeadline.reset();
    if (m_PeerType == kPeerDisconnected) {
        ConnectInternal(sender);
    } else {
        // The old game ends only now that there is a new one.
        std::string password = m_ConnectPassword;
        Connect(GetHostText(sender.host), sender.port, 0, password);
        WipeSecret(password);
    }
}

// Helpers.

void NetworkManager::HandleMasterServerRedirect(const NetworkPacket& packet) {
    MasterServerInterface& masterServer = *GetMasterServerInterfacePtr();
    BitStream message(packet.data);
    uint8_t messageID = 0;
    SystemAddress newMasterServer, newFacilitator;
    if (!message.Read(messageID) || !message.Read(newMasterServer) || !message.Read(newFacilitator)) return;
    ChangeFacilitator(newFacilitator);
    m_PreviousMasterServer = masterServer.GetAddress();
    masterServer.SetAddress(newMasterServer);
    m_Peer.CloseConnection(m_PreviousMasterServer, true);
    masterServer.ResetPendingFlags();
    NetworkLog(nullptr, "Redirecting master server host updates to %s", ToString(newMasterServer).c_str());
    NetworkLog(nullptr, "Changing facilitator location to %s", ToString(newFacilitator).c_str());
    masterServer.UpdateHost();
}

void NetworkManager::HandleProxyReply(const NetworkPacket& packet) {
    BitStream message(packet.data);
    uint8_t messageID = 0;
    uint32_t version = 0;
    uint16_t port = 0;
    if (!IsServer() || !m_UseProxy || packet.sender != m_Proxy || !message.Read(messageID) ||
        !message.Read(version) || !message.Read(port)) {
        NetworkError(nullptr, "Unhandled message %d from %s", kProxyServerInit,
                     ToString(packet.sender).c_str());
        return;
    }
    NetworkLogFull(nullptr, "Proxy version %u", version);
    if (port != 0) {
        m_RelayPort = port;
        NetworkLogFull(nullptr, "Successfully initialized relay service from proxy server. Using port %u.",
                       port);
    } else {
        NetworkLogFull(nullptr,
                       "Failed to initialize relay service from proxy server. No available ports reported.");
    }
    SendMessageToAllGameObjects(kOnServerInitialized, port != 0 ? kProxiedServerPlayer : kNoPlayer);
}

// Whoever is taken for the proxy can speak for every client: it has to come from the proxy's host.
void NetworkManager::HandleProxiedMessage(const NetworkPacket& packet) {
    BitStream message(packet.data);
    uint8_t messageID = 0;
    SystemAddress source;
    if (!IsServer() || !m_UseProxy || packet.sender.host != m_Proxy.host || !message.Read(messageID) ||
        !message.Read(source) || message.GetUnreadBitCount() < 8) {
        NetworkError(nullptr, "Unhandled message %d from %s", kProxiedMessage,
                     ToString(packet.sender).c_str());
        return;
    }
    m_Proxy = packet.sender;
    const std::span<const uint8_t> inner = std::span(packet.data).subspan(message.GetReadPosition() / 8);
    const size_t start = GetMessageStart(inner);
    const uint8_t innerID = start < inner.size() ? inner[start] : inner.front();
    if (innerID == kRemoteCallMessage) {
        HandleRemoteCall(inner, source, "Error receiving proxy RPC: ");
    } else if (innerID == kDisconnectionNotification) {
        NetworkLog(nullptr, "A proxied client has disconnected from this server. Player ID %d, IP %s",
                   FindPlayerID(source), ToString(source).c_str());
        RemovePlayer(source);
    } else if (innerID == kStateUpdate || innerID == kInitialState) {
        NetworkLogFull(nullptr, "State update from client %s, through proxy", ToString(source).c_str());
        ProcessStateUpdate(message, source);
    } else if (innerID == kClientInit) {
        ProcessClientInit(message, packet.sender, source);
    } else {
        NetworkError(nullptr, "Unhandled relayed message %d from %s", innerID, ToString(m_Proxy).c_str());
    }
}

// States.

void NetworkManager::ProcessStateUpdate(BitStream& message, const SystemAddress& sender) {
    NetworkMessageInfo info;
    uint8_t messageID = 0;
    uint32_t time = 0;
    if (!message.Read(messageID)) return;
    if (messageID == kTimeStamp) {
        if (!message.Read(time) || !message.Read(messageID)) return;
        info.timeStamp = time / 1000.0;
    }
    info.viewID.Read(message);
    info.sender = FindPlayerID(sender);
    NetworkView* view = ViewIDToNetworkView(info.viewID);
    if (!view) {
        NetworkError(nullptr, "Received state update for view id' %s' but the NetworkView doesn't exist",
                     info.viewID.ToString().c_str());
    } else if (MayUpdateState(*view, sender)) {
        view->ReceiveState(message, info, messageID);
    }
}

bool NetworkManager::MayUpdateState(const NetworkView& view, const SystemAddress& sender) {
    const std::string viewID = view.GetViewID().ToString();
    if (!IsReceivingEnabled(sender, static_cast<uint32_t>(view.GetGroup()))) {
        NetworkLog(&view,
                   "Received state update for view '%s' and ignored it because the channel %d is disabled.\n",
                   viewID.c_str(), view.GetGroup());
        return false;
    }
    if (IsServer()) {
        if (GetOwner(view.GetViewID()) == FindPlayerID(sender)) return true;
        NetworkError(
            &view, "State update for view '%s' was received from %s, who doesn't own it. Packet was ignored.",
            viewID.c_str(), ToString(sender).c_str());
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
    // Scripts are asked for their state, and may destroy other views.
    std::vector<InstanceID> viewIDs;
    for (const NetworkView& view : m_SynchronizedViews) viewIDs.push_back(view.GetInstanceID());
    for (const InstanceID instanceID : viewIDs) {
        NetworkView* view = ObjectCast<NetworkView>(InstanceIDToObject(instanceID));
        if (!view || !view->IsAddedToManager() || !IsSendingEnabled(static_cast<uint32_t>(view->GetGroup())))
            continue;
        if (IsServer()) {
            view->SendStateToAll();
        } else if (view->GetOwnerAddress() == m_Peer.GetOwnAddress()) {
            view->SendState(m_Server, false);
        }
    }
}

// The greeting of a new client.

void NetworkManager::ProcessClientInit(BitStream& message, const SystemAddress& sender,
                                       const SystemAddress& client) {
    uint8_t messageID = 0;
    uint32_t version = 0;
    // Once is enough: every greeting makes a player.
    if (!IsServer() || !message.Read(messageID) || !message.Read(version) ||
        m_Players.FindByAddress(client)) {
        NetworkError(nullptr, "Unhandled message %d from %s", kClientInit, ToString(client).c_str());
        return;
    }
    NetworkLogFull(nullptr, "Network protocol version %u connected", version);
    NetworkPlayerRecord player;
    player.playerID = ++m_LastPlayerID;
    player.address = client;
    player.isProxied = client != sender;
    if (player.isProxied) NetworkLog(nullptr, "Registering new proxied client %s", ToString(client).c_str());
    GivePlayerSlot(player);
    m_Players.Add(player);

    const int32_t batchSize = m_ViewIDs.GetBatchSize();
    const int32_t batchCount = (m_MinimumAllocatable - 1) / batchSize + 1;
    BitStream greeting;
    greeting.Write(uint8_t{kServerInit});
    greeting.Write(kNetworkProtocolVersion);
    greeting.Write(m_OwnPlayerID);
    greeting.Write(player.playerID);
    greeting.Write(batchSize);
    greeting.Write(batchCount);
    for (int32_t i = 0; i < batchCount; ++i) greeting.Write(m_ViewIDs.AllocateBatch(player.playerID));
    if (SendToPlayer(player, greeting.GetBytes(), Delivery::kReliable)) {
        NetworkLog(nullptr, "Sent initalization to player %d", player.playerID);
    } else {
        NetworkFailure("Failed to send initialization message to new client");
    }
    SendBufferedRPCs(player);
    SendMessageToAllGameObjects(kOnPlayerConnected, player.playerID);
}

void NetworkManager::ProcessServerInit(const NetworkPacket& packet) {
    const SystemAddress& server = m_UseProxy ? m_Proxy : m_Server;
    BitStream message(packet.data);
    uint8_t messageID = 0;
    uint32_t version = 0;
    int32_t serverPlayerID = 0, playerID = 0, batchSize = 0, batchCount = 0;
    const bool isGreeting = m_PeerType == kPeerDisconnected && packet.sender == server &&
                            message.Read(messageID) && message.Read(version) &&
                            message.Read(serverPlayerID) && message.Read(playerID) &&
                            message.Read(batchSize) && message.Read(batchCount) && batchSize > 0;
    if (!isGreeting) {
        NetworkError(nullptr, "Unhandled message %d from %s", kServerInit, ToString(packet.sender).c_str());
        return;
    }
    m_OwnPlayerID = playerID;
    m_ViewIDs.Initialize(batchSize, m_MinimumAllocatable, serverPlayerID, playerID);
    for (int32_t batch = 0; batchCount > 0 && message.Read(batch) && m_ViewIDs.AddBatch(batch);
         --batchCount) {
    }
    NetworkPlayerRecord record;
    record.playerID = serverPlayerID;
    record.address = packet.sender;
    GivePlayerSlot(record);
    m_Players.Add(record);
    m_PeerType = kPeerClient;
    m_SendMask = kAllNetworkGroups;
    m_Server = server;
    SendMessageToAllGameObjects(kOnConnectedToServer, {});
    NetworkLog(nullptr, "Set player ID to %d\n", m_OwnPlayerID);
}
