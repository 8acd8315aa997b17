#include "Runtime/Player/SceneLoading.h"

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Filters/Particles/ParticleEmitter.h"
#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Runtime/Player/EngineInitialization.h"
#include "Runtime/Player/ObjectUnloading.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

// Managers come first in a scene file, so the scan ends at the first other object. Objects of unknown classes
// are skipped.
static size_t CountLeadingManagers(const std::string& path, const std::vector<int32_t>& localFileIDs,
                                   std::vector<InstanceID>& managers) {
    PersistentManager& files = *GetPersistentManager();
    size_t count = 0;
    for (; count < localFileIDs.size(); ++count) {
        const InstanceID instanceID = files.FileIDToInstanceID(path, localFileIDs[count]);
        const ClassID classID = files.GetSerializedClassID(instanceID);
        if (!FindClassRecord(classID)) continue;
        if (!IsDerivedFrom(classID, GameManager::kClassID)) break;
        managers.push_back(instanceID);
    }
    return count;
}

// Each slot takes the oldest manager of its class: global managers are in memory already, level managers come
// from the file. Missing ones are created with their defaults.
static void FillManagerSlots(const std::string& path, const std::vector<int32_t>& localFileIDs) {
    std::vector<InstanceID> stored;
    CountLeadingManagers(path, localFileIDs, stored);
    std::map<ClassID, std::set<InstanceID>> byClass;
    for (InstanceID instanceID : stored)
        byClass[GetPersistentManager()->GetSerializedClassID(instanceID)].insert(instanceID);
    std::vector<Object*> loaded;
    Object::FindAllDerivedObjects(GameManager::kClassID, &loaded);
    for (const Object* manager : loaded) byClass[manager->GetClassID()].insert(manager->GetInstanceID());

    ManagerContext& context = AccessManagerContext();
    for (int slot = 0; slot < kManagerSlotCount; ++slot) {
        const ClassID classID = context.m_ManagerClassIDs[slot];
        const std::set<InstanceID>& candidates = byClass[classID];
        GameManager* manager =
            candidates.empty() ? nullptr : ResolveInstanceID<GameManager>(*candidates.begin());
        context.m_Managers[slot] = manager ? manager : CreateGameManager(classID);
    }
}

// Objects with kHideFlagDontUnload stay active while the level managers are replaced.
static void RejoinSurvivingBehaviours() {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(Behaviour::kClassID, &objects);
    for (Object* object : objects) {
        Behaviour& behaviour = static_cast<Behaviour&>(*object);
        if (behaviour.IsAddedToManager()) behaviour.RejoinLevelManagers();
    }
}

bool IsGameObjectOrComponent(const Object& object) {
    if (IsObjectOfClassOrSubclass(object, GameObject::kClassID)) return true;
    return IsObjectOfClassOrSubclass(object, Component::kClassID) &&
           static_cast<const Component&>(object).GetGameObject();
}

enum SceneContents { kWithAssets, kWithoutAssets };

// The objects stay in memory, and are destroyed with their scene.
static void DetachSceneFromFile(const std::string& path, SceneContents contents) {
    PersistentManager& files = *GetPersistentManager();
    std::set<InstanceID> instanceIDs;
    files.GetLoadedInstanceIDsAtPath(path, instanceIDs);
    for (InstanceID instanceID : instanceIDs) {
        const Object& object = *InstanceIDToObject(instanceID);
        if (IsObjectOfClassOrSubclass(object, GlobalGameManager::kClassID)) continue;
        if (contents == kWithoutAssets && !IsGameObjectOrComponent(object)) continue;
        // The script mapper knows a shader by its instance ID, so the next time it is read it gets the same.
        const bool isShader = IsObjectOfClassOrSubclass(object, Shader::kClassID);
        files.DetachObjectFromFile(instanceID, isShader ? kDetachAndRememberInstanceID : kDetach);
    }
}

// Reads all objects of the scene, or only the given ones. They leave the file before the first of them wakes:
// what its script does, such as searching for objects or unloading assets, must take them for what they are.
static bool LoadSceneObjects(const std::string& path, const std::vector<int32_t>* localFileIDs = nullptr) {
    const LoadBatch batch([&] { DetachSceneFromFile(path, localFileIDs ? kWithoutAssets : kWithAssets); });
    return GetPersistentManager()->LoadAllObjectsOfFile(path, localFileIDs);
}

