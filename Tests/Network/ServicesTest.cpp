// A server with a proxy or a facilitator, the connection tester, pings and reports.

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>

#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/Kit/NetworkInterfaces.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkServices.h"
#include "Runtime/Network/NetworkUtility.h"
#include "Tests/Network/NetworkFixture.h"

namespace {

const SystemAddress kProxiedClient = {ParseHost("10.0.0.7"), 1234};

BitStream Wrap(const SystemAddress& client, const BitStream& message) {
    BitStream envelope = MakeMessage(kProxiedMessage, client);
    envelope.WriteBytes(message.GetBytes());
    return envelope;
}

// A server with four places and one player, who comes through the proxy.
class ProxyTest : public NetworkTest {
 protected:
    void SetUp() override {
        NetworkTest::SetUp();
        Manager().GetHelpers().SetUseProxy(true);
        Manager().GetHelpers().SetProxyAddress(proxy.GetAddress());
        StartServer();
        proxy.WaitFor(kProxyServerInit);
        proxy.Send(MakeMessage(kProxyServerInit, kNetworkProtocolVersion, uint16_t{4321}));
        proxy.Send(Wrap(kProxiedClient, MakeMessage(kClientInit, kNetworkProtocolVersion)));
        ExpectRelayed(proxy, kProxiedClient, kServerInit);
    }

    static void ExpectRelayed(RawPeer& relay, const SystemAddress& client, uint8_t messageID) {
        BitStream envelope = relay.WaitFor(kProxyToClient);
        SystemAddress receiver;
        uint8_t innerID = 0;
        EXPECT_TRUE(envelope.Read(receiver) && envelope.Read(innerID));
        EXPECT_EQ(receiver, client);
        EXPECT_EQ(innerID, messageID);
    }

    RawServer proxy;
};

}  // namespace

TEST_F(ProxyTest, ProxiedPlayersCanDoWhatDirectOnesCan) {
    EXPECT_EQ(WaitForServerInitialized(), kProxiedServerPlayer);
    EXPECT_EQ(Manager().FindPlayerID(kProxiedClient), 1);
    EXPECT_EQ(Manager().GetPublishedAddress(kProxiedServerPlayer).port, 4321);

    // A proxy that has answered is kept.
    AdvanceNetworkTime(60000);
    NetworkView& view = MakeView(NetworkViewID::Allocated(50));
    ASSERT_EQ(Manager().GetOwner(view.GetViewID()), 1);
    proxy.Deliver(Wrap(kProxiedClient, MakeState(view.GetViewID(), {2, 2, 2})));
    EXPECT_EQ(GetPosition(view), (Vector3f{2, 2, 2}));

    Manager().GetCalls().SendRPCByMode("Greet", kRPCOthers | kRPCBuffered, {}, {});
    BitStream removeAll = MakeMessage(kRemoveRPCs, kNoPlayer);
    NetworkViewID().Write(removeAll);
    removeAll.Write(kAllNetworkGroups);
    proxy.Deliver(Wrap(kProxiedClient, removeAll));
    RawClient late;
    late.Join();
    EXPECT_EQ(late.CountCalls(), 0);

    proxy.Send(Wrap(kProxiedClient, MakeMessage(kDisconnectionNotification)));
    EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 1");
}

TEST_F(ProxyTest, ProxiedPlayersCanBeThrownOut) {
    Manager().CloseConnection(1, true);
    EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 1");
    EXPECT_TRUE(Manager().GetPlayers().IsEmpty());
    ExpectRelayed(proxy, kProxiedClient, kDisconnectionNotification);
}

