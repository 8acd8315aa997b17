#include "Runtime/Player/ObjectUnloading.h"

#include <vector>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/LoadBatch.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Player/ReachableObjects.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Shaders/Material.h"

bool IsProtected(const Object& object) {
    return (object.GetHideFlags() & kHideFlagDontUnload) != 0;
}

namespace {

std::vector<Object*> GetObjects(ClassID classID) {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(classID, &objects);
    return objects;
}

template <class Condition>
void UnloadObjects(ClassID classID, Condition condition) {
    const DestructionScope scope;
    for (Object* object : GetObjects(classID))
        if (condition(*object)) UnloadObject(object);
}

// Scripts may create game objects in OnDisable, even copies of themselves. None may outlast the managers, so
// the last generation is destroyed without calling its scripts.
void UnloadGameObjects() {
    constexpr int kNotifiedGenerations = 2;
    const auto always = [](const Object&) { return true; };
    UnloadObjects(GameObject::kClassID, [](const Object& object) { return !IsProtected(object); });
    for (int i = 0; i < kNotifiedGenerations; ++i) UnloadObjects(GameObject::kClassID, always);
    for (Object* script : GetObjects(MonoBehaviour::kClassID))
        if (static_cast<MonoBehaviour*>(script)->IsAddedToManager()) script->SetManagedWrapper(nullptr);
    UnloadObjects(GameObject::kClassID, always);
}

}  // namespace

void GarbageCollectUnusedAssets() {
    // A script's constructor may call this before the users of an asset have been read.
    if (LoadBatch::IsReading()) return;
    ReachableObjects reachable;
    for (const Object* object : GetObjects(Object::kClassID)) {
        const bool isRoot = !object->IsPersistent() || IsProtected(*object) ||
                            IsObjectOfClassOrSubclass(*object, MonoBehaviour::kClassID);
        // The script mapper refers to every shader there is.
        if (isRoot && object != PeekManagerBySlot(kScriptMapperSlot))
            reachable.AddRoot(object->GetInstanceID());
    }
    for (const auto& [name, entry] : GetGlobalPropertySheet()->GetTextures())
        reachable.AddRoot(entry.texEnv.GetTexture());
    reachable.FollowReferences();

    for (const char* assetClass : {"Texture", "Material", "Mesh", "AudioClip", "AnimationClip"}) {
        UnloadObjects(ClassNameToID(assetClass), [&](const Object& asset) {
            return asset.IsPersistent() && !IsProtected(asset) && !reachable.Contains(asset);
        });
    }
}

void UnloadAllObjects(bool keepDontUnload) {
    const auto isUnprotected = [](const Object& object) { return !IsProtected(object); };
    const auto isNoManager = [](const Object& object) {
        return !IsObjectOfClassOrSubclass(object, GameManager::kClassID);
    };
    const auto shallGo = [&](const Object& object) { return !keepDontUnload || !IsProtected(object); };

    UnloadGameObjects();
    UnloadObjects(Object::kClassID,
                  [&](const Object& object) { return isNoManager(object) && isUnprotected(object); });
    UnloadObjects(Object::kClassID,
                  [&](const Object& object) { return isNoManager(object) && shallGo(object); });

    GetRenderBufferManager().Cleanup();
    ClearR2TTextureSizes();
    DestroyHiddenTransform();

    for (int slot = kManagerSlotCount - 1; slot > kPlayerSettingsSlot; --slot) {
        GameManager* manager = PeekManagerBySlot(slot);
        if (!manager) continue;
        // Managers that no file holds may stand without a persistent manager, as in the data builder.
        if (manager->IsPersistent())
            GetPersistentManager()->DetachObjectFromFile(manager->GetInstanceID(), kDetach);
        UnloadObject(manager);
    }
    UnloadObjects(Object::kClassID, shallGo);
    for (Object* material : GetObjects(Material::kClassID))
        static_cast<Material*>(material)->ClearRuntimeProperties();
}

void UnloadEverything() {
    UnloadAllObjects(false);
    CleanupAllClasses();
    DestroyErrorShader();
}
