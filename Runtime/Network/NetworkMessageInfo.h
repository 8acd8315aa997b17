#pragma once

#include "Runtime/Network/NetworkViewID.h"

// Where a remote call or a state came from. Scripts have the same structure.
struct NetworkMessageInfo {
    // When it was sent, in seconds on the network's clock; -1 when nobody said.
    double timeStamp = -1;
    // -1 for nobody that is known here.
    int32_t sender = -1;
    NetworkViewID viewID;
};
