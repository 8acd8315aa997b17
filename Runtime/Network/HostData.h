#pragma once

#include <cstdint>
#include <string>
#include <vector>

// A game that the master server lists.
struct HostData {
    bool usesNAT = false;
    std::string gameType;
    std::string gameName;
    int32_t connectedPlayers = 0;
    int32_t playerLimit = 0;
    std::vector<std::string> addresses;
    int32_t port = 0;
    bool isPasswordProtected = false;
    std::string comment;
};
