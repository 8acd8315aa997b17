#pragma once

#include "Runtime/BaseClasses/Message.h"

// Sends to every active game object.
void SendMessageToAllGameObjects(const MessageIdentifier& message, const MessageData& data);