TEST_F(ProxyTest, ProxiedAndDirectPlayersShareThePlaces) {
    const auto joinThrough = [](RawPeer& relay, uint16_t port, uint8_t answer) {
        const SystemAddress client = {kProxiedClient.host, port};
        relay.Send(Wrap(client, MakeMessage(kClientInit, kNetworkProtocolVersion)));
        ExpectRelayed(relay, client, answer);
    };
    RawClient direct, secondPort, late;
    direct.Join();
    joinThrough(proxy, 1, kServerInit);
    // A relay leaves the last place to its client.
    secondPort.Connect();
    joinThrough(secondPort, 2, kServerInit);
    joinThrough(proxy, 3, kDisconnectionNotification);
    ASSERT_TRUE(late.peer.Start(1, 0, 1) && late.peer.Connect(GetServerAddress(), ""));
    late.WaitFor(kNoFreeIncomingConnections);

    for (const uint16_t leaver : {1, 3}) {
        proxy.Deliver(Wrap({kProxiedClient.host, leaver}, MakeMessage(kDisconnectionNotification)));
        if (leaver == 3) Manager().SetMaxConnections(-1);
        joinThrough(proxy, 3, leaver == 3 ? uint8_t{kDisconnectionNotification} : uint8_t{kServerInit});
    }
}

// All of these peers are on the proxy's machine.
TEST_F(ProxyTest, NobodySpeaksForAPlayerWhoDidNotComeThroughIt) {
    RawClient player, victim, secondPort;
    player.Join();
    victim.Join();
    secondPort.Connect();
    RawServer otherService;
    Manager().GetPeer().Connect(otherService.GetAddress(), "");
    otherService.WaitFor(kNewIncomingConnection);
    ASSERT_TRUE(WaitUntil([&] { return Manager().GetPeer().IsConnected(otherService.GetAddress()); }));

    const SystemAddress newClient = {kProxiedClient.host, 999};
    const BitStream join = Wrap(newClient, MakeMessage(kClientInit, kNetworkProtocolVersion));
    const BitStream leave = MakeMessage(kDisconnectionNotification);
    const struct {
        RawPeer* sender;
        BitStream envelope;
    } cases[] = {
        {&player, join},
        {&player, Wrap(kProxiedClient, leave)},
        {&player, Wrap(victim.GetAddress(), leave)},
        {&otherService, join},
        {&secondPort, Wrap(kProxiedClient, leave)},
        {&secondPort, Wrap(victim.GetAddress(), leave)},
        {&proxy, Wrap(victim.GetAddress(), leave)},
    };
    for (const auto& row : cases) {
        row.sender->Deliver(row.envelope);
        EXPECT_EQ(Manager().GetPlayers().GetRecords().size(), 3u) << "row " << &row - cases;
    }

    // A second port of the proxy brings players of its own, and takes only those with it when it goes.
    secondPort.Send(join);
    ExpectRelayed(secondPort, newClient, kServerInit);
    secondPort.peer.ShutDown(1000);
    EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 4");
    proxy.peer.ShutDown(1000);
    EXPECT_EQ(WaitForEvent(), "OnPlayerDisconnected 1");
    EXPECT_EQ(Manager().GetPlayers().GetRecords().size(), 2u);
}

TEST_F(NetworkTest, ScriptsLearnWhenTheProxyGrantsNoRelay) {
    enum Failure { kNoPort, kCloses, kStaysSilent };
    setenv(kProxyService.hostVariable, "127.0.0.1", true);
    for (const Failure failure : {kNoPort, kCloses, kStaysSilent}) {
        SCOPED_TRACE(failure);
        Restart();
        RawServer proxy;
        Manager().GetHelpers().SetUseProxy(true);
        Manager().GetHelpers().SetProxyAddress({0, proxy.GetAddress().port});
        StartServer();
        proxy.WaitFor(kProxyServerInit);
        if (failure == kNoPort)
            proxy.Send(MakeMessage(kProxyServerInit, kNetworkProtocolVersion, uint16_t{0}));
        if (failure == kCloses) proxy.peer.CloseConnection(proxy.partner, true);
        if (failure == kStaysSilent) AdvanceNetworkTime(30000);
        EXPECT_EQ(WaitForServerInitialized(), kNoPlayer);
    }
    unsetenv(kProxyService.hostVariable);
}

