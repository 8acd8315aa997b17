#pragma once

#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageID.h"
#include "Runtime/Network/NetworkView.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Network/PeerFixture.h"

// The engine's network manager, without scripts, and peers that speak to it as any stranger may.
class NetworkTest : public EngineTest {
 protected:
    static void SetUpTestSuite();
    void TearDown() override;

    static NetworkManager& Manager() { return GetNetworkManager(); }
    // At a port that the system chooses.
    void StartServer();
    static SystemAddress GetServerAddress();

    // With a transform, which the view observes.
    static NetworkView& MakeView(const NetworkViewID& viewID);
};

// A client without an engine.
class Stranger {
 public:
    // Gives the ID that the server has for it.
    int32_t Join();
    // Everything that the server has to say up to now is left out.
    void Send(const BitStream& message);
    // The next message of this kind; the manager goes on meanwhile.
    BitStream WaitFor(uint8_t messageID);
    // Of the batch that it has got.
    NetworkViewID GetOwnViewID() const { return NetworkViewID::Allocated(m_FirstViewID); }

    NetworkPeer peer;

 private:
    uint32_t m_FirstViewID = 0;
};
