#pragma once

#include "Runtime/BaseClasses/Message.h"

// What scripts are told of connections, each with the value that its name asks for: a player's ID, or the
// message ID or error number that says why.
extern const MessageIdentifier kOnServerInitialized;
extern const MessageIdentifier kOnPlayerConnected;
extern const MessageIdentifier kOnPlayerDisconnected;
extern const MessageIdentifier kOnConnectedToServer;
extern const MessageIdentifier kOnDisconnectedFromServer;
extern const MessageIdentifier kOnFailedToConnect;
extern const MessageIdentifier kOnFailedToConnectToMasterServer;
extern const MessageIdentifier kOnDisconnectedFromMasterServer;

// What Connect and its like return, and OnFailedToConnect tells besides message IDs.
enum NetworkConnectionError : int32_t {
    kNoConnectionError = 0,
    kCannotStartPeer = -2,
    kCannotConnect = -3,
    kNoHostGiven = -4,
    kNoHostAnswered = -5,
};
