#pragma once

#include <optional>
#include <span>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/SystemAddress.h"

// A received message, split into its header and its body. It refers to the bytes that it was made from.
struct NetworkMessage {
    // The bytes must not be empty. A time stamp with nothing behind it is a message with the ID kTimeStamp.
    NetworkMessage(std::span<const uint8_t> bytes, const SystemAddress& from);

    BitStream ReadBody() const { return BitStream(body); }
    void ReportUnhandled() const;

    SystemAddress sender;
    std::span<const uint8_t> data;
    // Milliseconds on the network clock.
    std::optional<uint32_t> time;
    uint8_t id;
    std::span<const uint8_t> body;
};
