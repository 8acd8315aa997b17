#include "Runtime/Network/Kit/NetworkPeer.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "Runtime/Network/Kit/NATPunchthrough.h"
#include "Runtime/Network/Kit/PeerConnection.h"
#include "Tests/Network/DatagramSocket.h"

namespace {
class Peers : public testing::Test {
 protected:
    void StartServer(int connections) {
        ASSERT_TRUE(server.Start(connections, 0, 1));
        server.SetMaxIncomingConnections(connections);
    }
    void Connect(NetworkPeer& client, const std::string& password = "") {
        ASSERT_TRUE(client.IsActive() || client.Start(2, 0, 1));
        ASSERT_TRUE(client.Connect(GetAddressOf(server), password));
    }
    void ExpectConnected(NetworkPeer& client) {
        ASSERT_EQ(WaitForMessageID(client), kConnectionAccepted);
        ASSERT_EQ(WaitForMessageID(server), kNewIncomingConnection);
    }

    NetworkPeer server;
    NetworkPeer client;
};
}  // namespace

TEST_F(Peers, MessagesArriveWholeAndInOrder) {
    for (const bool isSealed : {false, true}) {
        SCOPED_TRACE(isSealed);
        server.SetSecurity(isSealed);
        StartServer(1);
        Connect(client);
        ExpectConnected(client);
        const SystemAddress to = GetAddressOf(server);
        Bytes large(100000);
        for (size_t i = 0; i < large.size(); ++i) large[i] = static_cast<uint8_t>(100 + i % 99);
        for (uint8_t i = 0; i < 50; ++i)
            ASSERT_TRUE(client.Send(Bytes{100, i}, to, i % 2 ? Delivery::kReliable : Delivery::kUnreliable));
        ASSERT_TRUE(client.Send(large, to, Delivery::kReliable));
        int last = -1;
        int reliableCount = 0;
        NetworkPacket packet = WaitForPacket(server);
        for (; packet.data.size() == 2; packet = WaitForPacket(server)) {
            EXPECT_GT(packet.data[1], last);
            last = packet.data[1];
            reliableCount += last % 2;
        }
        EXPECT_EQ(reliableCount, 25);
        EXPECT_EQ(packet.data, large);

        // Each side knows the other's address and its own external one.
        EXPECT_EQ(packet.sender, GetAddressOf(client));
        EXPECT_EQ(client.GetExternalAddress(), GetAddressOf(client));
        EXPECT_EQ(server.GetExternalAddress(), GetAddressOf(server));
        EXPECT_GE(client.GetLastPing(to), 0);
        EXPECT_LT(client.GetLastPing(to), 5000);

        client.ShutDown(1000);
        EXPECT_EQ(WaitForMessageID(server), kDisconnectionNotification);
        EXPECT_FALSE(server.Send(Bytes{100}, packet.sender, Delivery::kReliable));
    }
}

TEST_F(Peers, ConnectionOutlastsManyLossesOfOneMessage) {
    constexpr int kLosses = 14;
    const Bytes unlucky(20, 'U');
    StartServer(1);
    DatagramSocket toClient, toServer;
    const SystemAddress relay = toClient.Bind();
    ASSERT_TRUE(client.Start(1, 0, 1) && client.Connect(relay, ""));
    int lossCount = 0;
    const auto relayUntil = [&](auto condition) {
        return WaitUntil([&] {
            for (Bytes datagram; !(datagram = toClient.Receive()).empty();) {
                const bool isLost = !std::ranges::search(datagram, unlucky).empty() && lossCount++ < kLosses;
                if (!isLost) toServer.Send(datagram, GetAddressOf(server));
            }
            for (Bytes datagram; !(datagram = toServer.Receive()).empty();)
                toClient.Send(datagram, GetAddressOf(client));
            return condition();
        });
    };
    ASSERT_TRUE(relayUntil([&] { return client.Send(unlucky, relay, Delivery::kReliable); }));
    ASSERT_EQ(WaitForMessageID(server), kNewIncomingConnection);
    // Later messages are acknowledged meanwhile, and wait for their turn.
    ASSERT_TRUE(relayUntil([&] {
        return !client.Send(Bytes{100}, relay, Delivery::kReliable) ||
               server.GetReceiveQueue().GetCount() > 0;
    }));
    EXPECT_EQ(server.Receive().value_or(NetworkPacket()).data, unlucky);
}

