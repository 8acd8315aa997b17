#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkUtility.h"
#include "Tests/Network/HostTable.h"
#include "Tests/Network/NetworkFixture.h"

namespace {

class MasterServer : public RawServer {
 public:
    void Use() { GetMasterServerInterface().SetAddress(GetAddress()); }
    // Runs frames until a request of this kind arrives, and answers it.
    void Serve(uint8_t messageID) {
        const BitStream answer = hosts.Answer(messageID, WaitFor(messageID));
        if (messageID == kRowUpdate) Deliver(answer);
        if (messageID == kTableQuery) Send(answer);
    }

    HostTable hosts;
};

}  // namespace

TEST_F(NetworkTest, MasterServerListsTheGame) {
    MasterServer masterServer;
    masterServer.Use();
    MasterServerInterface& interface = GetMasterServerInterface();
    StartServer();
    Manager().GetPeer().SetIncomingPassword("clover");
    interface.RegisterHost("Meadow", "Our meadow", "come in");
    masterServer.Serve(kRowUpdate);

    const auto findHost = [&]() -> const HostData* {
        interface.ClearHostList();
        interface.QueryHostList("Meadow");
        masterServer.Serve(kTableQuery);
        const bool hasCome = RunFramesUntil([&] { return !interface.PollHostList().empty(); });
        return hasCome ? &interface.PollHostList().front() : nullptr;
    };
    const HostData* host = findHost();
    ASSERT_TRUE(host);
    EXPECT_EQ(host->gameType, "Meadow");
    EXPECT_EQ(host->gameName, "Our meadow");
    EXPECT_EQ(host->comment, "come in");
    EXPECT_EQ(host->connectedPlayers, 1);
    EXPECT_EQ(host->playerLimit, 5);
    EXPECT_EQ(host->port, GetServerAddress().port);
    EXPECT_TRUE(host->isPasswordProtected);
    EXPECT_FALSE(host->usesNAT);
    EXPECT_EQ(host->addresses, std::vector<std::string>{kPrivateHost});

    // The row follows the game.
    Manager().GetPeer().SetIncomingPassword("");
    RawClient client;
    client.Join();
    Manager().SetMaxConnections(INT32_MAX);
    interface.UpdateHost();
    masterServer.Serve(kRowUpdate);
    host = findHost();
    ASSERT_TRUE(host);
    EXPECT_EQ(host->connectedPlayers, 2);
    EXPECT_EQ(host->playerLimit, INT32_MAX);
    EXPECT_FALSE(host->isPasswordProtected);

    interface.UnregisterHost();
    masterServer.Serve(kRowRemoval);
    EXPECT_TRUE(masterServer.hosts.table.rows.empty());
}

TEST_F(NetworkTest, HostIsListedAgainAfterLosingItsMasterServer) {
    enum Loss { kConnectionClosed, kHostRedirected, kQueryRedirected };
    MasterServerInterface& interface = GetMasterServerInterface();
    for (const Loss loss : {kConnectionClosed, kHostRedirected, kQueryRedirected}) {
        SCOPED_TRACE(loss);
        Restart();
        MasterServer first, second;
        first.Use();
        StartServer();
        // A name of one letter is updated like any other.
        interface.RegisterHost("Meadow", "X", "");
        first.Serve(kRowUpdate);
        if (loss == kQueryRedirected) {
            interface.QueryHostList("Pond");
            first.WaitFor(kTableQuery);
        }
        if (loss == kConnectionClosed) {
            first.peer.CloseConnection(first.partner, true);
            first.hosts = {};
        } else {
            first.Send(MakeMessage(kMasterServerRedirect, second.GetAddress(), kNoAddress));
        }
        MasterServer& current = loss == kConnectionClosed ? first : second;
        current.Serve(kRowUpdate);

        // The periodic updates go on.
        RawClient client;
        client.Join();
        AdvanceNetworkTime(11000);
        current.Serve(kRowUpdate);
    }
}

TEST_F(NetworkTest, MasterServerInterfaceIsUsableAfterARefusal) {
    MasterServerInterface& interface = GetMasterServerInterface();
    for (const uint8_t request : {kRowUpdate, kTableQuery}) {
        for (const MessageID refusal : {kNoFreeIncomingConnections, kInvalidPassword}) {
            SCOPED_TRACE(testing::Message() << int{request} << " refused with " << int{refusal});
            Restart();
            MasterServer masterServer;
            masterServer.Use();
            StartServer();
            const auto ask = [&] {
                if (request == kRowUpdate) interface.RegisterHost("Meadow", "Our meadow", "");
                if (request == kTableQuery) interface.QueryHostList("Meadow");
            };
            masterServer.peer.SetIncomingPassword("clover");
            if (refusal == kNoFreeIncomingConnections) masterServer.peer.SetMaxIncomingConnections(0);
            ask();
            EXPECT_EQ(WaitForEvent(), "OnFailedToConnectToMasterServer " + std::to_string(refusal));

            masterServer.peer.SetIncomingPassword("");
            masterServer.peer.SetMaxIncomingConnections(1);
            ask();
            masterServer.Serve(request);
        }
    }
}

// The server has connected to it, so it has never proved the game's password.
TEST_F(NetworkTest, MasterServerCannotJoinTheGame) {
    MasterServer masterServer;
    masterServer.Use();
    StartServer();
    GetMasterServerInterface().RegisterHost("Meadow", "Our meadow", "");
    masterServer.Serve(kRowUpdate);
    masterServer.Deliver(MakeMessage(kClientInit, kNetworkProtocolVersion));
    EXPECT_TRUE(Manager().GetPlayers().IsEmpty());
}

TEST(NetworkUtility, KnowsPrivateAddresses) {
    for (const char* host :
         {"10.1.2.3", "127.0.0.1", "169.254.7.7", "172.16.0.1", "172.31.255.254", "192.168.1.1"})
        EXPECT_FALSE(IsPublicHost(ParseHost(host))) << host;
    for (const char* host :
         {"9.255.255.255", "11.0.0.1", "127.0.0.2", "172.15.0.1", "172.32.0.1", "192.169.0.1"})
        EXPECT_TRUE(IsPublicHost(ParseHost(host))) << host;
}
