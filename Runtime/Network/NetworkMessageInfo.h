#pragma once

#include "Runtime/Network/NetworkViewID.h"

// The origin of a remote call or a state. The managed struct has the same layout.
struct NetworkMessageInfo {
    // The sending time in seconds on the network clock; -1 without a time stamp.
    double timeStamp = -1;
    // The player ID; -1 for an unknown sender.
    int32_t sender = -1;
    NetworkViewID viewID;
};
