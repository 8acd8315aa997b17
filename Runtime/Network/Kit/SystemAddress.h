#pragma once

#include <cstdint>
#include <functional>
#include <string>

// Where a peer is reached: an IPv4 address and a port.
struct SystemAddress {
    // As the network writes it: the first octet lies first in memory.
    uint32_t host = 0xFFFFFFFF;
    uint16_t port = 0xFFFF;

    bool IsAssigned() const { return host != 0xFFFFFFFF; }
    friend bool operator==(const SystemAddress&, const SystemAddress&) = default;
};

template <>
struct std::hash<SystemAddress> {
    size_t operator()(const SystemAddress& address) const noexcept {
        return std::hash<uint64_t>()(uint64_t{address.port} << 32 | address.host);
    }
};

inline constexpr SystemAddress kUnassignedAddress;
// Where an address is wanted that no peer has and nobody has to set.
inline constexpr SystemAddress kNoAddress = {0, 0};

// "192.168.0.1"
std::string GetHostText(uint32_t host);
// "192.168.0.1:25000"
std::string ToString(const SystemAddress& address);
// All ones for a text that is no address in numbers.
uint32_t ParseHost(const std::string& text);
// Asks the system for the address of a name, which may take seconds; 0 when there is none.
uint32_t ResolveHostName(const std::string& name);
