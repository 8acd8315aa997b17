#pragma once

#include <optional>
#include <span>
#include <string>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/SystemAddress.h"

// Calls of functions by their names. Only what was registered can be called.

struct RemoteCall {
    std::string name;
    BitStream arguments;
    SystemAddress sender;
    // When it was sent, on this side's clock; 0 when the caller did not say.
    uint32_t time = 0;
};

using RemoteCallHandler = void (*)(RemoteCall& call);
void RegisterRemoteCall(const std::string& name, RemoteCallHandler handler);

// The whole message. The stream's arguments are taken from their first bit.
BitStream EncodeRemoteCall(const std::string& name, const BitStream& arguments, std::optional<uint32_t> time);
// Runs the call of such a message. Gives what was wrong with it, or nothing.
std::string DispatchRemoteCall(std::span<const uint8_t> message, const SystemAddress& sender);
