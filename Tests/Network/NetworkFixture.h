#pragma once

#include "Runtime/Math/Vector3.h"
#include "Runtime/Network/NetworkInstantiation.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkView.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Network/PeerFixture.h"

// The device's address in these tests, beside 127.0.0.1.
constexpr const char* kPrivateHost = "192.168.1.5";

// The engine's network manager without scripts, for peers that speak the raw protocol to it.
class NetworkTest : public EngineTest {
 protected:
    static void SetUpTestSuite();
    void SetUp() override;
    void TearDown() override;
    // Between the rows of a table.
    void Restart();

    static NetworkManager& Manager() { return GetNetworkManager(); }
    // On a port that the system chooses.
    static void StartServer(int32_t connections = 4);
    static SystemAddress GetServerAddress();

    // On a game object of its own, whose transform it observes.
    static NetworkView& MakeView(const NetworkViewID& viewID);
    static Vector3f GetPosition(const NetworkView& view);

    // Runs frames until scripts are sent a message, and returns the oldest, such as "OnFailedToConnect 17".
    static std::string WaitForEvent();
    static bool HasEvent();
    // Returns the argument of OnServerInitialized, which is not among those events.
    static std::optional<int32_t> WaitForServerInitialized();
};

void RunNetworkFrame();

template <class Condition>
bool RunFramesUntil(Condition condition) {
    return WaitUntil([&] {
        RunNetworkFrame();
        return condition();
    });
}

// The initial state of a transform.
BitStream MakeState(const NetworkViewID& viewID, const Vector3f& position);

// The other end of one of the engine's connections.
class RawPeer {
 public:
    SystemAddress GetAddress() const { return GetAddressOf(peer); }

    void Send(const BitStream& message);
    // Sends a message to the game's peer, and returns when the network manager has handled it.
    void Deliver(const BitStream& message);
    // Runs frames until a message with this ID arrives, skipping others, and returns what follows the ID.
    BitStream WaitFor(uint8_t messageID);

    NetworkPeer peer;
    // Where messages are sent: the sender of the last one waited for.
    SystemAddress partner;
};

class RawClient : public RawPeer {
 public:
    // Logs in to the engine's server without becoming a player.
    void Connect();
    // Connects, sends the client init, and returns the player ID.
    int32_t Join();
    // The first ID of its first batch.
    NetworkViewID GetOwnViewID() const { return NetworkViewID::Allocated(m_FirstViewID); }
    // Returns how many remote calls the server has sent to this player and it has not yet looked at.
    int CountCalls();

 private:
    uint32_t m_FirstViewID = 0;
};

// A game server, master server, facilitator, proxy or connection tester.
class RawServer : public RawPeer {
 public:
    RawServer();
};
