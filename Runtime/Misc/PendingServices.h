#pragma once

#include "Runtime/GUI/Event.h"

// What start-up, the frame and level loading call in subsystems that are still to come, under the names that
// they will have. A subsystem that arrives brings the real declaration and takes its own away here. `./test`
// counts those left.
#define PENDING_SERVICE(name) static_cast<void>(name)

struct TextMeshCache {
    static void Cleanup() { PENDING_SERVICE("TextMeshCache::Cleanup"); }
    static void Clear() { PENDING_SERVICE("TextMeshCache::Clear"); }
};

// GUI.
inline void QueueGUIEvent(const Event&) {
    PENDING_SERVICE("GUIState::QueueEvent");
}
inline void DispatchQueuedGUIEvents() {
    PENDING_SERVICE("GUIState::DispatchQueuedEvents");
}
inline void DispatchGUIRepaint() {
    PENDING_SERVICE("GUIState::DispatchRepaint");
}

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
