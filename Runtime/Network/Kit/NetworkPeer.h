#pragma once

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

class BitStream;
class PeerConnection;
struct _ENetEvent;
struct _ENetHost;
struct _ENetPeer;

// One end of connections over UDP, as a server, a client or both. A thread of its own keeps the connections
// alive while the game loads or waits; what arrives is kept until somebody receives it.
class NetworkPeer {
 public:
    NetworkPeer();
    ~NetworkPeer();
    NetworkPeer(const NetworkPeer&) = delete;
    NetworkPeer& operator=(const NetworkPeer&) = delete;

    // Port 0 stands for any. The poll interval, in milliseconds, is how long a message may wait on its way
    // out. False when the port is taken.
    bool Start(int maxConnections, uint16_t port, int pollInterval);
    // Waits up to so many milliseconds until the others have got what was sent and know of the end.
    void ShutDown(int notificationTime);
    bool IsActive() const { return m_Host != nullptr; }

    // Within what Start allowed; 0 after it: nobody may connect.
    void SetMaxIncomingConnections(int count);
    void SetIncomingPassword(std::string_view password);
    std::string GetIncomingPassword() const;
    // Whether those who connect from now on have to seal all messages.
    void SetSecurity(bool isOn);

    // Returns false when no attempt can be made; the outcome of one arrives as a message. The password must
    // equal the other side's, even where that is empty.
    bool Connect(const SystemAddress& address, std::string_view password);
    // Without notification the other side finds out when it waits in vain. This side receives a
    // kDisconnectionNotification in any case.
    void CloseConnection(const SystemAddress& address, bool notify);
    bool IsConnected(const SystemAddress& address) const { return m_Outgoing.HasReceiver(address); }
    int GetIncomingConnectionCount() const;

    // False when there is no such connection.
    bool Send(std::span<const uint8_t> message, const SystemAddress& receiver, Delivery delivery);
    std::optional<NetworkPacket> Receive() { return m_Received.Pop(); }
    const ReceiveQueue& GetReceiveQueue() const { return m_Received; }

    // Without a connection: a peer that accepts connections answers with a kPong, others keep silent.
    void Ping(const SystemAddress& address);
    // Tells the routers on the way out that messages from there are welcome.
    void OpenPathFrom(const SystemAddress& address);

    // What others on the same network would connect to; the port is 0 while this is not active.
    SystemAddress GetOwnAddress() const { return m_OwnAddress; }
    // The same as the first connected peer sees it.
    SystemAddress GetExternalAddress() const;
    // Milliseconds to the peer and back, -1 when unknown.
    int GetLastPing(const SystemAddress& address) const;

 private:
    using Connections = std::vector<std::unique_ptr<PeerConnection>>;

    static void* RunThread(void* peer);
    static int InterceptDatagram(_ENetHost* host, _ENetEvent* event);

    // All below with the lock held.
    PeerConnection* FindConnection(const SystemAddress& address) const;
    int CountIncomingConnections() const;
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
    void DecideOnClient(PeerConnection& client, BitStream& answer);
    void HandleClockMessage(PeerConnection& connection, std::span<const uint8_t> message);
    void CheckConnections();
    void Close(PeerConnection& connection, bool notify);
    void RemoveConnection(PeerConnection& connection);
    void AddEvent(MessageID eventID, const SystemAddress& sender);
    bool HandleDatagram(const SystemAddress& sender, std::string_view datagram);
    void SendDatagram(const SystemAddress& receiver, std::string_view datagram);

    ReceiveQueue m_Received;
    SendQueue m_Outgoing;

    // Guards the host, and the members below that both threads use.
    mutable std::mutex m_Mutex;
    _ENetHost* m_Host = nullptr;
    Thread m_Thread;
    int m_PollInterval = 1;
    Connections m_Connections;
    PendingLinks m_PendingLinks;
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
