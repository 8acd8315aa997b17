#pragma once

#include <gtest/gtest.h>

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/MessageID.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/NetworkPeer.h"
#include "Runtime/Utilities/Thread.h"

// Milliseconds; generous, for loaded machines.
constexpr uint32_t kWaitTimeout = 20000;

template <class... Values>
BitStream MakeMessage(uint8_t messageID, Values... values) {
    BitStream stream;
    stream.Write(messageID);
    (stream.Write(values), ...);
    return stream;
}

inline SystemAddress GetAddressOf(const NetworkPeer& peer) {
    return {ParseHost("127.0.0.1"), peer.GetOwnAddress().port};
}

// Polls the condition; returns false on a time-out.
template <class Condition>
bool WaitUntil(Condition condition) {
    const uint32_t deadline = GetNetworkTime() + kWaitTimeout;
    while (!condition()) {
        if (IsNetworkTimeOver(deadline)) return false;
        Thread::Sleep(0.001);
    }
    return true;
}

// Returns an empty packet on a time-out.
inline NetworkPacket WaitForPacket(NetworkPeer& peer) {
    std::optional<NetworkPacket> packet;
    WaitUntil([&] { return (packet = peer.Receive()).has_value(); });
    return packet.value_or(NetworkPacket());
}

// Leaves them in the peer's queue.
inline bool WaitForPacketCount(const NetworkPeer& peer, size_t count) {
    return WaitUntil([&] { return peer.GetReceiveQueue().GetCount() >= count; });
}

inline int WaitForMessageID(NetworkPeer& peer) {
    const NetworkPacket packet = WaitForPacket(peer);
    return packet.data.empty() ? -1 : packet.data.front();
}
