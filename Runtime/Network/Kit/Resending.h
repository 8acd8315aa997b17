#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

struct _ENetHost;
struct _ENetPeer;

// Corrections to the way in which the transport resends messages. Times are in milliseconds.

// To be called several times a second.
void LimitResendDelays(_ENetPeer& link);
// The memory that messages take until they are acknowledged.
size_t MeasureBacklog(_ENetPeer& link);
// Waits at most this long until the links that are being closed have delivered their last messages. Shortly
// before the end, the rest of the messages is given up, and only the reason is sent.
void FinishLinks(_ENetHost& host, uint32_t time, uint32_t reason);
// Whether a datagram belongs to an earlier use of a link that is connecting.
bool IsForEarlierLink(const _ENetHost& host, std::string_view datagram);
