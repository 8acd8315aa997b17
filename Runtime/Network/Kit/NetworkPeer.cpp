#include "Runtime/Network/Kit/NetworkPeer.h"

#include <enet/enet.h>

#include <algorithm>
#include <utility>

#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/NetworkInterfaces.h"
#include "Runtime/Network/Kit/PeerConnection.h"
#include "Runtime/Network/Kit/Resending.h"
#include "Runtime/Utilities/Assert.h"

enum Channel : uint8_t { kMessageChannel, kClockChannel, kChannelCount };

// Links beyond the connection limit, for peers that are logging in or being told why they are refused.
static constexpr int kSpareLinks = 64;
// Milliseconds.
static constexpr uint32_t kClockInterval = 5000;
static constexpr uint32_t kSilenceMinimum = 5000;
static constexpr uint32_t kSilenceMaximum = 10000;
static constexpr uint32_t kResendCheckInterval = 100;
// Milliseconds that a frame may spend on received packets.
static constexpr uint32_t kBatchTime = 30;
// Under a flood the thread releases the lock after this many milliseconds, for a pause in which the game's
// thread can take it.
static constexpr uint32_t kServiceTime = 2;
static constexpr double kServicePauseSeconds = 0.0002;
// In bytes. A message is handled within one frame, so its size bounds how long a peer can hold that frame.
static constexpr size_t kMaxPacketSize = 8 << 20;
static constexpr size_t kMaxMessageSize = kMaxPacketSize - SecureSession::kSealSize;

// Datagrams outside of connections. No packet of a connection begins with a P: it would be a compressed one.
static constexpr std::string_view kPingDatagram = "PING1";
static constexpr std::string_view kPongDatagram = "PONG1";
static constexpr std::string_view kPathDatagram = "PATH1";

// The peer whose host is being serviced on this thread.
static thread_local NetworkPeer* s_ServicedPeer = nullptr;

static SystemAddress ToSystemAddress(const ENetAddress& address) {
    return {address.host, address.port};
}

static uint32_t ChooseOwnHost() {
    const std::vector<uint32_t> hosts = ListInterfaceHosts();
    const uint32_t loopback = ParseHost("127.0.0.1");
    const auto outer =
        std::find_if(hosts.begin(), hosts.end(), [&](uint32_t host) { return host != loopback; });
    return outer != hosts.end() ? *outer : loopback;
}

// Whether the message, time-stamped or not, has the ID of an event that only the local peer may generate.
static bool IsLocalEvent(std::span<const uint8_t> message) {
    const bool isStamped = message.front() == kTimeStamp && message.size() > kTimeStampSize;
    const uint8_t messageID = message[isStamped ? kTimeStampSize : 0];
    return (messageID >= kConnectionAccepted && messageID < kTimeStamp) || messageID == kPong;
}

// A request for a new link is addressed to the highest link number, in the low bits of its first word.
static bool IsLinkRequest(std::string_view datagram) {
    uint16_t word = 0;
    if (datagram.size() < sizeof(ENetProtocolConnect)) return false;
    std::memcpy(&word, datagram.data(), sizeof word);
    return (ENET_NET_TO_HOST_16(word) & ENET_PROTOCOL_MAXIMUM_PEER_ID) == ENET_PROTOCOL_MAXIMUM_PEER_ID;
}

ReceiveBatch::ReceiveBatch(NetworkPeer& peer)
    : m_Peer(peer), m_RemainingCount(peer.GetReceiveQueue().GetCount()) {}

std::optional<NetworkPacket> ReceiveBatch::Next() {
    if (m_RemainingCount == 0 || (m_Deadline && IsNetworkTimeOver(*m_Deadline))) return std::nullopt;
    if (!m_Deadline) m_Deadline = GetNetworkTime() + kBatchTime;
    --m_RemainingCount;
    return m_Peer.Receive();
}

NetworkPeer::NetworkPeer() = default;

NetworkPeer::~NetworkPeer() {
    ShutDown(0);
}

bool NetworkPeer::Start(int maxConnections, uint16_t port, int pollInterval) {
    ShutDown(0);
    const ENetAddress any = {ENET_HOST_ANY, port};
    m_MaxConnections = std::clamp(maxConnections, 1, int{ENET_PROTOCOL_MAXIMUM_PEER_ID} - kSpareLinks);
    m_Host = enet_host_create(&any, static_cast<size_t>(m_MaxConnections + kSpareLinks), kChannelCount, 0, 0);
    if (!m_Host) return false;
    m_Host->maximumPacketSize = kMaxPacketSize;
    m_Host->intercept = &InterceptDatagram;
    m_PendingLinks.Reset(*m_Host);
    m_OwnAddress = {ChooseOwnHost(), m_Host->address.port};
    m_MaxIncomingConnections = 0;
    m_PollInterval = pollInterval;
    m_Thread.Run(&RunThread, this);
    return true;
}

