#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/Kit/PendingLinks.h"
#include "Runtime/Network/Kit/ReceiveQueue.h"
#include "Runtime/Network/Kit/SendQueue.h"
#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Utilities/Thread.h"

class PeerConnection;
struct _ENetEvent;
struct _ENetHost;
struct _ENetPeer;

// A UDP endpoint that acts as server, client or both. Its own thread keeps the connections alive while the
// game loads or waits, and queues what it receives.
class NetworkPeer {
 public:
    NetworkPeer();
    ~NetworkPeer();
    NetworkPeer(const NetworkPeer&) = delete;
    NetworkPeer& operator=(const NetworkPeer&) = delete;

    // The poll interval is the longest that an outgoing message waits, in milliseconds. Returns false when
    // the port is in use.
    bool Start(int maxConnections, uint16_t port, int pollInterval);
    // Waits up to this many milliseconds for queued messages and disconnection notifications to be delivered.
    void ShutDown(int notificationTime);
    bool IsActive() const { return m_Host != nullptr; }

    // Clamped to the limit given to Start, which resets it to 0.
    void SetMaxIncomingConnections(int count);
    // Added to the incoming connections wherever they are counted: the clients that have no connection of
    // their own, less the connections that are no clients.
    void SetExtraIncomingCount(int count) { m_ExtraIncomingCount = count; }
    void SetIncomingPassword(std::string_view password);
    std::string GetIncomingPassword() const;
    // Whether new incoming connections must seal (encrypt and authenticate) all messages.
    void SetSecurity(bool isOn);

    // Returns false when no attempt can be made; the outcome of one arrives as a message. The password must
    // equal the other side's, even where that is empty.
    bool Connect(const SystemAddress& address, std::string_view password);
    // Without notification the other side times out. This side receives a kDisconnectionNotification either
    // way.
    void CloseConnection(const SystemAddress& address, bool notify);
    bool IsConnected(const SystemAddress& address) const { return m_Outgoing.HasReceiver(address); }
    int GetIncomingConnectionCount() const;
    bool IsFull() const;

    // Returns false without an established connection, or for a message that is too large.
    bool Send(std::span<const uint8_t> message, const SystemAddress& receiver, Delivery delivery);
    bool Send(SharedMessage message, const SystemAddress& receiver, Delivery delivery);
    // The memory that messages take until the receiver has acknowledged them.
    size_t GetBacklogSize(const SystemAddress& receiver) const { return m_Outgoing.GetBacklogSize(receiver); }
    std::optional<NetworkPacket> Receive() { return m_Received.Pop(); }
    const ReceiveQueue& GetReceiveQueue() const { return m_Received; }

    // Needs no connection. Only a peer with room for another connection answers, with a kPong.
    void Ping(const SystemAddress& address);
    // Makes NAT routers on the way out accept datagrams from the address.
    void OpenPathFrom(const SystemAddress& address);

    // The address on the local network; the port is 0 while the peer is not active.
    SystemAddress GetOwnAddress() const { return m_OwnAddress; }
    // This peer's address as the first connected peer sees it.
    SystemAddress GetExternalAddress() const;
    // The round-trip time in milliseconds; -1 when unknown.
    int GetLastPing(const SystemAddress& address) const;

 private:
    using Connections = std::vector<std::unique_ptr<PeerConnection>>;

    static void* RunThread(void* peer);
    static int InterceptDatagram(_ENetHost* host, _ENetEvent* event);

    // The functions below need m_Mutex held.
    PeerConnection* FindConnection(const SystemAddress& address) const;
    int CountIncomingConnections() const;
    bool HasRoom() const { return CountIncomingConnections() < m_MaxIncomingConnections; }
    // Returns true when it ran out of time before it ran out of events.
    bool Service();
    void SendQueuedMessages();
    void HandleEvent(const _ENetEvent& event);
    void HandleNewLink(_ENetPeer& link);
    void HandleLostLink(PeerConnection& connection, uint32_t reason);
    void DropLink(_ENetPeer& link, MessageID reason);
    void MakeRoomForLink();
    void HandleMessage(PeerConnection& connection, std::span<const uint8_t> message);
    void ContinueLogin(PeerConnection& connection, BitStream message);
    // Returns null when there is none, or its machine has to wait.
    PeerConnection* FindAnsweredChallenge() const;
    void DecideOnClient(PeerConnection& client, BitStream answer);
    void HandleClockMessage(PeerConnection& connection, std::span<const uint8_t> message);
    void CheckConnections();
    void Close(PeerConnection& connection, bool notify);
    void RemoveConnection(PeerConnection& connection, std::optional<MessageID> eventID);
    void AddEvent(MessageID eventID, const SystemAddress& sender);
    bool HandleDatagram(const SystemAddress& sender, std::string_view datagram);
    void SendDatagram(const SystemAddress& receiver, std::string_view datagram);

    ReceiveQueue m_Received;
    SendQueue m_Outgoing;
    std::atomic<int> m_ExtraIncomingCount = 0;

    // Guards the host, and the members below that both threads use.
    mutable std::mutex m_Mutex;
    _ENetHost* m_Host = nullptr;
    Thread m_Thread;
    int m_PollInterval = 1;
    Connections m_Connections;
    PendingLinks m_PendingLinks;
    uint32_t m_LastResendCheck = 0;
    std::vector<SystemAddress> m_Pinged;

    int m_MaxConnections = 0;
    int m_MaxIncomingConnections = 0;
    std::string m_IncomingPassword;
    bool m_IsSecurityOn = false;
    SystemAddress m_OwnAddress = kNoAddress;
};

// The packets that one frame takes from a peer: no more than were waiting at its start, and no more than fit
// into its share of time. The rest waits for the next frame.
class ReceiveBatch {
 public:
    explicit ReceiveBatch(NetworkPeer& peer);
    std::optional<NetworkPacket> Next();

 private:
    NetworkPeer& m_Peer;
    size_t m_RemainingCount;
    std::optional<uint32_t> m_Deadline;
};
