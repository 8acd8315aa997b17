#include "Runtime/Network/NetworkEvents.h"

static const MessageTypeTag kNumber = GetMessageTypeTag<int32_t>();

const MessageIdentifier kOnServerInitialized("OnServerInitialized", kScriptMessage, kNumber, "NetworkPlayer");
const MessageIdentifier kOnPlayerConnected("OnPlayerConnected", kScriptMessage, kNumber, "NetworkPlayer");
const MessageIdentifier kOnPlayerDisconnected("OnPlayerDisconnected", kScriptMessage, kNumber,
                                              "NetworkPlayer");
const MessageIdentifier kOnConnectedToServer("OnConnectedToServer", kScriptMessage);
const MessageIdentifier kOnDisconnectedFromServer("OnDisconnectedFromServer", kScriptMessage, kNumber,
                                                  "NetworkDisconnection");
const MessageIdentifier kOnFailedToConnect("OnFailedToConnect", kScriptMessage, kNumber,
                                           "NetworkConnectionError");
const MessageIdentifier kOnFailedToConnectToMasterServer("OnFailedToConnectToMasterServer", kScriptMessage,
                                                         kNumber, "NetworkConnectionError");
const MessageIdentifier kOnDisconnectedFromMasterServer("OnDisconnectedFromMasterServer", kScriptMessage,
                                                        kNumber, "NetworkDisconnection");
