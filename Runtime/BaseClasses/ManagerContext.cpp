#include "Runtime/BaseClasses/ManagerContext.h"

#include <iterator>

#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/Utilities/Assert.h"

constinit ManagerContext gManagerContext;

struct SlotClass {
    ManagerSlot slot;
    const char* className;
};

// By name, because most managers belong to higher layers.
static constexpr SlotClass kSlotClasses[] = {
    {kPlayerSettingsSlot, "PlayerSettings"},
    {kInputManagerSlot, "InputManager"},
    {kTagManagerSlot, "TagManager"},
    {kAudioManagerSlot, "AudioManager"},
    {kScriptMapperSlot, "ScriptMapper"},
    {kMonoManagerSlot, "MonoManager"},
    {kRenderManagerSlot, "RenderManager"},
    {kTimeManagerSlot, "TimeManager"},
    {kAnimationManagerSlot, "AnimationManager"},
    {kDelayedCallManagerSlot, "DelayedCallManager"},
    {kPhysicsManagerSlot, "PhysicsManager"},
    {kBuildSettingsSlot, "BuildSettings"},
    {kNotificationManagerSlot, "NotificationManager"},
    {kQualitySettingsSlot, "QualitySettings"},
    {kResourceManagerSlot, "ResourceManager"},
    {kNetworkManagerSlot, "NetworkManager"},
    {kMasterServerInterfaceSlot, "MasterServerInterface"},
    {kSceneSlot, "Scene"},
    {kBehaviourManagerSlot, "BehaviourManager"},
    {kFixedBehaviourManagerSlot, "FixedBehaviourManager"},
    {kLateBehaviourManagerSlot, "LateBehaviourManager"},
    {kUpdateManagerSlot, "UpdateManager"},
    {kPipelineManagerSlot, "PipelineManager"},
    {kRenderSettingsSlot, "RenderSettings"},
    {kHaloManagerSlot, "HaloManager"},
    {kLightmapSettingsSlot, "LightmapSettings"},
};
static_assert(std::size(kSlotClasses) == kManagerSlotCount);

void InitializeManagerContext(ManagerContext& context) {
    for (const SlotClass& entry : kSlotClasses) {
        const ClassID classID = ClassNameToID(entry.className);
        ORVEL_ASSERT(classID != -1);
        context.m_ManagerClassIDs[entry.slot] = classID;
    }
}