TEST_F(NetworkTest, ServerStaysConnectedToItsFacilitator) {
    RawServer facilitator;
    Manager().GetHelpers().SetUseNAT(true);
    Manager().GetHelpers().SetFacilitatorAddress(facilitator.GetAddress());
    StartServer();
    facilitator.WaitFor(kNewIncomingConnection);
    ASSERT_TRUE(WaitUntil([&] { return Manager().GetPeer().IsConnected(facilitator.GetAddress()); }));
    facilitator.peer.CloseConnection(facilitator.partner, true);
    facilitator.WaitFor(kNewIncomingConnection);
    EXPECT_EQ(facilitator.partner, GetServerAddress());
}

static bool WaitForTestResult(ConnectionTesterStatus status) {
    return RunFramesUntil(
        [&] { return GetNetworkManager().GetHelpers().GetConnectionTester().GetResult() == status; });
}

TEST_F(NetworkTest, ConnectionTesterFindsAWayThroughTheRouterAfterATimeOut) {
    RawServer facilitator, tester;
    Manager().GetHelpers().SetFacilitatorAddress(facilitator.GetAddress());
    Manager().GetHelpers().GetConnectionTester().SetAddress(tester.GetAddress());
    EXPECT_EQ(Manager().GetHelpers().GetConnectionTester().TestNAT(), kTestUndetermined);
    facilitator.WaitFor(kNATPunchthroughRequest);
    AdvanceNetworkTime(10000);
    RunNetworkFrame();
    // The late answer to the first test must not reach the second.
    facilitator.peer.Send(MakeMessage(kNATTargetNotConnected, tester.GetAddress()).GetBytes(),
                          facilitator.partner, Delivery::kReliable);

    EXPECT_EQ(Manager().GetHelpers().GetConnectionTester().TestNAT(), kTestUndetermined);
    // A running test is not started again.
    EXPECT_EQ(Manager().GetHelpers().GetConnectionTester().TestNAT(), kTestUndetermined);
    SystemAddress target;
    EXPECT_TRUE(facilitator.WaitFor(kNATPunchthroughRequest).Read(target));
    EXPECT_EQ(target, tester.GetAddress());
    // Only the tester can say this.
    facilitator.Send(MakeMessage(kPortIsBlocked));
    facilitator.Send(MakeMessage(kNATConnectTo, tester.GetAddress()));
    EXPECT_TRUE(WaitForTestResult(kTestNATWorks));
}

TEST_F(NetworkTest, ConnectionTesterTriesThePublicAddress) {
    EXPECT_FALSE(HavePublicAddress());
    for (const ConnectionTesterStatus status :
         {kTestNoServerRunning, kTestPortIsBlocked, kTestPublicAddressWorks}) {
        SCOPED_TRACE(status);
        Restart();
        SimulateInterfaceHosts({ParseHost("127.0.0.1"), ParseHost(kPrivateHost), ParseHost("203.0.113.5")});
        RawServer tester;
        Manager().GetHelpers().GetConnectionTester().SetAddress(tester.GetAddress());
        if (status != kTestNoServerRunning) StartServer();
        EXPECT_EQ(Manager().GetHelpers().GetConnectionTester().GetResult(), kTestUndetermined);
        if (status != kTestNoServerRunning) {
            uint32_t port = 0;
            EXPECT_TRUE(tester.WaitFor(kTestPort).Read(port));
            EXPECT_EQ(port, GetServerAddress().port);
        }
        if (status == kTestPortIsBlocked) tester.Send(MakeMessage(kPortIsBlocked));
        if (status == kTestPublicAddressWorks) tester.peer.Connect(GetServerAddress(), "");
        EXPECT_TRUE(WaitForTestResult(status));
    }
}

