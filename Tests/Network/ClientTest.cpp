// The network manager as a client, and what leads it to its server.

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Tests/Network/NetworkFixture.h"

namespace {

// A server, facilitator or proxy in the hands of the test.
class Host {
 public:
    Host() {
        EXPECT_TRUE(peer.Start(4, 0, 1));
        peer.SetMaxIncomingConnections(4);
    }
    SystemAddress GetAddress() const { return GetAddressOf(peer); }

    // The next message, while the game goes on.
    NetworkPacket Wait() {
        std::optional<NetworkPacket> packet;
        EXPECT_TRUE(WaitUntil([&] {
            GetNetworkManager().NetworkUpdate();
            return (packet = peer.Receive()).has_value();
        }));
        return packet.value_or(NetworkPacket());
    }
    BitStream WaitFor(uint8_t messageID) {
        NetworkPacket packet = Wait();
        while (!packet.data.empty() && packet.data.front() != messageID) packet = Wait();
        BitStream message(packet.data);
        uint8_t found = 0;
        EXPECT_TRUE(message.Read(found));
        EXPECT_EQ(found, messageID);
        guest = packet.sender;
        return message;
    }
    void Send(const BitStream& message) { peer.Send(message.GetBytes(), guest, Delivery::kReliable); }

    NetworkPeer peer;
    SystemAddress guest;
};

template <class... Values>
BitStream MakeMessage(uint8_t messageID, Values... values) {
    BitStream stream;
    stream.Write(messageID);
    (stream.Write(values), ...);
    return stream;
}

// To player 3, who gets the batches 4 and 7.
BitStream MakeGreeting() {
    return MakeMessage(kServerInit, uint32_t{1}, 0, 3, 50, 2, 4, 7);
}

bool WaitForPeerType(NetworkPeerType type) {
    return WaitUntil([&] {
        GetNetworkManager().NetworkUpdate();
        return GetNetworkManager().GetPeerType() == type;
    });
}

}  // namespace

TEST_F(NetworkTest, ClientConnectsToTheFirstHostThatAnswers) {
    Host server;
    const std::string here = "127.0.0.1";
    server.peer.SetIncomingPassword("clover");
    ASSERT_EQ(Manager().Connect({here, "", here}, server.GetAddress().port, 0, "clover"), 0);
    server.WaitFor(kNewIncomingConnection);
    uint32_t version = 0;
    EXPECT_TRUE(server.WaitFor(kClientInit).Read(version));
    EXPECT_EQ(version, 1u);
    EXPECT_FALSE(Manager().IsClient());
    server.Send(MakeGreeting());
    ASSERT_TRUE(WaitForPeerType(kPeerClient));
    EXPECT_EQ(Manager().GetOwnPlayerID(), 3);
    EXPECT_EQ(Manager().AllocateViewID(), NetworkViewID::Allocated(200));

    // It does not listen to what it says itself, and is greeted once.
    NetworkView& view = MakeView(NetworkViewID::Allocated(350));
    EXPECT_TRUE(Manager().IsMine(view.GetViewID()));
    BitStream state = MakeMessage(kInitialState);
    view.GetViewID().Write(state);
    for (int i = 0; i < 10; ++i) state.Write(0xFFFFFFFF);
    server.Send(state);
    server.Send(MakeMessage(kServerInit, uint32_t{1}, 0, 9, 50, 0));
    EXPECT_EQ(server.WaitFor(kTimeStamp).GetBytes()[5], kInitialState);
    EXPECT_EQ(FindSibling<Transform>(view)->GetLocalPosition(), Vector3f::zero);

    server.peer.ShutDown(1000);
    EXPECT_TRUE(WaitForPeerType(kPeerDisconnected));
    EXPECT_TRUE(Manager().GetPlayers().IsEmpty());
}