TEST_F(Peers, RefuseWrongPasswordsAndExcessClients) {
    StartServer(1);
    server.SetIncomingPassword("secret");
    const uint32_t start = GetNetworkTime();
    for (const char* wrong : {"", "Secret", "secret "}) {
        Connect(client, wrong);
        EXPECT_EQ(WaitForMessageID(client), kInvalidPassword) << wrong;
    }
    // One guess a second.
    EXPECT_GE(GetNetworkTime() - start, 2000u);
    Connect(client, "secret");
    ExpectConnected(client);
    NetworkPeer second;
    Connect(second, "secret");
    EXPECT_EQ(WaitForMessageID(second), kNoFreeIncomingConnections);
    // Refused clients cause no event on the server.
    EXPECT_FALSE(server.Receive());

    // Closing a connection makes room for another.
    server.CloseConnection(GetAddressOf(client), true);
    EXPECT_EQ(WaitForMessageID(client), kDisconnectionNotification);
    EXPECT_EQ(WaitForMessageID(server), kDisconnectionNotification);
    Connect(second, "secret");
    ExpectConnected(second);
}

// What the game sends in answer to the event must not be taken for the old connection, and dropped with it.
TEST_F(Peers, AreDisconnectedByTheTimeTheyReportIt) {
    // The moment between the two is short.
    constexpr int kAttempts = 100;
    StartServer(1);
    for (int i = 0; i < kAttempts; ++i) {
        Connect(client);
        ExpectConnected(client);
        server.CloseConnection(GetAddressOf(client), true);
        while (client.GetReceiveQueue().GetCount() == 0) {
        }
        ASSERT_FALSE(client.IsConnected(GetAddressOf(server))) << "attempt " << i;
        ASSERT_EQ(WaitForMessageID(client), kDisconnectionNotification);
        ASSERT_EQ(WaitForMessageID(server), kDisconnectionNotification);
    }
}

TEST_F(Peers, ConnectionAttemptTimesOut) {
    DatagramSocket silent;
    const SystemAddress nobody = silent.Bind();
    ASSERT_TRUE(client.Start(2, 0, 1));
    EXPECT_FALSE(client.Connect({0, 5000}, ""));
    EXPECT_TRUE(client.Connect(nobody, ""));
    EXPECT_TRUE(client.Connect(nobody, ""));  // still the same attempt
    AdvanceNetworkTime(kHandshakeTime);
    EXPECT_EQ(WaitForMessageID(client), kConnectionAttemptFailed);
    EXPECT_FALSE(client.Receive());
}

TEST_F(Peers, RepeatedFarewellDoesNotEndTheNextAttempt) {
    DatagramSocket other;
    const SystemAddress address = other.Bind();
    ASSERT_TRUE(client.Start(2, 0, 1) && client.Connect(address, ""));
    // To link 0, with a time: the command to disconnect, and its reason.
    other.Send({0x80, 0, 0, 1, 0x84, 0xFF, 0, 2, 0, 0, 0, kInvalidPassword}, GetAddressOf(client));
    // The pong shows that the peer has read the farewell.
    client.Ping(address);
    other.Send({'P', 'O', 'N', 'G', '1'}, GetAddressOf(client));
    EXPECT_EQ(WaitForMessageID(client), kPong);
    AdvanceNetworkTime(kHandshakeTime);
    EXPECT_EQ(WaitForMessageID(client), kConnectionAttemptFailed);
}

TEST_F(Peers, AnswerPingsWhileThereIsRoom) {
    StartServer(1);
    ASSERT_TRUE(client.Start(2, 0, 1));
    client.Ping(GetAddressOf(server));
    const NetworkPacket pong = WaitForPacket(client);
    EXPECT_EQ(pong.data, Bytes{kPong});
    EXPECT_EQ(pong.sender, GetAddressOf(server));
    // A full server keeps silent: the next thing that arrives is another server's answer.
    NetworkPeer full, open;
    ASSERT_TRUE(full.Start(1, 0, 1) && open.Start(1, 0, 1));
    open.SetMaxIncomingConnections(1);
    client.Ping(GetAddressOf(full));
    client.Ping(GetAddressOf(open));
    EXPECT_EQ(WaitForPacket(client).sender, GetAddressOf(open));
}