TEST_F(NetworkTest, PingsAreMeasuredOneAfterTheOther) {
    // Where the system refuses echo sockets, a ping is never done.
    const int echo = socket(AF_INET, SOCK_DGRAM, IPPROTO_ICMP);
    const bool mayPing = echo >= 0;
    if (mayPing) close(echo);
    const auto first = std::make_shared<PingTime>("127.0.0.1"), empty = std::make_shared<PingTime>("");
    auto last = std::make_shared<PingTime>("127.0.0.1");
    for (const auto& ping : {first, empty, last}) Manager().StartPing(ping);
    // The queue keeps a ping that scripts have dropped, until the next one starts.
    const std::weak_ptr<PingTime> dropped = std::exchange(last, nullptr);
    Manager().StartPing(empty);
    EXPECT_TRUE(RunFramesUntil([&] { return dropped.expired(); }));
    EXPECT_EQ(first->IsDone(), mayPing);
    EXPECT_EQ(first->GetTime() >= 0, mayPing);
    EXPECT_FALSE(empty->IsDone());
}

// Many systems refuse echo sockets, so the other end of a pair of sockets stands in for the host.
TEST(Ping, MeasuresAnEchoOrSaysWhyNot) {
    enum Host { kAnswers, kStaysSilent, kAnswersNothing, kIsGone, kHasNoSocket };
    const struct {
        Host host;
        bool isDone;
        std::string error;
    } cases[] = {
        {kAnswers, true, ""},
        {kStaysSilent, true, "Ping: Error receiving ICMP packet response. Possibly a timeout."},
        {kAnswersNothing, false, ""},
        {kIsGone, false, "Ping: Error sending ICMP packet"},
        {kHasNoSocket, false, "Ping: Error setting socket options"},
    };
    for (const auto& [host, isDone, error] : cases) {
        SCOPED_TRACE(host);
        int ends[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_DGRAM, 0, ends), 0);
        if (host == kAnswers || host == kAnswersNothing) send(ends[1], "echo", host == kAnswers ? 4 : 0, 0);
        if (host == kIsGone) close(std::exchange(ends[1], -1));
        testing::internal::CaptureStderr();
        const std::optional<int32_t> time = ExchangeEcho(host == kHasNoSocket ? -1 : ends[0], Thread());
        const std::string errors = testing::internal::GetCapturedStderr();
        EXPECT_EQ(errors.substr(0, errors.rfind(':')), error);
        EXPECT_EQ(time.has_value(), isDone);
        EXPECT_EQ(time >= 0, host == kAnswers);
        if (host == kAnswers) {
            std::string request(100, '\0');
            ASSERT_EQ(recv(ends[1], request.data(), request.size(), MSG_DONTWAIT), 64);
            EXPECT_EQ(request.substr(0, 64), std::string("\x08\0\x4E\x56\0\0\0\0", 8) + std::string(56, 'X'));
        }
        for (const int end : ends) close(end);
    }
}

TEST_F(NetworkTest, TextsOfReportsAreMadeOnlyWhenTheyArePrinted) {
    int count = 0;
    const auto makeText = [&] { return std::to_string(++count); };
    NetworkLog(nullptr, "Report %s", makeText().c_str());
    NetworkLogFull(nullptr, "Report %s", makeText().c_str());
    EXPECT_EQ(count, 0);
    NetworkError(nullptr, "Report %s", makeText().c_str());
    EXPECT_EQ(count, 1);
}

TEST(NetworkServices, HaveNoHostUnlessOneIsConfigured) {
    constexpr NetworkService kService = {"ORVEL_TEST_SERVICE", 1000};
    SystemAddress address = {0, kService.defaultPort};
    EXPECT_FALSE(ResolveService(address, kService));
    setenv(kService.hostVariable, "127.0.0.9", true);
    EXPECT_TRUE(ResolveService(address, kService));
    EXPECT_EQ(ToString(address), "127.0.0.9:1000");
    unsetenv(kService.hostVariable);
}