TEST_F(NetworkTest, ClientReachesItsServerThroughAProxy) {
    Host proxy;
    Manager().SetUseProxy(true);
    Manager().SetProxyAddress(proxy.GetAddress());
    ASSERT_EQ(Manager().Connect("10.0.0.9", 2500, 0, ""), 0);
    proxy.WaitFor(kNewIncomingConnection);
    BitStream request = proxy.WaitFor(kProxyClientInit);
    // 32 + 48 + 1 + 1 + 32 bits, filled up to whole bytes.
    EXPECT_EQ(request.GetUnreadBitCount(), 120u);
    uint32_t version = 0;
    SystemAddress server;
    EXPECT_TRUE(request.Read(version) && request.Read(server));
    EXPECT_EQ(ToString(server), "10.0.0.9:2500");

    proxy.Send(MakeGreeting());
    ASSERT_TRUE(WaitForPeerType(kPeerClient));
    MakeView(Manager().AllocateViewID());
    EXPECT_EQ(proxy.WaitFor(kProxyToServer).GetBytes()[1], kTimeStamp);
}

TEST_F(NetworkTest, ServerHasClientsBehindAProxy) {
    Host proxy;
    Manager().SetUseProxy(true);
    Manager().SetProxyAddress(proxy.GetAddress());
    StartServer();
    proxy.WaitFor(kNewIncomingConnection);
    proxy.WaitFor(kProxyServerInit);
    proxy.Send(MakeMessage(kProxyServerInit, uint32_t{1}, uint16_t{4321}));
    const SystemAddress client = {ParseHost("10.0.0.7"), 1234};
    proxy.Send(MakeMessage(kProxiedMessage, client, uint8_t{kClientInit}, kNetworkProtocolVersion));

    BitStream greeting = proxy.WaitFor(kProxyToClient);
    SystemAddress receiver;
    uint8_t messageID = 0;
    EXPECT_TRUE(greeting.Read(receiver) && greeting.Read(messageID));
    EXPECT_EQ(receiver, client);
    EXPECT_EQ(messageID, kServerInit);
    EXPECT_EQ(Manager().FindPlayerID(client), 1);
    EXPECT_EQ(Manager().GetPublishedAddress(kProxiedServerPlayer).port, 4321);

    // What stands in the wrapped message counts, behind its time too.
    NetworkView& view = MakeView(NetworkViewID::Allocated(50));
    ASSERT_EQ(Manager().GetOwner(view.GetViewID()), 1);
    BitStream state =
        MakeMessage(kProxiedMessage, client, uint8_t{kTimeStamp}, uint32_t{0}, uint8_t{kInitialState});
    view.GetViewID().Write(state);
    for (int i = 0; i < 10; ++i) {
        state.WriteBit(true);
        state.Write(2.0f);
    }
    proxy.Send(state);
    EXPECT_TRUE(WaitUntil([&] {
        Manager().NetworkUpdate();
        return FindSibling<Transform>(view)->GetLocalPosition() == Vector3f{2, 2, 2};
    }));
    proxy.Send(MakeMessage(kProxiedMessage, client, uint8_t{kDisconnectionNotification}));
    EXPECT_TRUE(WaitUntil([&] {
        Manager().NetworkUpdate();
        return Manager().GetPlayers().IsEmpty();
    }));
}

TEST_F(NetworkTest, ConnectionTesterFindsAWayThroughTheRouter) {
    Host facilitator, tester;
    Manager().SetFacilitatorAddress(facilitator.GetAddress());
    Manager().SetConnectionTesterAddress(tester.GetAddress());
    EXPECT_EQ(Manager().TestConnection(true, true), kTestUndetermined);
    // Once is enough while it runs.
    EXPECT_EQ(Manager().TestConnection(true, true), kTestUndetermined);
    BitStream request = facilitator.WaitFor(kNATPunchthroughRequest);
    SystemAddress target;
    EXPECT_TRUE(request.Read(target));
    EXPECT_EQ(target, tester.GetAddress());
    facilitator.Send(MakeMessage(kNATConnectTo, tester.GetAddress()));
    tester.WaitFor(kNewIncomingConnection);
    EXPECT_TRUE(WaitUntil([&] {
        Manager().NetworkUpdate();
        return Manager().TestConnection(false, false) == kTestNATWorks;
    }));
}
