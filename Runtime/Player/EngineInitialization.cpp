#include "Runtime/Player/EngineInitialization.h"

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/StringUtility.h"

void InitializeEngine() {
    RegisterAllClasses();
    InitializeMessageHandler();
    InitializeManagerContext(AccessManagerContext());
    RegisterDefaultTagsAndLayers();
    CreateHiddenTransform();
}

void InitializeEngineGraphics() {
    static bool isDone = false;
    if (isDone) return;
    InitializeLumishade();
    InitializeAllClasses();
    BuildMessageHandlerTables();
    RegisterBuiltinResources(GetBuiltinResourceManager());
    GetDefaultShader();
    isDone = true;
}

// "mainData" holds the manager of slot n under the local file ID n + 1.
static InstanceID GetStoredManagerID(const std::string& path, int slot) {
    return GetPersistentManager()->FileIDToInstanceID(path, slot + 1);
}

// Null when the file has no such object there, or one of another class than the slot's.
static GameManager* LoadStoredManager(const std::string& path, int slot) {
    GameManager* manager = ResolveInstanceID<GameManager>(GetStoredManagerID(path, slot));
    const ClassID classID = AccessManagerContext().m_ManagerClassIDs[slot];
    return manager && IsObjectOfClassOrSubclass(*manager, classID) ? manager : nullptr;
}

std::string PreloadGlobalManagers(const std::string& path) {
    for (int slot : {kPlayerSettingsSlot, kInputManagerSlot, kBuildSettingsSlot, kRenderManagerSlot,
                     kQualitySettingsSlot}) {
        GameManager* manager = LoadStoredManager(path, slot);
        AccessManagerContext().m_Managers[slot] = manager;
        if (!manager) return FormatString("Could not preload global game manager #%i", slot);
    }
    return "";
}

std::string PlayerLoadGlobalManagers(const std::string& path) {
    ManagerContext& context = AccessManagerContext();
    for (int slot = 0; slot < kGlobalManagerCount; ++slot) {
        const ClassID classID = context.m_ManagerClassIDs[slot];
        const ClassID storedClassID =
            GetPersistentManager()->GetSerializedClassID(GetStoredManagerID(path, slot));
        GameManager* manager = IsDerivedFrom(storedClassID, GlobalGameManager::kClassID)
                                   ? LoadStoredManager(path, slot)
                                   : CreateGameManager(classID);
        if (!manager) return FormatString("Could not load global game manager #%i\n", slot);
        context.m_Managers[slot] = manager;
    }
    const std::string error = RebuildManagerContext();
    return error.empty() ? "" : FormatString("PlayerLoadGlobalManagers: %s\n", error.c_str());
}

std::string RebuildManagerContext() {
    ManagerContext& context = AccessManagerContext();
    std::string error;
    for (int slot = 0; slot < kManagerSlotCount; ++slot) {
        context.m_Managers[slot] = nullptr;
        const ClassID classID = context.m_ManagerClassIDs[slot];
        std::vector<Object*> found;
        Object::FindAllDerivedObjects(classID, &found);
        if (found.size() == 1) {
            context.m_Managers[slot] = static_cast<GameManager*>(found.front());
        } else if (slot < kGlobalManagerCount) {
            error += (found.empty() ? " Missing " : " Too many instances of ") + ClassIDToName(classID);
        }
    }
    return error;
}

GameManager* CreateGameManager(ClassID classID) {
    GameManager* manager = static_cast<GameManager*>(ObjectFactory(classID, 0, kCreateRegistered));
    manager->ApplyDefaults();
    manager->SetName(ClassIDToName(classID));
    return manager;
}
