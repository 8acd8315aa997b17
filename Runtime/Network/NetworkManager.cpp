#include "Runtime/Network/NetworkManager.h"

#include <algorithm>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/SecureSession.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkInstantiation.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(NetworkManager, &NetworkManager::InitializeClass)

// Milliseconds that an outgoing message may wait for the peer's thread.
static constexpr int kPollInterval = 1;
// The server and a facilitator.
static constexpr int kClientConnections = 2;
// Beside its clients a server may be connected to a facilitator and a master server.
static constexpr int32_t kServiceConnections = 2;
// A server has room for this many connections at the least, so that scripts can raise its limit later.
static constexpr int32_t kMinimumServerRoom = 128;
// Milliseconds to wait for the other peers to acknowledge a disconnect.
static constexpr int32_t kDisconnectTime = 200;
static constexpr int32_t kQuitDisconnectTime = 100;
// Milliseconds to wait for the first pong when connecting to a list of hosts.
static constexpr uint32_t kHostListTime = 5000;
// As a connection limit: admit no more clients, and keep those that are connected.
static constexpr int32_t kCloseToNewClients = -1;

NetworkManager* GetNetworkManagerPtr() {
    return static_cast<NetworkManager*>(PeekManagerBySlot(kNetworkManagerSlot));
}

NetworkManager& GetNetworkManager() {
    return static_cast<NetworkManager&>(*GetManagerBySlot(kNetworkManagerSlot));
}

void NetworkManager::InitializeClass() {
    RegisterViewIDCalls();
    RegisterInstantiationCalls();
}

NetworkManager::NetworkManager(ObjectCreationMode mode) : GlobalGameManager(mode) {
    ResetSettings();
}

NetworkManager::~NetworkManager() = default;

