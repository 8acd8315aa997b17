#pragma once

#include <cstdint>
#include <string>
#include <vector>

class PingTime;
class Thread;

// The address under which this device goes to the internet; "0.0.0.0" when there is no way there.
std::string GetLocalIP();
// Up to ten addresses of this device, without 127.0.0.1.
std::vector<std::string> GetInterfaceAddresses();
// Whether one of the addresses can be reached from everywhere.
bool HavePublicAddress();
bool IsPublicHost(uint32_t host);

// Asks the host for an echo and waits up to a second for it, or until the thread has to quit. What goes wrong
// before that leaves the ping undone.
void MeasurePing(PingTime& ping, const Thread& thread);
