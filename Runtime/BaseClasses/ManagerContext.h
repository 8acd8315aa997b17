#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Utilities/Assert.h"

class GameManager;

// The managers' slots. "mainData" holds the global ones in this order.
enum ManagerSlot {
    kPlayerSettingsSlot,
    kInputManagerSlot,
    kTagManagerSlot,
    kAudioManagerSlot,
    kScriptMapperSlot,
    kMonoManagerSlot,
    kRenderManagerSlot,
    kTimeManagerSlot,
    kAnimationManagerSlot,
    kDelayedCallManagerSlot,
    kPhysicsManagerSlot,
    kBuildSettingsSlot,
    kNotificationManagerSlot,
    kQualitySettingsSlot,
    kResourceManagerSlot,
    kNetworkManagerSlot,
    kMasterServerInterfaceSlot,
    kGlobalManagerCount,

    kSceneSlot = kGlobalManagerCount,
    kBehaviourManagerSlot,
    kFixedBehaviourManagerSlot,
    kLateBehaviourManagerSlot,
    kUpdateManagerSlot,
    kPipelineManagerSlot,
    kRenderSettingsSlot,
    kHaloManagerSlot,
    kLightmapSettingsSlot,
    kManagerSlotCount,
};

// The table through which every subsystem reaches a manager. An empty slot is null.
struct ManagerContext {
    GameManager* m_Managers[kManagerSlotCount] = {};
    // The class that each slot must hold.
    ClassID m_ManagerClassIDs[kManagerSlotCount] = {};
};

extern ManagerContext gManagerContext;

// Call once, after all classes are registered.
void InitializeManagerContext(ManagerContext& context);
inline ManagerContext& AccessManagerContext() {
    return gManagerContext;
}

// GetManagerBySlot is for callers that require the manager, PeekManagerBySlot for those that test for null.
inline GameManager* GetManagerBySlot(int slot) {
    ORVEL_ASSERT(gManagerContext.m_Managers[slot] != nullptr);
    return gManagerContext.m_Managers[slot];
}
inline GameManager* PeekManagerBySlot(int slot) {
    return gManagerContext.m_Managers[slot];
}