void NetworkPeer::ShutDown(int notificationTime) {
    if (!m_Host) return;
    m_Thread.WaitForExit();
    m_Host->intercept = nullptr;
    SendQueuedMessages();
    for (const auto& connection : m_Connections) {
        m_Outgoing.RemoveReceiver(connection->GetAddress());
        if (connection->IsEstablished() && notificationTime > 0) {
            enet_peer_disconnect_later(connection->GetLink(), kDisconnectionNotification);
        } else {
            enet_peer_disconnect_now(connection->GetLink(), kDisconnectionNotification);
        }
    }
    FinishLinks(*m_Host, static_cast<uint32_t>(std::max(notificationTime, 0)), kDisconnectionNotification);
    enet_host_destroy(m_Host);
    m_Host = nullptr;
    m_OwnAddress = kNoAddress;
    m_Connections.clear();
    m_Received.Clear();
    m_Pinged.clear();
    m_ExtraIncomingCount = 0;
}

void NetworkPeer::SetMaxIncomingConnections(int count) {
    const std::lock_guard lock(m_Mutex);
    m_MaxIncomingConnections = std::clamp(count, 0, m_MaxConnections);
}

void NetworkPeer::SetIncomingPassword(std::string_view password) {
    const std::lock_guard lock(m_Mutex);
    WipeSecret(m_IncomingPassword);
    m_IncomingPassword = password;
}

std::string NetworkPeer::GetIncomingPassword() const {
    const std::lock_guard lock(m_Mutex);
    return m_IncomingPassword;
}

void NetworkPeer::SetSecurity(bool isOn) {
    const std::lock_guard lock(m_Mutex);
    m_IsSecurityOn = isOn;
}

bool NetworkPeer::Connect(const SystemAddress& address, std::string_view password) {
    const std::lock_guard lock(m_Mutex);
    if (!m_Host || !address.IsAssigned() || address.host == 0 || address.port == 0) return false;
    if (const PeerConnection* connection = FindConnection(address)) return !connection->IsIncoming();
    MakeRoomForLink();
    const ENetAddress target = {address.host, address.port};
    ENetPeer* link = enet_host_connect(m_Host, &target, kChannelCount, 0);
    if (!link) return false;
    auto& connection =
        m_Connections.emplace_back(std::make_unique<PeerConnection>(link, address, false, password));
    connection->nextCheckTime = GetNetworkTime() + kHandshakeTime;
    link->data = connection.get();
    return true;
}

void NetworkPeer::CloseConnection(const SystemAddress& address, bool notify) {
    const std::lock_guard lock(m_Mutex);
    if (PeerConnection* connection = FindConnection(address)) Close(*connection, notify);
}

void NetworkPeer::Close(PeerConnection& connection, bool notify) {
    SendQueuedMessages();
    ENetPeer* link = connection.GetLink();
    RemoveConnection(connection, kDisconnectionNotification);
    if (notify) {
        enet_peer_disconnect_later(link, kDisconnectionNotification);
    } else {
        enet_peer_reset(link);
    }
}

int NetworkPeer::GetIncomingConnectionCount() const {
    const std::lock_guard lock(m_Mutex);
    return CountIncomingConnections();
}

bool NetworkPeer::IsFull() const {
    const std::lock_guard lock(m_Mutex);
    return !HasRoom();
}

// Fails only on a link that is closing, which the game learns from that link's event.
static void SendOnChannel(PeerConnection& connection, Channel channel, std::span<const uint8_t> message,
                          Delivery delivery) {
    const uint32_t flags = delivery == Delivery::kReliable ? uint32_t{ENET_PACKET_FLAG_RELIABLE}
                                                           : uint32_t{ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT};
    ENetPacket* packet = enet_packet_create(message.data(), message.size(), flags);
    if (packet && enet_peer_send(connection.GetLink(), channel, packet) != 0) enet_packet_destroy(packet);
}

bool NetworkPeer::Send(std::span<const uint8_t> message, const SystemAddress& receiver, Delivery delivery) {
    return Send(std::make_shared<const BitStream>(message), receiver, delivery);
}

bool NetworkPeer::Send(SharedMessage message, const SystemAddress& receiver, Delivery delivery) {
    return message->GetBytes().size() <= kMaxMessageSize &&
           m_Outgoing.Push(std::move(message), receiver, delivery);
}

