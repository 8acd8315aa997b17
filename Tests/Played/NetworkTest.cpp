#include <gtest/gtest.h>

#include <deque>
#include <fstream>
#include <future>
#include <random>

#include "Tests/Network/DatagramSocket.h"
#include "Tests/Network/HostTable.h"
#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// The frames last a minute at the least while a script waits.
static std::future<PlayedGame> StartPlayer(const char* role, int port, const std::string& home = MakeHome(),
                                           const char* game = "Networking",
                                           const char* input = "1200 quit\n") {
    std::ofstream(home + "/role.txt") << role << ' ' << port;
    return std::async(std::launch::async, [=] { return Play(game, input, home); });
}

static bool IsRunning(const std::future<PlayedGame>& game) {
    return game.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready;
}

// Returns 0 when the server ends before it has told its port.
static int WaitForPort(const std::future<PlayedGame>& server, const std::string& home) {
    int port = 0;
    while (port == 0 && IsRunning(server)) std::ifstream(home + "/port.txt") >> port;
    return port;
}

TEST(Networking, TwoPlayersShareAMeadow) {
    const std::string serverHome = MakeHome();
    auto serverGame = StartPlayer("server", kAnyPort, serverHome);
    const int port = WaitForPort(serverGame, serverHome);
    ASSERT_NE(port, 0) << serverGame.get().GetOutput();
    const PlayedGame client = StartPlayer("client", port).get();
    const PlayedGame server = serverGame.get();
    EXPECT_EQ(server.GetExitStatus(), 0);
    EXPECT_EQ(client.GetExitStatus(), 0);

    EXPECT_EQ(server.GetJournal(),
              (Lines{
                  "serving as player 0",
                  "started: NoError, server: True",
                  "player 1 of 1 came from 127.0.0.1",
                  "Ball(Clone) made for -1 at (1, 2, 3)",
                  "Ball(Clone) heard -1: the ball is in the air",
                  "Ball(Clone) made for -1 at (0, 9, 0)",
                  "player 1 left, coin gone: False",
                  "player 2 of 1 came from 127.0.0.1",
                  "coin hidden: True",
                  "Tree heard -1: for the server alone",
                  "Tree heard -1: for this player alone",
                  "Tree heard True -5 2.5 gr\xC3\xBC\xC3\x9F dich 2 Ball(Clone) 3 1 3 255",
                  "the kite of player 2 flies, mine: False",
                  "it has flapped 15 times, folded 9 times and beaten often",
                  "its tail is 5 long",
                  "player 2 left, coin gone: True",
                  "kite gone: True, ball gone: False",
                  "closed: Disconnected",
              }))
        << server.GetOutput();
    EXPECT_TRUE(server.Says("is longer than 4095 bytes of UTF-8. The rest was not sent."));
    EXPECT_EQ(
        client.GetJournal(),
        (Lines{
            "refused: WrongPassword",
            "connected as player 1, client: True",
            "disconnected: Disconnected",
            "connected as player 2, client: True",
            "Ball(Clone) made for 0 at (1, 2, 3)",
            "Ball(Clone) heard 0: the ball is in the air",
            "Tree heard 0: on again",
            "seen as 127.0.0.1, own port: True, server's port: True, pinged: True True",
            "the ball of player 0 is at (5, 2, 3) after 7 7 bounces, high, 233 -300 1.25 (4, 5, 6) 1 2 Bush Ball(Clone) 4095",
            "the coin is at (0, 0, 0)",
            "Stone heard 0: the glade is open",
            "Bush heard 0: well flown",
            "disconnected: Disconnected",
            "left as Disconnected with 0 connections",
        }))
        << client.GetOutput();
    for (const char* error : {
             "the function 'Whisper' in 'Listener' does not have the RPC attribute",
             "parameter 0 didn't match the RPC declaration. Expected 'String' but got 'Int32'",
             "Expected 2 but got 0 parameters",
             "the function 'Shout' does not exist in the any script attached to'Tree'",
         })
        EXPECT_TRUE(client.Says(error)) << error;
    EXPECT_FALSE(client.Says("Could't invoke RPC function")) << "of the ball that has burst";
}

// What a master server and a facilitator answer; no bits where they keep silent.
static BitStream Answer(const NetworkPacket& packet, HostTable& hosts, const SystemAddress& tester) {
    const uint8_t messageID = packet.data[0];
    if (messageID == kNATPunchthroughRequest) return MakeMessage(kNATConnectTo, tester);
    if (messageID == kRowRemoval) hosts.table.rows.clear();
    if (messageID != kRowUpdate && messageID != kTableQuery) return {};
    const BitStream answer = hosts.Answer(messageID, BitStream(std::span(packet.data).subspan(1)));
    // In place of the machine's own addresses, of which there may be none. Each takes 16 bytes.
    const std::string addresses(
        "192.168.100.101\0"
        "192.168.100.102\0",
        32);
    for (size_t i = 0; messageID == kRowUpdate && i < hosts.table.columns.size(); ++i)
        if (hosts.table.columns[i].name == "IP address")
            hosts.table.rows[0].cells[i] = TableCell::Text(addresses);
    return answer;
}

