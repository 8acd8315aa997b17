#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Runtime/Network/Kit/SystemAddress.h"
#include "Runtime/Utilities/Thread.h"

class BitStream;
class PeerConnection;
struct _ENetEvent;
struct _ENetHost;
struct _ENetPeer;

// The first byte is a MessageID, or one of the game's own.
struct NetworkPacket {
    SystemAddress sender;
    std::vector<uint8_t> data;
};

// Messages to one peer arrive in the order in which they were sent. Those that are unreliable may be missing.
enum class Delivery { kReliable, kUnreliable };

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

    // False when it cannot be tried, or stands already. What comes of it is among the received messages.
    bool Connect(const SystemAddress& address, std::string_view password);
    // Without notification the other side finds out when it waits in vain. This side receives a
    // kDisconnectionNotification in any case.
    void CloseConnection(const SystemAddress& address, bool notify);
    bool IsConnected(const SystemAddress& address) const;
    int GetIncomingConnectionCount() const;

    // False when there is no such connection.
    bool Send(std::span<const uint8_t> message, const SystemAddress& receiver, Delivery delivery);
    std::optional<NetworkPacket> Receive();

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
    void Service();
    void HandleEvent(const _ENetEvent& event);
    void HandleNewLink(_ENetPeer& link);
    void HandleLostLink(PeerConnection& connection, uint32_t reason);
    void HandleMessage(PeerConnection& connection, std::span<const uint8_t> message);
    bool ContinueHandshake(PeerConnection& connection, std::span<const uint8_t> message);
    bool DecideOnClient(PeerConnection& client, BitStream& proof);
    void HandleClockMessage(PeerConnection& connection, std::span<const uint8_t> message);
    void CheckConnections();
    void RemoveConnection(PeerConnection& connection, uint8_t eventID);
    void AddEvent(uint8_t eventID, const SystemAddress& sender);
    void AddPacket(const SystemAddress& sender, std::vector<uint8_t> data);
    bool HandleDatagram(const SystemAddress& sender, std::string_view datagram);
    void SendDatagram(const SystemAddress& receiver, std::string_view datagram);

    // Guards the host and all that both threads use.
    mutable std::mutex m_Mutex;
    _ENetHost* m_Host = nullptr;
    Thread m_Thread;
    int m_PollInterval = 1;
    Connections m_Connections;
    std::deque<NetworkPacket> m_Received;
    size_t m_ReceivedSize = 0;
    std::vector<SystemAddress> m_Pinged;

    int m_MaxConnections = 0;
    int m_MaxIncomingConnections = 0;
    std::string m_IncomingPassword;
    bool m_IsSecurityOn = false;
    SystemAddress m_OwnAddress = kNoAddress;
};
