#pragma once

#include "Runtime/BaseClasses/Message.h"

// Script messages about connections. The argument is a player ID, or the reason as a message ID or
// NetworkConnectionError.
extern const MessageIdentifier kOnServerInitialized;
extern const MessageIdentifier kOnPlayerConnected;
extern const MessageIdentifier kOnPlayerDisconnected;
extern const MessageIdentifier kOnConnectedToServer;
extern const MessageIdentifier kOnDisconnectedFromServer;
extern const MessageIdentifier kOnFailedToConnect;
extern const MessageIdentifier kOnFailedToConnectToMasterServer;
extern const MessageIdentifier kOnDisconnectedFromMasterServer;

// Returned by Connect and InitializeServer. OnFailedToConnect carries these or a MessageID.
enum NetworkConnectionError : int32_t {
    kNoConnectionError = 0,
    kCannotStartPeer = -2,
    kCannotConnect = -3,
    kNoHostGiven = -4,
    kNoHostAnswered = -5,
};
