#pragma once

#include <map>
#include <memory>
#include <optional>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Network/AssetGUID.h"
#include "Runtime/Network/ContactTable.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NATPunchthrough.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Network/NetworkCalls.h"
#include "Runtime/Network/NetworkEvents.h"
#include "Runtime/Network/NetworkHelpers.h"
#include "Runtime/Network/NetworkPlayerTable.h"
#include "Runtime/Network/NetworkViewRegistry.h"
#include "Runtime/Network/PingQueue.h"
#include "Runtime/Network/ViewIDAllocator.h"

class NetworkView;
struct NetworkMessage;
enum NetworkPeerType : int32_t { kPeerDisconnected = 0, kPeerServer = 1, kPeerClient = 2 };

// Hosts a game or joins one. All clients connect to one server, which relays their messages to each other.
// Received messages are handled in NetworkUpdate, once a frame.
//
// A peer can send anything, so every handler first checks that the sender is entitled to its message.
class NetworkManager : public GlobalGameManager {
    ENGINE_CLASS(NetworkManager, GlobalGameManager, 149)
    ENGINE_FIELDS

    // What may wait for one player to acknowledge it.
    static constexpr size_t kMaxBacklogBytes = 32 << 20;

    explicit NetworkManager(ObjectCreationMode mode);
    ~NetworkManager() override;
    static void InitializeClass();

    void NetworkUpdate();
    // Called at quit; also resets every setting that scripts can change.
    void Cleanup();

    NetworkConnectionError InitializeServer(int32_t connections, int32_t listenPort);
    void InitializeSecurity();
    NetworkConnectionError Connect(const std::string& host, int32_t port, int32_t listenPort,
                                   const std::string& password);
    // Connects to the first host that answers a ping.
    NetworkConnectionError Connect(const std::vector<std::string>& hosts, int32_t port, int32_t listenPort,
                                   const std::string& password);
    // The time-out is in milliseconds. `reset` also clears the incoming password and turns security off.
    void Disconnect(int32_t timeout, bool reset);
    void CloseConnection(int32_t playerID, bool notify);
    // Closes the connection to a player who uses up this peer's memory.
    void ThrowOut(int32_t playerID, const char* reason);

    NetworkPeer& GetPeer() { return m_Peer; }
    NetworkPeerType GetPeerType() const { return m_PeerType; }
    bool IsServer() const { return m_PeerType == kPeerServer; }
    bool IsClient() const { return m_PeerType == kPeerClient; }
    int32_t GetOwnPlayerID() const { return m_OwnPlayerID; }
    const SystemAddress& GetServerAddress() const { return m_Server; }
    int32_t GetDebugLevel() const { return m_DebugLevel; }
    NetworkPlayerTable& GetPlayers() { return m_Players; }
    // These return kNoPlayer and the unassigned address for an unknown player.
    int32_t FindPlayerID(const SystemAddress& address);
    SystemAddress FindPlayerAddress(int32_t playerID);
    // Like FindPlayerAddress, but for kProxiedServerPlayer returns this server's address at the proxy.
    SystemAddress GetPublishedAddress(int32_t playerID);
    int32_t GetLastPing(int32_t playerID);

    float GetSendRate() const { return m_Sendrate; }
    void SetSendRate(float statesPerSecond) { m_Sendrate = statesPerSecond; }
    // While the queue is stopped, received messages wait.
    bool IsMessageQueueRunning() const { return m_IsMessageQueueRunning; }
    void SetMessageQueueRunning(bool isRunning) { m_IsMessageQueueRunning = isRunning; }
    // They also wait while a level has been asked for and is not there yet: they may be for its objects.
    void SetAwaitingLevel(bool isAwaiting) { m_IsAwaitingLevel = isAwaiting; }
    int32_t GetLevelPrefix() const { return m_LevelPrefix; }
    void SetLevelPrefix(int32_t prefix) { m_LevelPrefix = prefix; }
    int32_t GetMaxConnections() const { return m_MaxConnections; }
    // -1 admits no more clients, and keeps those that are connected.
    void SetMaxConnections(int32_t count);

    // A group of views, 0 to 31, can be disabled for all players or for one.
    void SetReceivingEnabled(int32_t playerID, uint32_t group, bool enabled);
    void SetSendingEnabled(uint32_t group, bool enabled);
    void SetSendingEnabled(int32_t playerID, uint32_t group, bool enabled);
    bool IsSendingEnabled(uint32_t group) const { return (m_SendMask & GetNetworkGroupBit(group)) != 0; }
    bool IsSendingEnabled(const SystemAddress& address, uint32_t group);
    bool IsReceivingEnabled(const SystemAddress& address, uint32_t group);

    NetworkViewRegistry& GetViews() { return m_Views; }

    // ViewIDBatches.cpp
    ViewIDAllocator& GetViewIDs() { return m_ViewIDs; }
    NetworkViewID AllocateViewID();
    int32_t GetOwner(const NetworkViewID& viewID) const { return m_ViewIDs.FindOwner(viewID); }
    bool IsMine(const NetworkViewID& viewID) const { return GetOwner(viewID) == m_OwnPlayerID; }
    int32_t GetMinimumAllocatableViewIDs() const { return m_MinimumAllocatable; }
    void SetMinimumAllocatableViewIDs(int32_t count);
    // Reports a view ID that no message can hold, and returns false for it.
    static bool CheckWritable(const NetworkViewID& viewID, const char* messageName);

