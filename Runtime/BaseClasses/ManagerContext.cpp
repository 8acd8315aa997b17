#include "Runtime/BaseClasses/ManagerContext.h"

#include "Runtime/BaseClasses/ClassRegistry.h"

constinit ManagerContext g_ManagerContext;

void InitializeManagerContext(ManagerContext& context) {
    static constexpr const char* kClassNames[kManagerSlotCount] = {
        "PlayerSettings",      "InputManager",          "TagManager",
        "AudioManager",        "ScriptMapper",          "MonoManager",
        "RenderManager",       "TimeManager",           "AnimationManager",
        "DelayedCallManager",  "PhysicsManager",        "BuildSettings",
        "NotificationManager", "QualitySettings",       "ResourceManager",
        "NetworkManager",      "MasterServerInterface", "Scene",
        "BehaviourManager",    "FixedBehaviourManager", "LateBehaviourManager",
        "UpdateManager",       "PipelineManager",       "RenderSettings",
        "HaloManager",         "LightmapSettings",
    };
    for (int slot = 0; slot < kManagerSlotCount; ++slot)
        context.m_ManagerClassIDs[slot] = ClassNameToID(kClassNames[slot]);
}
