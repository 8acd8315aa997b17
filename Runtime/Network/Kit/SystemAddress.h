#pragma once

#include <cstdint>
#include <functional>
#include <string>

// An IPv4 address and a port.
struct SystemAddress {
    // In network byte order.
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

// Lets the system choose a free port to listen on.
constexpr uint16_t kAnyPort = 0;

inline constexpr SystemAddress kUnassignedAddress;
// The address of a peer that is not running, or of an unknown owner.
inline constexpr SystemAddress kNoAddress = {0, 0};

// "192.168.0.1"
std::string GetHostText(uint32_t host);
// "192.168.0.1:25000"
std::string ToString(const SystemAddress& address);
// Returns all ones for anything but a dotted quad.
uint32_t ParseHost(const std::string& text);
// Looks up a host name, which may block for seconds. Returns 0 on failure.
uint32_t ResolveHostName(const std::string& name);