TEST(Networking, ScriptsListAndFindAGame) {
    constexpr int kConnections = 8;
    NetworkPeer service, tester;
    for (NetworkPeer* peer : {&service, &tester}) {
        ASSERT_TRUE(peer->Start(kConnections, kAnyPort, 1));
        peer->SetMaxIncomingConnections(kConnections);
    }
    HostTable hosts;
    auto game = StartPlayer("lobby", service.GetOwnAddress().port);
    while (IsRunning(game)) {
        while (const std::optional<NetworkPacket> packet = service.Receive()) {
            const BitStream answer = Answer(*packet, hosts, GetAddressOf(tester));
            if (answer.GetBitCount() > 0)
                service.Send(answer.GetBytes(), packet->sender, Delivery::kReliable);
        }
    }
    const PlayedGame lobby = game.get();
    EXPECT_EQ(lobby.GetExitStatus(), 0);
    EXPECT_EQ(lobby.GetJournal(), (Lines{
                                      "testing: Undetermined",
                                      "through the router: 1",
                                      "fits the address: True",
                                      "Meadow, Our meadow, come in: 0 of 8, password True, NAT False",
                                      "own port: True, addresses: 192.168.100.101 192.168.100.102",
                                      "hosts after clearing: 0",
                                      "connecting: NoError as Disconnected",
                                  }))
        << lobby.GetOutput();
}

TEST(Networking, ScriptsChangeSettingsAndViews) {
    const PlayedGame game = StartPlayer("steward", kAnyPort).get();
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(),
              (Lines{
                  "game: 3 '' 15 True 100",
                  "NAT: False 127.0.0.2:50001 50001, tester: 0.0.0.0 10735",
                  "proxy: False 0.0.0.0 10736 ''",
                  "master server: 0.0.0.0 23456 10 False",
                  "game: 2 'clover' 7.5 False 20",
                  "NAT: True 127.0.0.3:1003 1003, tester: 127.0.0.5 1005",
                  "proxy: True 127.0.0.4 1004 'sorrel'",
                  "master server: 127.0.0.6 1006 3 True",
                  "view: Transform 1 0",
                  "view: Steward 0 31",
                  "AllocatedID: 1 of Tree, mine: True, equal: True False, unassigned: AllocatedID: 0",
                  "clones without an ID: kept, gone",
                  "own address: 4 numbers, nobody's: '' 0 -1",
                  "stone: SceneID: 1 Level Prefix: 3",
                  "pinging 127.0.0.1, nowhere: False -1",
              }))
        << game.GetOutput();
}

namespace {

// A client's way to its server, as over a phone network: each datagram takes 150 ms, and one in twenty is
// lost.
class SlowLine {
 public:
    explicit SlowLine(int serverPort)
        : m_ClientSide(m_ToClient.Bind()),
          m_Server{ParseHost("127.0.0.1"), static_cast<uint16_t>(serverPort)} {}

    // The server's port for the client.
    int GetPort() const { return m_ClientSide.port; }

    // To be called all the time.
    void Run() {
        Take(m_ToClient, m_ToServer);
        Take(m_ToServer, m_ToClient);
        for (; !m_Datagrams.empty() && IsNetworkTimeOver(m_Datagrams.front().arrivalTime);
             m_Datagrams.pop_front()) {
            const Datagram& datagram = m_Datagrams.front();
            datagram.way->Send(datagram.bytes,
                               datagram.way == &m_ToServer ? m_Server : m_ToClient.GetLastSender());
        }
    }

 private:
    struct Datagram {
        uint32_t arrivalTime;
        DatagramSocket* way;
        Bytes bytes;
    };

    void Take(DatagramSocket& from, DatagramSocket& way) {
        constexpr uint32_t kLatency = 150;
        for (Bytes bytes; !(bytes = from.Receive()).empty();)
            if (m_Random() % 20 != 0)
                m_Datagrams.push_back({GetNetworkTime() + kLatency, &way, std::move(bytes)});
    }

    DatagramSocket m_ToClient, m_ToServer;
    SystemAddress m_ClientSide, m_Server;
    std::deque<Datagram> m_Datagrams;
    std::mt19937 m_Random;
};

}  // namespace

TEST(Networking, FourPlayersDriveThreeRacesOverSlowLines) {
    const auto start = [](int player, int port, const std::string& home) {
        return StartPlayer(std::to_string(player).c_str(), port, home, "Races", "1000 quit\n");
    };
    const std::string hostHome = MakeHome();
    std::vector<std::future<PlayedGame>> games;
    games.push_back(start(0, kAnyPort, hostHome));
    const int port = WaitForPort(games[0], hostHome);
    ASSERT_NE(port, 0) << games[0].get().GetOutput();
    std::deque<SlowLine> lines;
    for (int player = 1; player < 4; ++player)
        games.push_back(start(player, lines.emplace_back(port).GetPort(), MakeHome()));
    while (std::ranges::any_of(games, &IsRunning))
        for (SlowLine& line : lines) line.Run();

    for (size_t player = 0; player < games.size(); ++player) {
        SCOPED_TRACE(player);
        const PlayedGame game = games[player].get();
        EXPECT_EQ(game.GetExitStatus(), 0);
        Lines expected;
        for (const std::string race : {"race 1", "race 2", "race 3"}) {
            if (player != 0) expected.push_back("the board says: " + race);
            expected.push_back(race + " is over");
        }
        EXPECT_EQ(game.GetJournal(), expected) << game.GetEndOfOutput();
    }
}
