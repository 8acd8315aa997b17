#pragma once

#include <cstdint>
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