template <class Context>
void NetworkManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DebugLevel, "m_DebugLevel");
    transfer.Transfer(m_Sendrate, "m_Sendrate");
    transfer.Transfer(m_AssetToPrefab, "m_AssetToPrefab", kMetaLookupTable | kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(NetworkManager)

// The settings that survive a Disconnect.
void NetworkManager::ResetSettings() {
    m_MinimumAllocatable = ViewIDAllocator::kDefaultMinimum;
    m_MaxConnections = 0;
    m_Helpers.Reset();
}

void NetworkManager::Cleanup() {
    Disconnect(kQuitDisconnectTime, true);
    // A script may have answered that with a new game.
    EndSession(0, true);
    ResetSettings();
    m_Pings.Cancel();
}

static int32_t AddServiceConnections(int32_t clientCount) {
    return std::min(clientCount, INT32_MAX - kServiceConnections) + kServiceConnections;
}

static std::optional<uint16_t> ToPort(int32_t port) {
    if (port < 0 || port > UINT16_MAX) return std::nullopt;
    return static_cast<uint16_t>(port);
}

bool NetworkManager::StartPeer(int maxConnections, int32_t listenPort) {
    const std::optional<uint16_t> port = ToPort(listenPort);
    return port && m_Peer.Start(maxConnections, *port, kPollInterval);
}

NetworkConnectionError NetworkManager::InitializeServer(int32_t connections, int32_t listenPort) {
    DisconnectForNewGame(false);
    m_MaxConnections = std::max(connections, 0);
    if (!StartPeer(std::max(AddServiceConnections(connections), kMinimumServerRoom), listenPort)) {
        NetworkFailure("Failed to initialize network interface. Is the listen port already in use?");
        return kCannotStartPeer;
    }
    m_Peer.SetMaxIncomingConnections(connections);
    m_SendMask = kAllNetworkGroups;
    m_OwnPlayerID = kServerPlayer;
    m_LastPlayerID = 0;
    m_ViewIDs.Initialize(ViewIDAllocator::kDefaultBatchSize, m_MinimumAllocatable, kServerPlayer, kNoPlayer);
    m_ViewIDs.FeedAvailableBatch(m_ViewIDs.AllocateBatch(kServerPlayer));
    m_PeerType = kPeerServer;
    NetworkLog(nullptr, "Running as server. Player ID is 0.");

    if (m_Helpers.GetUseNAT()) m_Helpers.ConnectServerToFacilitator();
    if (!m_Helpers.GetUseProxy()) {
        SendMessageToAllGameObjects(kOnServerInitialized, m_OwnPlayerID);
    } else if (!m_Helpers.ResolveProxy() || !m_Helpers.ConnectToProxy()) {
        NetworkFailure("Failed to connect to proxy server at %s.",
                       ToString(m_Helpers.GetProxyAddress()).c_str());
    }
    return kNoConnectionError;
}

void NetworkManager::InitializeSecurity() {
    if (m_Peer.IsActive()) {
        NetworkFailure("You may not be connected when initializing security layer.");
        return;
    }
    m_Peer.SetSecurity(true);
}

static void KeepSecret(std::string& secret, const std::string& value) {
    WipeSecret(secret);
    secret = value;
}

static SystemAddress FindHost(const std::string& host, uint16_t port) {
    const uint32_t number = ParseHost(host);
    return {number != kUnassignedAddress.host ? number : ResolveHostName(host), port};
}

NetworkConnectionError NetworkManager::Connect(const std::string& host, int32_t port, int32_t listenPort,
                                               const std::string& password) {
    DisconnectForNewGame(true);
    if (!StartPeer(kClientConnections, listenPort)) {
        NetworkFailure("Failed to initialize network connection before connecting.");
        return kCannotStartPeer;
    }
    KeepSecret(m_ConnectPassword, password);
    return ConnectInternal(FindHost(host, ToPort(port).value_or(0)));
}

NetworkConnectionError NetworkManager::ConnectInternal(const SystemAddress& server) {
    m_Server = server;
    if (m_Helpers.GetUseProxy()) {
        if (!m_Helpers.ResolveProxy())
            NetworkFailure(
                "Cannot resolve proxy address, make sure you are connected to the internet before connecting to a server.");
        if (!m_Helpers.ConnectToProxy()) {
            NetworkFailure("Failed to connect to proxy server at %s\n",
                           ToString(m_Helpers.GetProxyAddress()).c_str());
            return kCannotStartPeer;
        }
        NetworkLog(nullptr, "Sent connect request to proxy at %s\n",
                   ToString(m_Helpers.GetProxyAddress()).c_str());
    } else if (m_Helpers.GetUseNAT()) {
        if (!m_Helpers.ResolveFacilitator())
            NetworkFailure(
                "Cannot resolve facilitator address, make sure you are connected to the internet before connecting to a server with NAT punchthrough enabled");
        if (!m_Helpers.ConnectToFacilitator()) {
            NetworkFailure("Failed to connect to NAT facilitator at %s\n",
                           ToString(m_Helpers.GetFacilitatorAddress()).c_str());
            return kCannotStartPeer;
        }
        NetworkNotice("Sent connect request to facilitator at %s\n",
                      ToString(m_Helpers.GetFacilitatorAddress()).c_str());
    } else {
        const bool isConnecting = m_Peer.Connect(server, m_ConnectPassword);
        WipeSecret(m_ConnectPassword);
        if (!isConnecting) {
            NetworkFailure(
                "Failed to connect. This is caused by an incorrect parameters, internal error or too many existing connections.");
            return kCannotConnect;
        }
    }
    NetworkLog(nullptr, "Running as client. No player ID set yet.");
    return kNoConnectionError;
}

NetworkConnectionError NetworkManager::Connect(const std::vector<std::string>& hosts, int32_t port,
                                               int32_t listenPort, const std::string& password) {
    if (hosts.size() == 1) return Connect(hosts.front(), port, listenPort, password);
    if (hosts.empty()) {
        NetworkFailure("Empty host IP list given in Connect\n");
        return kNoHostGiven;
    }
    // Only a running game is kept until a host answers. A failed attempt or a game that has just ended may
    // still be connected to its facilitator or proxy, which would then never be asked again.
    if (m_IsNotifyingDisconnect || (m_PeerType == kPeerDisconnected && m_Peer.IsActive()))
        DisconnectForNewGame(true);
    KeepSecret(m_ConnectPassword, password);
    for (const std::string& host : hosts) {
        if (host.empty()) continue;
        if (!m_Peer.IsActive() && !StartPeer(kClientConnections, listenPort)) {
            NetworkFailure("Failed to initialize network connection before connecting.");
            return kCannotStartPeer;
        }
        m_Peer.Ping(FindHost(host, ToPort(port).value_or(0)));
    }
    m_HostListDeadline = GetNetworkTime() + kHostListTime;
    return kNoConnectionError;
}

bool NetworkManager::NotifyDisconnect(uint8_t reason) {
    const uint32_t session = m_SessionNumber;
    m_IsNotifyingDisconnect = true;
    SendMessageToAllGameObjects(kOnDisconnectedFromServer, int32_t{reason});
    m_IsNotifyingDisconnect = false;
    return session == m_SessionNumber;
}

void NetworkManager::Disconnect(int32_t timeout, bool reset) {
    const bool mustNotify = m_PeerType != kPeerDisconnected && !m_IsNotifyingDisconnect;
    if (!mustNotify || NotifyDisconnect(kDisconnectionNotification)) EndSession(timeout, reset);
}

void NetworkManager::DisconnectForNewGame(bool reset) {
    Disconnect(kDisconnectTime, reset);
    if (m_Peer.IsActive()) EndSession(kDisconnectTime, reset);
}

void NetworkManager::EndSession(int32_t timeout, bool reset) {
    ++m_SessionNumber;
    if (MasterServerInterface* masterServer = GetMasterServerInterfacePtr()) {
        masterServer->UnregisterHost();
        masterServer->DisconnectQueryPeer();
    }
    m_Peer.ShutDown(timeout);
    if (reset) {
        m_Peer.SetSecurity(false);
        m_Peer.SetIncomingPassword("");
    }
    m_PeerType = kPeerDisconnected;
    m_OwnPlayerID = kNoPlayer;
    m_LastPlayerID = 0;
    m_Players.Clear();
    m_Contacts.Clear();
    m_Punchthrough.Cancel();
    m_SendMask = 0;
    m_Server = kUnassignedAddress;
    WipeSecret(m_ConnectPassword);
    m_HostListDeadline.reset();
    m_IsMessageQueueRunning = true;
    m_LastSendTime = -1;
    m_LevelPrefix = 0;
    m_Calls.GetBuffer().Clear();
    for (NetworkView& view : m_Views.GetAllViews()) view.ForgetPlayers();
}

void NetworkManager::CloseConnection(int32_t playerID, bool notify) {
    NetworkPlayerRecord* player = m_Players.Find(playerID);
    if (!player) {
        NetworkFailure("Couldn't close connection because the player is not connected.");
    } else if (player->IsProxied()) {
        CloseProxiedConnection(*player, notify);
    } else {
        player->isDisconnected = true;
        m_Peer.CloseConnection(player->address, notify);
    }
}

void NetworkManager::ThrowOut(int32_t playerID, const char* reason) {
    NetworkFailure("Closing the connection to player %d, because %s.", playerID, reason);
    CloseConnection(playerID, true);
}

void NetworkManager::CloseStalledConnections() {
    std::vector<int32_t> stalled;
    for (const NetworkPlayerRecord& player : m_Players.GetRecords()) {
        const SystemAddress& link = player.IsProxied() ? player.relay : player.address;
        if (!player.isDisconnected && m_Peer.GetBacklogSize(link) > kMaxBacklogBytes)
            stalled.push_back(player.playerID);
    }
    for (const int32_t playerID : stalled) ThrowOut(playerID, "it acknowledges too few of its messages");
}

void NetworkManager::LeaveMasterServer(const SystemAddress& address) {
    m_Contacts.Set(address, ContactRole::kFormerService);
    m_Peer.CloseConnection(address, true);
}

void NetworkManager::SetMaxConnections(int32_t count) {
    const int32_t limit =
        count == kCloseToNewClients ? m_Peer.GetIncomingConnectionCount() : AddServiceConnections(count);
    m_Peer.SetMaxIncomingConnections(limit);
    m_MaxConnections = std::max(count == kCloseToNewClients ? limit - kServiceConnections : count, 0);
}

int32_t NetworkManager::FindPlayerID(const SystemAddress& address) {
    const NetworkPlayerRecord* player = m_Players.FindByAddress(address);
    return player ? player->playerID : kNoPlayer;
}

SystemAddress NetworkManager::FindPlayerAddress(int32_t playerID) {
    const NetworkPlayerRecord* player = m_Players.Find(playerID);
    return player ? player->address : kUnassignedAddress;
}

SystemAddress NetworkManager::GetPublishedAddress(int32_t playerID) {
    if (playerID == kProxiedServerPlayer && IsServer() && m_Helpers.GetUseProxy())
        return m_Helpers.GetRelayAddress();
    return FindPlayerAddress(playerID);
}

int32_t NetworkManager::GetLastPing(int32_t playerID) {
    return m_Peer.GetLastPing(FindPlayerAddress(playerID));
}

static void SetGroup(uint32_t& mask, uint32_t group, bool enabled) {
    const uint32_t bit = GetNetworkGroupBit(group);
    mask = enabled ? mask | bit : mask & ~bit;
}

void NetworkManager::SetReceivingEnabled(int32_t playerID, uint32_t group, bool enabled) {
    if (NetworkPlayerRecord* player = m_Players.Find(playerID)) {
        SetGroup(player->receiveMask, group, enabled);
    } else {
        NetworkFailure("SetReceivingEnabled failed because the player is not connected.");
    }
}

void NetworkManager::SetSendingEnabled(uint32_t group, bool enabled) {
    SetGroup(m_SendMask, group, enabled);
}

void NetworkManager::SetSendingEnabled(int32_t playerID, uint32_t group, bool enabled) {
    if (NetworkPlayerRecord* player = m_Players.Find(playerID)) {
        NetworkLog(nullptr, "%s sending group %u for player %d", enabled ? "Enabling" : "Disabling", group,
                   playerID);
        SetGroup(player->sendMask, group, enabled);
    } else {
        NetworkFailure("SetSendingEnabled failed because the player is not connected.");
    }
}

bool NetworkManager::IsSendingEnabled(const SystemAddress& address, uint32_t group) {
    if (const NetworkPlayerRecord* player = m_Players.FindByAddress(address))
        return (player->sendMask & GetNetworkGroupBit(group)) != 0;
    NetworkLog(nullptr, "NetworkPlayer instance not found for address %s, probably not connected",
               ToString(address).c_str());
    return false;
}

bool NetworkManager::IsReceivingEnabled(const SystemAddress& address, uint32_t group) {
    const NetworkPlayerRecord* player = m_Players.FindByAddress(address);
    return player && (player->receiveMask & GetNetworkGroupBit(group)) != 0;
}

// A reused slot must not keep the previous player's scope or state.
void NetworkManager::GivePlayerSlot(NetworkPlayerRecord& player) {
    player.slot = m_Players.TakeSlot();
    for (NetworkView& view : m_Views.GetAllViews()) view.ResetPlayerSlot(player.slot);
}

void NetworkManager::RemovePlayer(const SystemAddress& address) {
    NetworkPlayerRecord* player = m_Players.FindByAddress(address);
    if (!player) {
        NetworkFailure("A client which was not in the connected player list disconnected. ???");
        return;
    }
    const int32_t playerID = player->playerID;
    player->isDisconnected = true;
    SendMessageToAllGameObjects(kOnPlayerDisconnected, playerID);
    for (NetworkView& view : m_Views.GetAllViews())
        if (GetOwner(view.GetViewID()) == playerID) view.LetGo();
    m_Players.Remove(playerID);
    CountProxiedPlayers();
}
