#pragma once

#include <cstdint>
#include <list>
#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/NetworkViewID.h"

// The calls that the server keeps for players who join later.
struct BufferedRPC {
    std::string name;
    // Unassigned for calls that address none.
    NetworkViewID viewID;
    int32_t sender;
    uint32_t group;
    BitStream arguments;
};
using RPCBuffer = std::list<BufferedRPC>;
