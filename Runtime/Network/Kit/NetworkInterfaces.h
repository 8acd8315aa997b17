#pragma once

#include <cstdint>
#include <vector>

// The IPv4 addresses of the interfaces that are up, including 127.0.0.1. A failure is printed to stderr, and
// returns none.
std::vector<uint32_t> ListInterfaceHosts();

// Replaces that list from now on, so that a test need not depend on the addresses of its machine.
void SimulateInterfaceHosts(std::vector<uint32_t> hosts);
