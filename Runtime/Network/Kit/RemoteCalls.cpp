#include "Runtime/Network/Kit/RemoteCalls.h"

#include <unordered_map>

#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/Kit/StringCompressor.h"

static constexpr size_t kNameLimit = 256;
// The width of the field that holds the arguments' bit count modulo 8.
static constexpr int kRemainderBits = 3;

static std::unordered_map<std::string, RemoteCallHandler>& Handlers() {
    static std::unordered_map<std::string, RemoteCallHandler> handlers;
    return handlers;
}

void RegisterRPC(const std::string& name, RemoteCallHandler handler) {
    Handlers()[name] = handler;
}

BitStream EncodeRemoteCall(const std::string& name, const BitStream& arguments,
                           std::optional<uint32_t> time) {
    BitStream message;
    if (time) {
        message.Write(uint8_t{kTimeStamp});
        message.Write(*time);
    }
    message.Write(uint8_t{kRemoteCallMessage});
    WriteCompressedString(message, name, kNameLimit);
    // The message is padded to whole bytes, and the receiver must know where the arguments end.
    message.WriteBits(static_cast<uint32_t>(arguments.GetBitCount() % 8), kRemainderBits);
    message.WriteRestOf(arguments, 0);
    return message;
}

static bool ReadRemoteCall(BitStream& message, RemoteCall& call) {
    uint8_t messageID = 0;
    if (!message.Read(messageID)) return false;
    if (messageID == kTimeStamp && !(message.Read(call.time) && message.Read(messageID))) return false;
    uint32_t lastBits = 0;
    if (messageID != kRemoteCallMessage || !ReadCompressedString(message, call.name, kNameLimit) ||
        !message.ReadBits(lastBits, kRemainderBits))
        return false;
    const size_t padding = (message.GetUnreadBitCount() + 8 - lastBits) % 8;
    if (padding > message.GetUnreadBitCount()) return false;
    message.CropToUnread(message.GetUnreadBitCount() - padding);
    call.arguments = std::move(message);
    return true;
}

std::string DispatchRemoteCall(std::span<const uint8_t> message, const SystemAddress& sender) {
    RemoteCall call;
    call.sender = sender;
    BitStream stream(message);
    if (!ReadRemoteCall(stream, call)) return "Received a malformed remote call from " + ToString(sender);
    const auto handler = Handlers().find(call.name);
    if (handler == Handlers().end())
        return "Received the unknown remote call '" + call.name + "' from " + ToString(sender);
    handler->second(call);
    return {};
}
