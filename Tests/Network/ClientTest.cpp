// The network manager as a client, and the ways to its server.

#include "Tests/Network/NetworkFixture.h"

// To player 3, who gets the batches 4 and 7.
static BitStream MakeServerInit() {
    return MakeMessage(kServerInit, kNetworkProtocolVersion, 0, 3, 50, 2, 4, 7);
}

static bool WaitForPeerType(NetworkPeerType type) {
    return RunFramesUntil([&] { return GetNetworkManager().GetPeerType() == type; });
}

// Returns when the proxy or facilitator has the client's request.
static void ConnectThrough(RawServer& service, bool useProxy) {
    NetworkManager& manager = GetNetworkManager();
    manager.GetHelpers().SetUseProxy(useProxy);
    manager.GetHelpers().SetUseNAT(!useProxy);
    manager.GetHelpers().SetProxyAddress(service.GetAddress());
    manager.GetHelpers().SetFacilitatorAddress(service.GetAddress());
    ASSERT_EQ(manager.Connect("10.0.0.9", 2500, 0, ""), 0);
    service.WaitFor(useProxy ? uint8_t{kProxyClientInit} : uint8_t{kNATPunchthroughRequest});
}

TEST_F(NetworkTest, ClientConnectsToTheFirstHostThatAnswers) {
    RawServer server;
    const std::string here = "127.0.0.1";
    server.peer.SetIncomingPassword("clover");
    ASSERT_EQ(Manager().Connect({here, "", here}, server.GetAddress().port, 0, "clover"), 0);
    uint32_t version = 0;
    EXPECT_TRUE(server.WaitFor(kClientInit).Read(version));
    EXPECT_EQ(version, 1u);
    EXPECT_FALSE(Manager().IsClient());
    server.Send(MakeServerInit());
    ASSERT_TRUE(WaitForPeerType(kPeerClient));
    EXPECT_EQ(Manager().GetOwnPlayerID(), 3);
    EXPECT_EQ(Manager().AllocateViewID(), NetworkViewID::Allocated(200));

    // It sends the state of its own views and accepts none for them, and it ignores a second server init.
    NetworkView& view = MakeView(NetworkViewID::Allocated(350));
    EXPECT_TRUE(Manager().IsMine(view.GetViewID()));
    server.WaitFor(kInitialState);
    server.Deliver(MakeState(view.GetViewID(), {1, 2, 3}));
    server.Deliver(MakeMessage(kServerInit, kNetworkProtocolVersion, 0, 9, 50, 0));
    EXPECT_EQ(GetPosition(view), Vector3f::zero);
    EXPECT_EQ(Manager().GetOwnPlayerID(), 3);

    server.peer.ShutDown(1000);
    EXPECT_TRUE(WaitForPeerType(kPeerDisconnected));
    EXPECT_TRUE(Manager().GetPlayers().IsEmpty());
}

TEST_F(NetworkTest, ClientReachesItsServerThroughAProxy) {
    RawServer proxy;
    Manager().GetHelpers().SetUseProxy(true);
    Manager().GetHelpers().SetProxyAddress(proxy.GetAddress());
    ASSERT_EQ(Manager().Connect("10.0.0.9", 2500, 0, ""), 0);
    BitStream request = proxy.WaitFor(kProxyClientInit);
    // 32 + 48 + 1 + 1 + 32 bits, padded to whole bytes.
    EXPECT_EQ(request.GetUnreadBitCount(), 120u);
    uint32_t version = 0;
    SystemAddress server;
    EXPECT_TRUE(request.Read(version) && request.Read(server));
    EXPECT_EQ(ToString(server), "10.0.0.9:2500");

    proxy.Send(MakeServerInit());
    ASSERT_TRUE(WaitForPeerType(kPeerClient));
    // A proxy that has answered is kept.
    AdvanceNetworkTime(60000);
    RunNetworkFrame();
    MakeView(Manager().AllocateViewID());
    EXPECT_EQ(proxy.WaitFor(kProxyToServer).GetBytes()[0], kTimeStamp);

    // The server throws the client out.
    proxy.Send(MakeMessage(kDisconnectionNotification));
    EXPECT_EQ(WaitForEvent(), "OnDisconnectedFromServer 18");
    proxy.WaitFor(kDisconnectionNotification);
}

