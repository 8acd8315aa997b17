#pragma once

// What start-up, the frame and level loading call in subsystems that are still to come, under the names that
// they will have. A subsystem that arrives brings the real declaration and takes its own away here. `./test`
// counts those left.
#define PENDING_SERVICE(name) static_cast<void>(name)

// Network.
inline void NetworkUpdate() {
    PENDING_SERVICE("NetworkManager::NetworkUpdate");
}
inline void MasterServerUpdate() {
    PENDING_SERVICE("MasterServerInterface::Update");
}
inline void CleanUpNetwork() {
    PENDING_SERVICE("NetworkManager::Cleanup");
}
inline void ShutDownMasterServer() {
    PENDING_SERVICE("MasterServerInterface::Shutdown");
}
