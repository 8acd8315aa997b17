#pragma once

#include "Runtime/BaseClasses/ClassID.h"

class GameManager;

// The places of the managers, in the order in which "mainData" holds the global ones.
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

// The one table through which every subsystem reaches a manager: null where there is none.
struct ManagerContext {
    GameManager* m_Managers[kManagerSlotCount] = {};
    // The class that each slot must hold; -1 where this program has no such class.
    ClassID m_ManagerClassIDs[kManagerSlotCount] = {};
};

extern ManagerContext g_ManagerContext;

// Once, after all classes are registered.
void InitializeManagerContext(ManagerContext& context);
inline ManagerContext& AccessManagerContext() {
    return g_ManagerContext;
}

// For callers that cannot go on without the manager, and for those that test the result for null.
inline GameManager* GetManagerBySlot(int slot) {
    return g_ManagerContext.m_Managers[slot];
}
inline GameManager* PeekManagerBySlot(int slot) {
    return g_ManagerContext.m_Managers[slot];
}