void NetworkPeer::SendQueuedMessages() {
    for (const SendQueue::Message& message : m_Outgoing.TakeAll()) {
        PeerConnection* connection = FindConnection(message.receiver);
        ORVEL_ASSERT(connection && connection->IsEstablished());
        const std::span<const uint8_t> bytes = message.data->GetBytes();
        if (connection->IsSealed()) {
            SendOnChannel(*connection, kMessageChannel, connection->GetSession().Seal(bytes),
                          message.delivery);
        } else {
            SendOnChannel(*connection, kMessageChannel, bytes, message.delivery);
        }
    }
}

void NetworkPeer::Ping(const SystemAddress& address) {
    const std::lock_guard lock(m_Mutex);
    if (!m_Host) return;
    m_Pinged.push_back(address);
    SendDatagram(address, kPingDatagram);
}

void NetworkPeer::OpenPathFrom(const SystemAddress& address) {
    // Repeated, since datagrams can be lost.
    constexpr int kCount = 3;
    const std::lock_guard lock(m_Mutex);
    for (int i = 0; m_Host && i < kCount; ++i) SendDatagram(address, kPathDatagram);
}

SystemAddress NetworkPeer::GetExternalAddress() const {
    const std::lock_guard lock(m_Mutex);
    for (const auto& connection : m_Connections)
        if (connection->IsEstablished()) return connection->GetExternalAddress();
    return kUnassignedAddress;
}

int NetworkPeer::GetLastPing(const SystemAddress& address) const {
    const std::lock_guard lock(m_Mutex);
    PeerConnection* connection = FindConnection(address);
    return connection ? connection->GetClock().GetRoundTripTime() : -1;
}

PeerConnection* NetworkPeer::FindConnection(const SystemAddress& address) const {
    // Prefers the established connection to pending ones from the same address.
    PeerConnection* found = nullptr;
    for (const auto& connection : m_Connections) {
        if (connection->GetAddress() != address) continue;
        if (connection->IsEstablished()) return connection.get();
        found = connection.get();
    }
    return found;
}

int NetworkPeer::CountIncomingConnections() const {
    const auto isCounted = [](const auto& connection) {
        return connection->IsIncoming() && connection->IsEstablished();
    };
    return static_cast<int>(std::ranges::count_if(m_Connections, isCounted)) + m_ExtraIncomingCount;
}

void NetworkPeer::AddEvent(MessageID eventID, const SystemAddress& sender) {
    m_Received.Push({sender, {eventID}});
}

void NetworkPeer::RemoveConnection(PeerConnection& connection, std::optional<MessageID> eventID) {
    const SystemAddress address = connection.GetAddress();
    connection.GetLink()->data = nullptr;
    if (connection.IsEstablished()) m_Outgoing.RemoveReceiver(address);
    std::erase_if(m_Connections, [&](const auto& entry) { return entry.get() == &connection; });
    // Last: the game may answer the event at once, and what it then sent over the old connection would be
    // lost.
    if (eventID) AddEvent(*eventID, address);
}

void NetworkPeer::DropLink(ENetPeer& link, MessageID reason) {
    if (link.data) HandleLostLink(*static_cast<PeerConnection*>(link.data), reason);
    enet_peer_reset(&link);
}

void NetworkPeer::MakeRoomForLink() {
    if (ENetPeer* victim = m_PendingLinks.ChooseVictim()) DropLink(*victim, kConnectionAttemptFailed);
}

// The peer's own thread.

void* NetworkPeer::RunThread(void* self) {
    NetworkPeer& peer = *static_cast<NetworkPeer*>(self);
    bool isBusy = false;
    while (!peer.m_Thread.IsQuitRequested()) {
        if (isBusy) {
            Thread::Sleep(kServicePauseSeconds);
        } else {
            enet_uint32 condition = ENET_SOCKET_WAIT_RECEIVE;
            enet_socket_wait(peer.m_Host->socket, &condition, static_cast<enet_uint32>(peer.m_PollInterval));
        }
        const std::lock_guard lock(peer.m_Mutex);
        isBusy = peer.Service();
    }
    return nullptr;
}

bool NetworkPeer::Service() {
    s_ServicedPeer = this;
    SendQueuedMessages();
    const uint32_t deadline = GetNetworkTime() + kServiceTime;
    ENetEvent event;
    while (enet_host_service(m_Host, &event, 0) > 0) {
        HandleEvent(event);
        if (IsNetworkTimeOver(deadline)) break;
    }
    CheckConnections();
    return IsNetworkTimeOver(deadline);
}

