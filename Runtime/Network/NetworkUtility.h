#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class PingTime;
class Thread;

// The address of the interface that routes to the internet; "0.0.0.0" when there is no route.
std::string GetLocalIP();
// Up to ten addresses of this device, without 127.0.0.1.
std::vector<std::string> GetInterfaceAddresses();
// Whether any interface has an address outside the private ranges.
bool HavePublicAddress();
bool IsPublicHost(uint32_t host);

// Sends an ICMP echo request and waits up to a second for the reply, or until the thread must quit. An error
// before the wait leaves the ping not done.
void MeasurePing(PingTime& ping, const Thread& thread);
// The measurement itself, on a connected datagram socket. Returns the round-trip time in milliseconds, -1
// without a reply, and nothing after an error that leaves the ping not done.
std::optional<int32_t> ExchangeEcho(int socket, const Thread& thread);