TEST_F(Peers, TimesArriveOnTheReceiversClock) {
    StartServer(1);
    Connect(client);
    ExpectConnected(client);
    BitStream message;
    message.Write(uint8_t{kTimeStamp});
    message.Write(GetNetworkTime());
    message.Write(uint8_t{100});
    ASSERT_TRUE(client.Send(message.GetBytes(), GetAddressOf(server), Delivery::kReliable));
    BitStream arrived(WaitForPacket(server).data);
    uint8_t messageID = 0;
    uint32_t time = 0;
    ASSERT_TRUE(arrived.Read(messageID) && arrived.Read(time));
    // Both peers share one clock here, so any difference is measuring error.
    EXPECT_LE(std::abs(static_cast<int32_t>(GetNetworkTime() - time)), 5000);
}

TEST_F(Peers, ClientsCannotForgeConnectionEvents) {
    StartServer(1);
    Connect(client);
    ExpectConnected(client);
    for (const uint8_t messageID :
         {kConnectionAccepted, kDisconnectionNotification, kConnectionLost, kPong}) {
        ASSERT_TRUE(client.Send(Bytes{messageID}, GetAddressOf(server), Delivery::kReliable));
        EXPECT_EQ(WaitForMessageID(server), kModifiedPacket);
        ASSERT_TRUE(
            client.Send(Bytes{kTimeStamp, 0, 0, 0, 0, messageID}, GetAddressOf(server), Delivery::kReliable));
        EXPECT_EQ(WaitForMessageID(server), kModifiedPacket);
    }
}

TEST_F(Peers, SurviveRandomDatagrams) {
    StartServer(2);
    DatagramSocket stranger;
    std::mt19937 random(20090617);
    for (int i = 0; i < 3000; ++i) {
        Bytes datagram(random() % 80);
        for (uint8_t& byte : datagram) byte = static_cast<uint8_t>(random());
        // Many look like the beginning of a connection: to peer 0xFFF, one command.
        if (datagram.size() > 8 && i % 2) std::memcpy(datagram.data(), "\x8F\xFF\x00\x01\x82\xFF\x00\x01", 8);
        stranger.Send(datagram, GetAddressOf(server));
        if (i % 100 == 0) Thread::Sleep(0.001);
    }
    Connect(client);
    ExpectConnected(client);
}

TEST_F(Peers, HalfOpenLinksKeepNobodyOut) {
    const Bytes request = DatagramSocket().CaptureLinkRequest();
    // Behind the datagram's header, the command's header and the link's parameters.
    constexpr size_t kConnectIDOffset = 44;
    ASSERT_GT(request.size(), kConnectIDOffset);
    for (const size_t socketCount : {1, 100}) {
        SCOPED_TRACE(socketCount);
        StartServer(1);
        std::vector<DatagramSocket> sockets(socketCount);
        for (size_t i = 0; i < 100; ++i) {
            Bytes datagram = request;
            datagram[kConnectIDOffset] = static_cast<uint8_t>(i);
            sockets[i % socketCount].Send(datagram, GetAddressOf(server));
        }
        NetworkPeer honest;
        Connect(honest);
        ExpectConnected(honest);
    }
}

// A request that is repeated opens a new link only once the old one is gone. Left to itself, the transport
// would keep that for longer than this test waits.
TEST_F(Peers, HalfOpenLinksExpire) {
    // In the answer, behind the two headers and the link's number. It changes with each use of a link.
    constexpr size_t kSessionOffset = 10;
    const Bytes request = DatagramSocket().CaptureLinkRequest();
    StartServer(1);
    DatagramSocket stranger;
    stranger.Send(request, GetAddressOf(server));
    const uint8_t session = stranger.WaitForDatagram().at(kSessionOffset);
    AdvanceNetworkTime(kHandshakeTime);
    EXPECT_TRUE(WaitUntil([&] {
        stranger.Send(request, GetAddressOf(server));
        const Bytes answer = stranger.Receive();
        return answer.size() > kSessionOffset && answer[kSessionOffset] != session;
    }));
    EXPECT_FALSE(server.Receive());
}

