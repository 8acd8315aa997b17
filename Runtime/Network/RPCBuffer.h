#pragma once

#include <cstdint>
#include <list>
#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/NetworkViewID.h"

// The view that a remote call goes through.
struct RPCView {
    // Unassigned for calls that address none.
    NetworkViewID viewID;
    uint32_t group = 0;
    // See NetworkView::GetInstantiationID.
    NetworkViewID instantiationID;
};

// The calls that the server keeps for players who join later.
struct BufferedRPC {
    std::string name;
    RPCView view;
    int32_t sender;
    BitStream arguments;
};
using RPCBuffer = std::list<BufferedRPC>;
