#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <future>

#include "Tests/Network/HostTable.h"
#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// Returns a UDP port that is free at the moment.
static int FindFreePort() {
    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(descriptor, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &size);
    close(descriptor);
    return ntohs(address.sin_port);
}

static std::future<PlayedGame> StartPlayer(const char* role, int port) {
    const std::string home = MakeHome();
    std::ofstream(home + "/role.txt") << role << ' ' << port;
    return std::async(std::launch::async, [home] { return Play("Networking", "400 quit\n", home); });
}

TEST(Networking, TwoPlayersShareAMeadow) {
    const int port = FindFreePort();
    auto serverGame = StartPlayer("server", port);
    const PlayedGame client = StartPlayer("client", port).get();
    const PlayedGame server = serverGame.get();
    EXPECT_EQ(server.GetExitStatus(), 0);
    EXPECT_EQ(client.GetExitStatus(), 0);

    EXPECT_EQ(server.GetJournal(),
              (Lines{
                  "serving as player 0",
                  "Ball(Clone) made for -1 at (1, 2, 3)",
                  "Ball(Clone) heard -1: the ball is in the air",
                  "started: NoError",
                  "player 1 of 1 came from 127.0.0.1",
                  "Tree heard True -5 2.5 gr\xC3\xBC\xC3\x9F dich 1 Ball(Clone) 3 1 3 255",
                  "the kite of player 1 flies, mine: False",
                  "player 1 left, coin gone: True",
                  "closed: Disconnected",
              }))
        << server.GetOutput();
    EXPECT_EQ(client.GetJournal(), (Lines{
                                       "refused: WrongPassword",
                                       "connected as player 1, client: True",
                                       "Ball(Clone) made for 0 at (1, 2, 3)",
                                       "Ball(Clone) heard 0: the ball is in the air",
                                       "the ball of player 0 is at (5, 2, 3) after 7 7 bounces, high",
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
}

TEST(Networking, ScriptsListAndFindAGame) {
    NetworkPeer masterServer;
    ASSERT_TRUE(masterServer.Start(4, 0, 1));
    masterServer.SetMaxIncomingConnections(4);
    HostTable hosts;
    auto game = StartPlayer("lobby", masterServer.GetOwnAddress().port);
    while (game.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) {
        const std::optional<NetworkPacket> packet = masterServer.Receive();
        if (!packet || (packet->data[0] != kRowUpdate && packet->data[0] != kTableQuery)) continue;
        const BitStream answer = hosts.Answer(packet->data[0], BitStream(std::span(packet->data).subspan(1)));
        masterServer.Send(answer.GetBytes(), packet->sender, Delivery::kReliable);
    }
    const PlayedGame lobby = game.get();
    EXPECT_EQ(lobby.GetExitStatus(), 0);
    EXPECT_EQ(lobby.GetJournal(), (Lines{
                                      "pinging 127.0.0.1",
                                      "Meadow, Our meadow, come in: 0 of 8, password True, NAT False",
                                      "own port: True, has addresses: True",
                                      "hosts after clearing: 0",
                                      "connecting: NoError as Disconnected",
                                  }))
        << lobby.GetOutput();
}
