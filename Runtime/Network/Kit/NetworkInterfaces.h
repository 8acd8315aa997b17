#pragma once

#include <cstdint>
#include <vector>

// The IPv4 addresses of this device's interfaces that are up, 127.0.0.1 among them. A failure is told on the
// error stream, and gives none.
std::vector<uint32_t> ListInterfaceHosts();