    NetworkCalls& GetCalls() { return m_Calls; }
    // The prefabs that Network.Instantiate finds on all peers.
    std::map<AssetGUID, PPtr<GameObject>>& GetPrefabs() { return m_AssetToPrefab; }

    // NetworkProxy.cpp
    bool SendToPlayer(const NetworkPlayerRecord& player, std::span<const uint8_t> message, Delivery delivery);
    bool SendToServer(std::span<const uint8_t> message, Delivery delivery);

    NetworkHelpers& GetHelpers() { return m_Helpers; }
    // After a master server has redirected the game.
    void LeaveMasterServer(const SystemAddress& address);
    void ChangeFacilitator(const SystemAddress& address) { m_Helpers.ChangeFacilitator(address, m_Contacts); }

    void StartPing(std::shared_ptr<PingTime> ping) { m_Pings.Start(std::move(ping)); }

 private:
    void ResetSettings();
    // Returns false when a notified script has ended the session itself, and may have started another.
    bool NotifyDisconnect(uint8_t reason);
    // Like Disconnect, but also ends a game that a script starts when it is notified.
    void DisconnectForNewGame(bool reset);
    void EndSession(int32_t timeout, bool reset);
    bool StartPeer(int maxConnections, int32_t listenPort);
    // Connects with m_ConnectPassword: directly, or through the proxy or the facilitator.
    NetworkConnectionError ConnectInternal(const SystemAddress& server);
    void CloseStalledConnections();
    void GivePlayerSlot(NetworkPlayerRecord& player);
    void RemovePlayer(const SystemAddress& address);

    // NetworkDispatch.cpp
    bool IsReceiving() const { return m_IsMessageQueueRunning && !m_IsAwaitingLevel; }
    void DispatchPackets();
    // With all its roles.
    Contact IdentifyContact(const SystemAddress& address);
    void HandlePacket(const NetworkPacket& packet);
    void HandleRefusal(uint8_t messageID, const Contact& sender);
    void HandleNATFailure(const NetworkMessage& message);
    void HandleConnectionAccepted(const NetworkPacket& packet, const Contact& sender);
    void RequestClientInit(const SystemAddress& sender);
    void HandleNewConnection(const Contact& sender);
    void CloseOverdueContacts();
    void AwaitAnswerFrom(const SystemAddress& service);
    void HandleDisconnection(uint8_t messageID, const Contact& sender);
    void LoseServer(uint8_t messageID);
    void HandlePong(const SystemAddress& sender);
    void ProcessStateUpdate(const NetworkMessage& message);
    bool MayUpdateState(const NetworkView& view, const SystemAddress& sender);
    void ProcessServerInit(const NetworkMessage& message);
    // The relay is unassigned for a direct client.
    void ProcessClientInit(const NetworkMessage& message, const SystemAddress& relay);
    void SendStates();

    // NetworkProxy.cpp
    void HandleProxyReply(const NetworkMessage& message);
    bool MayRelayFor(const SystemAddress& relay, const SystemAddress& client);
    void HandleProxiedMessage(const NetworkMessage& envelope);
    void AdmitProxiedClient(const NetworkMessage& clientInit, const SystemAddress& relay);
    // Makes proxied players count against the connection limit, in place of their relays.
    void CountProxiedPlayers();
    void CloseProxiedConnection(NetworkPlayerRecord& player, bool notify);
    // Removes those whose connection was closed, or goes through the lost relay.
    void RemoveProxiedPlayers(const SystemAddress& lostRelay);
    void LoseRelay(const Contact& relay);

    // ViewIDBatches.cpp
    static void RegisterViewIDCalls();

    int32_t m_DebugLevel = 0;
    float m_Sendrate = 15;
    std::map<AssetGUID, PPtr<GameObject>> m_AssetToPrefab;

    NetworkPeer m_Peer;
    NetworkPeerType m_PeerType = kPeerDisconnected;
    int32_t m_OwnPlayerID = kNoPlayer;
    int32_t m_LastPlayerID = 0;
    NetworkPlayerTable m_Players;
    ContactTable m_Contacts;
    uint32_t m_SendMask = 0;
    int32_t m_MaxConnections = 0;
    // Incremented whenever a session ends.
    uint32_t m_SessionNumber = 0;
    bool m_IsNotifyingDisconnect = false;

    // On a client: the server, or the proxy in its place.
    SystemAddress m_Server;
    std::string m_ConnectPassword;
    // While a list of hosts is being pinged: the network time at which the attempt fails.
    std::optional<uint32_t> m_HostListDeadline;

    bool m_IsMessageQueueRunning = true;
    bool m_IsAwaitingLevel = false;
    double m_LastSendTime = -1;
    int32_t m_LevelPrefix = 0;

    NetworkViewRegistry m_Views;
    ViewIDAllocator m_ViewIDs;
    int32_t m_MinimumAllocatable = ViewIDAllocator::kDefaultMinimum;
    NetworkCalls m_Calls{*this};
    PingQueue m_Pings;

    NetworkHelpers m_Helpers{m_Peer};
    NATPunchthrough m_Punchthrough{m_Peer};
};

NetworkManager& GetNetworkManager();
// Null during start-up and shutdown.
NetworkManager* GetNetworkManagerPtr();
