#pragma once

#include <cstdint>

struct SystemAddress;

// A server outside the game that helps peers to find and reach each other. Peers trust these (the proxy is
// even sent the game's password), so there is no built-in host name that someone else could answer for: where
// scripts set no address, the host is the one that an environment variable names, or none.
struct NetworkService {
    const char* hostVariable;
    uint16_t defaultPort;
};

constexpr NetworkService kFacilitatorService = {"ORVEL_FACILITATOR", 50001};
constexpr NetworkService kProxyService = {"ORVEL_PROXY", 10736};
constexpr NetworkService kMasterServerService = {"ORVEL_MASTER_SERVER", 23456};
// Runs on the master server's machine.
constexpr NetworkService kConnectionTesterService = {kMasterServerService.hostVariable, 10735};

// Fills in the service's default host if the address has host 0. Returns false if it still has.
bool ResolveService(SystemAddress& address, const NetworkService& service);
