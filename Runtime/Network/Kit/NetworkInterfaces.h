#pragma once

#include <cstdint>
#include <vector>

// The IPv4 addresses of the interfaces that are up, including 127.0.0.1. A failure is printed to stderr, and
// returns none.
std::vector<uint32_t> ListInterfaceHosts();