void NetworkPeer::HandleEvent(const ENetEvent& event) {
    // Null for a new link, and for one that this side has closed.
    PeerConnection* connection = static_cast<PeerConnection*>(event.peer->data);
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
        if (!connection) HandleNewLink(*event.peer);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
        if (connection) HandleLostLink(*connection, event.data);
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
        const std::span<const uint8_t> message(event.packet->data, event.packet->dataLength);
        if (connection && event.channelID == kMessageChannel) {
            HandleMessage(*connection, message);
        } else if (connection && connection->IsEstablished()) {
            HandleClockMessage(*connection, message);
        }
        enet_packet_destroy(event.packet);
    }
}

void NetworkPeer::HandleNewLink(ENetPeer& link) {
    auto& connection = m_Connections.emplace_back(
        std::make_unique<PeerConnection>(&link, ToSystemAddress(link.address), true, m_IncomingPassword));
    link.data = connection.get();
    enet_peer_timeout(&link, 0, kSilenceMinimum, kSilenceMaximum);
    // Otherwise the transport takes a rising latency for congestion, and drops nearly all unreliable
    // messages.
    enet_peer_throttle_configure(&link, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                 ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
    SendOnChannel(*connection, kMessageChannel, connection->MakeChallenge(m_IsSecurityOn).GetBytes(),
                  Delivery::kReliable);
}

// The reason comes from the other side, and may be any number. The game is not notified of a client that
// never logged in.
void NetworkPeer::HandleLostLink(PeerConnection& connection, uint32_t reason) {
    std::optional<MessageID> eventID;
    if (connection.IsEstablished()) {
        eventID = reason == kDisconnectionNotification ? kDisconnectionNotification : kConnectionLost;
    } else if (!connection.IsIncoming()) {
        const bool isRefusal = reason == kNoFreeIncomingConnections || reason == kPublicKeyMismatch ||
                               reason == kConnectionBanned || reason == kInvalidPassword;
        eventID = isRefusal ? static_cast<MessageID>(reason) : kConnectionAttemptFailed;
    }
    RemoveConnection(connection, eventID);
}

void NetworkPeer::HandleMessage(PeerConnection& connection, std::span<const uint8_t> message) {
    if (!connection.IsEstablished()) return ContinueLogin(connection, BitStream(message));
    std::vector<uint8_t> data;
    if (!connection.IsSealed()) {
        data.assign(message.begin(), message.end());
    } else if (!connection.GetSession().Open(message, data)) {
        data.clear();
    }
    // A server behind a proxy has no link of its own to close, and sends the notification as a message.
    if (!connection.IsIncoming() && data.size() == 1 && data.front() == kDisconnectionNotification)
        return Close(connection, true);
    if (data.empty() || IsLocalEvent(data)) {
        AddEvent(kModifiedPacket, connection.GetAddress());
        return;
    }
    uint32_t time = 0;
    if (data.front() == kTimeStamp && data.size() > sizeof time) {
        std::memcpy(&time, &data[1], sizeof time);
        time = connection.GetClock().ToOwnTime(time);
        std::memcpy(&data[1], &time, sizeof time);
    }
    m_Received.Push({connection.GetAddress(), std::move(data)});
}

void NetworkPeer::ContinueLogin(PeerConnection& connection, BitStream message) {
    ENetPeer& link = *connection.GetLink();
    if (connection.GetStage() == PeerConnection::Stage::kAwaitingAnswer) {
        connection.answer = std::move(message);
        return;
    }
    if (connection.GetStage() == PeerConnection::Stage::kAwaitingChallenge) {
        enet_peer_timeout(&link, 0, kSilenceMinimum, kSilenceMaximum);
        BitStream answer;
        if (!connection.AnswerChallenge(message, answer)) return DropLink(link, kConnectionAttemptFailed);
        return SendOnChannel(connection, kMessageChannel, answer.GetBytes(), Delivery::kReliable);
    }
    const PeerConnection::Verdict verdict = connection.ReadAcceptance(message);
    if (verdict == PeerConnection::Verdict::kMalformed) return DropLink(link, kConnectionAttemptFailed);
    if (verdict == PeerConnection::Verdict::kWrongPassword) return DropLink(link, kInvalidPassword);
    m_Outgoing.AddReceiver(connection.GetAddress());
    AddEvent(kConnectionAccepted, connection.GetAddress());
}

PeerConnection* NetworkPeer::FindAnsweredChallenge() const {
    const auto isReady = [&](const auto& connection) {
        return connection->answer && m_PendingLinks.MayLogIn(connection->GetAddress().host);
    };
    const auto found = std::ranges::find_if(m_Connections, isReady);
    return found != m_Connections.end() ? found->get() : nullptr;
}

void NetworkPeer::DecideOnClient(PeerConnection& client, BitStream answer) {
    ENetPeer& link = *client.GetLink();
    const PeerConnection::Verdict verdict = client.ReadAnswer(answer);
    if (verdict == PeerConnection::Verdict::kMalformed) return DropLink(link, kConnectionAttemptFailed);
    const bool isPasswordRight = verdict == PeerConnection::Verdict::kAccepted;
    if (!isPasswordRight) m_PendingLinks.NoteWrongPassword(client.GetAddress().host);
    // A peer that was cut off and connects again replaces its old connection, which would take seconds to
    // time out.
    const PeerConnection* old = FindConnection(client.GetAddress());
    if (isPasswordRight && old->IsEstablished()) DropLink(*old->GetLink(), kConnectionLost);
    const bool isFull = !HasRoom();
    if (isFull || !isPasswordRight) {
        RemoveConnection(client, std::nullopt);
        enet_peer_disconnect(&link, isFull ? kNoFreeIncomingConnections : kInvalidPassword);
        return;
    }
    SendOnChannel(client, kMessageChannel, client.MakeAcceptance().GetBytes(), Delivery::kReliable);
    client.nextCheckTime = GetNetworkTime() + kClockInterval;
    m_Outgoing.AddReceiver(client.GetAddress());
    AddEvent(kNewIncomingConnection, client.GetAddress());
}

// A request is empty; a reply holds the time.
void NetworkPeer::HandleClockMessage(PeerConnection& connection, std::span<const uint8_t> message) {
    uint32_t time = GetNetworkTime();
    if (message.empty()) {
        BitStream answer;
        answer.Write(time);
        SendOnChannel(connection, kClockChannel, answer.GetBytes(), Delivery::kUnreliable);
    } else if (BitStream(message).Read(time)) {
        connection.GetClock().FinishMeasuring(time);
    }
}

void NetworkPeer::CheckConnections() {
    if (GetNetworkTime() - m_LastResendCheck >= kResendCheckInterval) {
        m_LastResendCheck = GetNetworkTime();
        for (const auto& connection : m_Connections) {
            ENetPeer& link = *connection->GetLink();
            LimitResendDelays(link);
            if (connection->IsEstablished())
                m_Outgoing.SetBacklogSize(connection->GetAddress(), MeasureBacklog(link));
        }
    }
    while (PeerConnection* client = FindAnsweredChallenge())
        DecideOnClient(*client, *std::exchange(client->answer, std::nullopt));
    for (ENetPeer* link : m_PendingLinks.FindExpired()) DropLink(*link, kConnectionAttemptFailed);
    for (size_t i = m_Connections.size(); i-- > 0;) {
        PeerConnection& connection = *m_Connections[i];
        if (!IsNetworkTimeOver(connection.nextCheckTime)) continue;
        if (connection.IsEstablished()) {
            connection.nextCheckTime = GetNetworkTime() + kClockInterval;
            connection.GetClock().StartMeasuring();
            SendOnChannel(connection, kClockChannel, {}, Delivery::kUnreliable);
        } else if (!connection.IsIncoming()) {
            DropLink(*connection.GetLink(), kConnectionAttemptFailed);
        }
    }
}

int NetworkPeer::InterceptDatagram(ENetHost* host, ENetEvent*) {
    const std::string_view datagram(reinterpret_cast<const char*>(host->receivedData),
                                    host->receivedDataLength);
    return s_ServicedPeer->HandleDatagram(ToSystemAddress(host->receivedAddress), datagram) ? 1 : 0;
}

// Returns true to keep the datagram from the host.
bool NetworkPeer::HandleDatagram(const SystemAddress& sender, std::string_view datagram) {
    // Unacknowledged, the sender has to wait until the game has caught up with it.
    if (m_Received.IsFullFor(sender)) return true;
    if (IsLinkRequest(datagram)) MakeRoomForLink();
    if (datagram == kPingDatagram) {
        if (HasRoom()) SendDatagram(sender, kPongDatagram);
        return true;
    }
    // Unsolicited pongs are dropped.
    if (datagram == kPongDatagram && std::erase(m_Pinged, sender) > 0) AddEvent(kPong, sender);
    return datagram == kPongDatagram || datagram == kPathDatagram || IsForEarlierLink(*m_Host, datagram);
}

void NetworkPeer::SendDatagram(const SystemAddress& receiver, std::string_view datagram) {
    const ENetAddress address = {receiver.host, receiver.port};
    ENetBuffer buffer;
    buffer.data = const_cast<char*>(datagram.data());
    buffer.dataLength = datagram.size();
    enet_socket_send(m_Host->socket, &address, &buffer, 1);
}
