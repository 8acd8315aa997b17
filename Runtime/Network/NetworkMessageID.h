#pragma once

#include <cstdint>

#include "Runtime/Network/Kit/MessageID.h"

// The game's own messages, behind those of the transport.
enum NetworkMessageID : uint8_t {
    // Time stamp before it; view ID, state (NetworkView::PackState).
    kStateUpdate = 71,
    kInitialState = 72,
    // To a new client: 32 bits each of protocol version, server's player ID, client's player ID, view IDs in
    // a
    // batch, number of batches, and their numbers.
    kServerInit = 73,
    // Player ID (32 bits, -1 for all), view ID, group mask (32 bits).
    kRemoveRPCs = 74,
    // Protocol version, 32 bits.
    kClientInit = 75,

    // By way of a proxy server: a client asks for its server; what a client sends to the server; what the
    // server sends to a client (with the client's address before it); what comes to the server (with the
    // address of its sender); and a server asks to be reached there.
    kProxyClientInit = 76,
    kProxyToServer = 77,
    kProxyToClient = 78,
    kProxiedMessage = 79,
    kProxyServerInit = 80,

    // From the master server: the number of this host's row; other addresses to go to; a text for the log.
    kHostRowID = 200,
    kMasterServerRedirect = 201,
    kMasterServerText = 202,

    // To the connection tester, with the port that it is to try; and its answer where it could not.
    kTestPort = 253,
    kPortIsBlocked = 254,
};

constexpr uint32_t kNetworkProtocolVersion = 1;
