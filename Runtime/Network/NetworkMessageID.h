#pragma once

#include <cstdint>

#include "Runtime/Network/Kit/MessageID.h"

// The engine's message IDs, which follow those of the transport.
enum NetworkMessageID : uint8_t {
    // After a time stamp: view ID, state (NetworkView::PackState).
    kStateUpdate = 71,
    kInitialState = 72,
    // Server to new client, 32 bits each: protocol version, server's player ID, client's player ID, batch
    // size, batch count, batch numbers.
    kServerInit = 73,
    // Player ID (32 bits, -1 for all), view ID, group mask (32 bits).
    kRemoveRPCs = 74,
    // Protocol version, 32 bits.
    kClientInit = 75,

    // Through a proxy, in this order: a client's request to be relayed to a server; the envelope from a
    // client; the envelope from a server, with the client's address; the envelope to a server, with the
    // client's address; a server's request for a relay port, and the reply.
    kProxyClientInit = 76,
    kProxyToServer = 77,
    kProxyToClient = 78,
    kProxiedMessage = 79,
    kProxyServerInit = 80,

    // From the master server: the ID of this host's row; new master server and facilitator addresses; a text
    // to log.
    kHostRowID = 200,
    kMasterServerRedirect = 201,
    kMasterServerText = 202,

    // To the connection tester, with the port to try; and its reply when it could not connect.
    kTestPort = 253,
    kPortIsBlocked = 254,
};

constexpr uint32_t kNetworkProtocolVersion = 1;