static bool LoadSceneFile(const std::string& path) {
    GetRenderBufferManager().RequestCameraImageCopy(false);
    std::vector<int32_t> localFileIDs;
    GetPersistentManager()->GetAllFileIDs(path, localFileIDs);
    FillManagerSlots(path, localFileIDs);
    RejoinSurvivingBehaviours();
    return LoadSceneObjects(path);
}

static void FinishLoading() {
    GetPhysicsManager().OnDataReady(kDataReadyAtRunTime);
    GetDelayedCallManager().Update(kDelayedCallAfterSceneLoad);
    GetQualitySettings().ApplyTextureSettings();
}

void LoadScene(const std::string& path) {
    if (!LoadSceneFile(path)) ReportError("couldn't load scene: " + path);
    FinishLoading();
}

void LoadNextScene(const std::string& path) {
    // Before the scene's scripts wake, which may render something to keep.
    RenderTexture::ReleaseAll();
    if (!LoadSceneFile(path)) ReportError("couldn't load scene: " + path);
    GarbageCollectUnusedAssets();
    TextMeshCache::Clear();
    gGfxDevice->InvalidateState();
    CollectScriptGarbage();
    ParticleEmitter::UpdateAllEmitters();
    Renderer::ProcessPendingUpdates();
    FinishLoading();
}

// Their assets stay in the file, so that a scene that is added several times shares them, and the collection
// of unused assets can free them.
static std::set<std::string> s_AddedScenes;

void TakeOverAddedScenes() {
    for (const std::string& path : std::exchange(s_AddedScenes, {})) DetachSceneFromFile(path, kWithAssets);
}

bool LoadSceneAdditive(const std::string& path) {
    s_AddedScenes.insert(path);
    std::vector<int32_t> localFileIDs;
    GetPersistentManager()->GetAllFileIDs(path, localFileIDs);
    std::vector<InstanceID> managers;
    const size_t managerCount = CountLeadingManagers(path, localFileIDs, managers);
    localFileIDs.erase(localFileIDs.begin(), localFileIDs.begin() + static_cast<ptrdiff_t>(managerCount));
    if (LoadSceneObjects(path, &localFileIDs)) return true;
    ReportError("couldn't load scene: " + path);
    return false;
}

static std::vector<Object*> CollectSceneObjects() {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(EditorExtension::kClassID, &objects);
    std::erase_if(objects, [](const Object* object) {
        return object->IsPersistent() || IsProtected(*object) ||
               IsObjectOfClassOrSubclass(*object, GameManager::kClassID);
    });
    return objects;
}

static bool IsRootGameObject(Object* object) {
    const GameObject* gameObject = ObjectCast<GameObject>(object);
    if (!gameObject) return false;
    const Transform* transform = FindComponent<Transform>(*gameObject);
    return !transform || !transform->GetParent();
}

void UnloadScene() {
    const DestructionScope scope;
    FlushAllCullers();
    const std::vector<Object*> sceneObjects = CollectSceneObjects();
    // Destroying roots first spares each child a search of its parent's list. Game objects destroy their
    // components; whatever is left then had no game object.
    for (Object* object : sceneObjects)
        if (IsRootGameObject(object)) DestroyObjectNow(object);
    for (Object* object : sceneObjects) DestroyObjectNow(ObjectCast<GameObject>(object));
    for (Object* object : sceneObjects) DestroyObjectNow(object);
    GetDelayedCallManager().Update(kDelayedCallSceneEnd);

    for (int slot = kGlobalManagerCount; slot < kManagerSlotCount; ++slot)
        DestroyObjectNow(PeekManagerBySlot(slot));
    GetPhysicsManager().RecreateSceneIfEmpty();

    if (!CollectSceneObjects().empty()) ReportError("!objects.empty ()");
    if (Object::FindAllDerivedObjects(LevelGameManager::kClassID, nullptr) != 0)
        ReportError("Object::FindAllDerivedObjects (ClassID (LevelGameManager), NULL)");
}
