#pragma once

#include <cstdint>

struct SystemAddress;

// The servers beside the game's own that help peers to find and reach each other. A game names them by their
// addresses. Where it does not, they are looked for under these names, which only a local network gives out.
constexpr const char* kFacilitatorHostName = "orvel-facilitator.local";
constexpr const char* kProxyHostName = "orvel-proxy.local";
// The connection tester runs beside the master server.
constexpr const char* kMasterServerHostName = "orvel-master-server.local";

constexpr uint16_t kFacilitatorPort = 50001;
constexpr uint16_t kConnectionTesterPort = 10735;
constexpr uint16_t kProxyPort = 10736;
constexpr uint16_t kMasterServerPort = 23456;

// Looks the host up unless there is one already; false when there is none.
bool ResolveService(SystemAddress& address, const char* hostName);