TEST_F(NetworkTest, ClientReachesItsServerThroughAFacilitator) {
    RawServer facilitator, server;
    server.peer.SetIncomingPassword("clover");
    Manager().GetHelpers().SetUseNAT(true);
    Manager().GetHelpers().SetFacilitatorAddress(facilitator.GetAddress());
    ASSERT_EQ(Manager().Connect("127.0.0.1", server.GetAddress().port, 0, "clover"), 0);
    SystemAddress target;
    EXPECT_TRUE(facilitator.WaitFor(kNATPunchthroughRequest).Read(target));
    EXPECT_EQ(target, server.GetAddress());
    facilitator.Send(MakeMessage(kNATConnectTo, target));
    server.WaitFor(kClientInit);

    // From here on the facilitator does not matter.
    facilitator.peer.ShutDown(1000);
    server.Send(MakeServerInit());
    EXPECT_TRUE(WaitForPeerType(kPeerClient));
    EXPECT_FALSE(HasEvent());
}

TEST_F(NetworkTest, ClientGivesUpOnASilentService) {
    for (const bool useProxy : {true, false}) {
        SCOPED_TRACE(useProxy);
        Restart();
        RawServer service;
        ConnectThrough(service, useProxy);
        AdvanceNetworkTime(30000);
        EXPECT_EQ(WaitForEvent(), "OnDisconnectedFromServer 18");
        service.WaitFor(kDisconnectionNotification);
        EXPECT_FALSE(HasEvent());
    }
}

TEST_F(NetworkTest, ClientTriesAListOfHostsAgainAfterAFailure) {
    RawServer facilitator, server;
    server.peer.SetIncomingPassword("clover");
    const std::vector<std::string> hosts = {"127.0.0.1", ""};
    const auto connect = [&](const std::string& password) {
        EXPECT_EQ(Manager().Connect(hosts, server.GetAddress().port, 0, password), 0);
    };
    const auto introduce = [&] {
        facilitator.WaitFor(kNATPunchthroughRequest);
        facilitator.Send(MakeMessage(kNATConnectTo, server.GetAddress()));
    };
    Manager().GetHelpers().SetUseNAT(true);
    // No facilitator is set, which shows only after Connect has returned.
    connect("clover");
    EXPECT_EQ(WaitForEvent(), "OnFailedToConnect -2");

    Manager().GetHelpers().SetFacilitatorAddress(facilitator.GetAddress());
    connect("thistle");
    introduce();
    EXPECT_EQ(WaitForEvent(), "OnFailedToConnect 22");
    connect("clover");
    introduce();
    server.WaitFor(kClientInit);
}

TEST_F(NetworkTest, ScriptsLearnWhenAServiceEndsTheConnectionAttempt) {
    const struct {
        bool useProxy;
        // Sent before the service closes the connection.
        std::optional<uint8_t> refusal;
        const char* event;
    } cases[] = {
        {true, std::nullopt, "OnDisconnectedFromServer 18"},
        {false, std::nullopt, "OnDisconnectedFromServer 18"},
        {false, kNATTargetNotConnected, "OnFailedToConnect 61"},
        {false, kNATConnectionToTargetLost, "OnFailedToConnect 62"},
    };
    for (const auto& [useProxy, refusal, event] : cases) {
        SCOPED_TRACE(testing::Message() << "proxy " << useProxy << ", " << event);
        Restart();
        RawServer service;
        ConnectThrough(service, useProxy);
        if (refusal) service.Deliver(MakeMessage(*refusal, kNoAddress));
        service.peer.CloseConnection(service.partner, true);
        ASSERT_TRUE(WaitForPacketCount(Manager().GetPeer(), 1));
        EXPECT_EQ(WaitForEvent(), event);
        EXPECT_FALSE(HasEvent());
    }
}
