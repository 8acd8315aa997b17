#pragma once

#include <optional>
#include <span>
#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/SystemAddress.h"

// Remote calls by name. Only registered names can be called.

struct RemoteCall {
    std::string name;
    BitStream arguments;
    SystemAddress sender;
    // The sending time on the local clock; 0 without a time stamp.
    uint32_t time = 0;
};

using RemoteCallHandler = void (*)(RemoteCall& call);
void RegisterRPC(const std::string& name, RemoteCallHandler handler);

// Returns the whole message. All of the arguments are written, whatever their read position.
BitStream EncodeRemoteCall(const std::string& name, const BitStream& arguments, std::optional<uint32_t> time);
// Runs the call in such a message. Returns an error text, or an empty string.
std::string DispatchRemoteCall(std::span<const uint8_t> message, const SystemAddress& sender);