TEST(PeerConnection, BothSidesProveThePassword) {
    using Verdict = PeerConnection::Verdict;
    // In the challenge, behind the version and the salt.
    constexpr size_t kSealingByte = 20;
    const struct {
        const char* serverPassword;
        const char* clientPassword;
        bool isSealingBitFlipped;
        Verdict verdict;
    } cases[] = {
        {"clover", "clover", false, Verdict::kAccepted},     {"", "", false, Verdict::kAccepted},
        {"guess", "clover", false, Verdict::kWrongPassword}, {"", "clover", false, Verdict::kWrongPassword},
        {"clover", "clover", true, Verdict::kWrongPassword},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        PeerConnection server(nullptr, kNoAddress, true, row.serverPassword);
        PeerConnection client(nullptr, kNoAddress, false, row.clientPassword);
        const BitStream sent = server.MakeChallenge(true);
        Bytes bytes(sent.GetBytes().begin(), sent.GetBytes().end());
        if (row.isSealingBitFlipped) bytes[kSealingByte] ^= 0x80;
        BitStream challenge(bytes), answer;
        ASSERT_TRUE(client.AnswerChallenge(challenge, answer));
        EXPECT_EQ(client.IsSealed(), !row.isSealingBitFlipped);
        EXPECT_EQ(server.ReadAnswer(answer), row.verdict);
        // A false server accepts whatever it was sent.
        BitStream acceptance = server.MakeAcceptance();
        EXPECT_EQ(client.ReadAcceptance(acceptance), row.verdict);
        EXPECT_EQ(client.IsEstablished(), row.verdict == Verdict::kAccepted);
    }
}

TEST_F(Peers, BatchEndsWithWhatWasWaitingOrWithItsTime) {
    StartServer(1);
    Connect(client);
    ExpectConnected(client);
    const auto sendOne = [&](size_t expectedCount) {
        ASSERT_TRUE(client.Send(Bytes{100}, GetAddressOf(server), Delivery::kReliable));
        ASSERT_TRUE(WaitForPacketCount(server, expectedCount));
    };
    sendOne(1);
    ReceiveBatch first(server);
    sendOne(2);
    EXPECT_TRUE(first.Next());
    EXPECT_FALSE(first.Next());

    sendOne(2);
    ReceiveBatch second(server);
    EXPECT_TRUE(second.Next());
    AdvanceNetworkTime(100);
    EXPECT_FALSE(second.Next());
}

// A minimal facilitator, which sends each of its two clients the other's address.
TEST_F(Peers, MeetThroughAFacilitator) {
    StartServer(1);
    NetworkPeer facilitator;
    ASSERT_TRUE(facilitator.Start(2, 0, 1));
    facilitator.SetMaxIncomingConnections(2);
    const SystemAddress meetingPlace = GetAddressOf(facilitator);
    ASSERT_TRUE(client.Start(2, 0, 1));
    for (NetworkPeer* guest : {&server, &client}) {
        ASSERT_TRUE(guest->Connect(meetingPlace, ""));
        ASSERT_EQ(WaitForMessageID(*guest), kConnectionAccepted);
        ASSERT_EQ(WaitForMessageID(facilitator), kNewIncomingConnection);
    }
    server.SetIncomingPassword("secret");
    NATPunchthrough fromServer(server), fromClient(client);
    fromClient.ConnectThrough(meetingPlace, GetAddressOf(server), "secret");

    BitStream request(WaitForPacket(facilitator).data);
    uint8_t messageID = 0;
    SystemAddress target;
    ASSERT_TRUE(request.Read(messageID) && request.Read(target));
    EXPECT_EQ(messageID, kNATPunchthroughRequest);
    EXPECT_EQ(target, GetAddressOf(server));
    const auto tell = [&](const NetworkPeer& guest, const NetworkPeer& other) {
        BitStream message;
        message.Write(uint8_t{kNATConnectTo});
        message.Write(GetAddressOf(other));
        facilitator.Send(message.GetBytes(), GetAddressOf(guest), Delivery::kReliable);
    };
    tell(server, client);
    tell(client, server);
    EXPECT_TRUE(fromServer.HandlePacket(WaitForPacket(server)));
    EXPECT_TRUE(fromClient.HandlePacket(WaitForPacket(client)));
    ExpectConnected(client);
}
