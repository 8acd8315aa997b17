#include "Runtime/Player/LevelLoading.h"

#include <set>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Input/iPhoneKeyboard.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptReferences.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Player/ReachableObjects.h"
#include "Runtime/Player/SceneLoading.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

static const MessageIdentifier kOnLevelWasLoaded("OnLevelWasLoaded", kScriptMessage,
                                                 GetMessageTypeTag<int32_t>());

constexpr int kNoLevel = -1;

namespace {

struct LevelLoadRequest {
    int index = kNoLevel;
    // Of a level that is not in the build settings.
    std::string fileName;
    bool additive = false;

    bool IsPending() const { return index != kNoLevel || !fileName.empty(); }
};

LevelLoadRequest s_Request;
int s_LoadedLevel = kNoLevel;
std::set<InstanceID> s_KeptObjects;

void SetRequest(const LevelLoadRequest& request) {
    s_Request = request;
    GetNetworkManager().SetAwaitingLevel(request.IsPending());
}

std::string GetStreamedLevelFile(const std::string& name) {
    return "BuildPlayer-" + name;
}

void ReportUnknownLevel(const std::string& level) {
    ReportError("Level " + level +
                " couldn't be loaded because it is not added to the build settings.\n"
                "To add a level to the build settings use the menu File->Build Settings...");
}

bool HasLevelFile(int index) {
    const std::string fileName = GetBuildSettings().GetLevelFileName(index);
    return !fileName.empty() && IsRegularFile(MakeAbsolutePath(fileName));
}

}  // namespace

void RequestLoadLevel(int index, bool additive) {
    if (HasLevelFile(index)) {
        SetRequest({index, "", additive});
    } else {
        ReportUnknownLevel(std::to_string(index));
    }
}

void RequestLoadLevel(const std::string& name, bool additive) {
    const int index = GetBuildSettings().GetLevelIndexByName(name);
    if (HasLevelFile(index)) {
        SetRequest({index, "", additive});
    } else if (index == kNoLevel && CanStreamedLevelBeLoaded(name)) {
        SetRequest({kNoLevel, GetStreamedLevelFile(name), additive});
    } else {
        ReportUnknownLevel(name);
    }
}

bool CanStreamedLevelBeLoaded(const std::string& name) {
    return GetPersistentManager()->GetSerializedFile(GetStreamedLevelFile(name)) != nullptr;
}

bool IsLoadingLevel() {
    return s_Request.index != kNoLevel;
}
int GetLoadedLevel() {
    return s_LoadedLevel;
}
std::string GetLoadedLevelName() {
    return GetBuildSettings().GetLevelName(s_LoadedLevel);
}
int GetLevelCount() {
    return GetBuildSettings().GetLevelCount();
}

void DontDestroyOnLoad(const Object* object) {
    if (object) s_KeptObjects.insert(object->GetInstanceID());
}

namespace {

bool IsProtected(const Object& object) {
    return (object.GetHideFlags() & kHideFlagDontUnload) != 0;
}

// Game objects and their components, other than those of prefabs.
bool IsInScene(const Object& object) {
    if (object.IsPersistent()) return false;
    if (IsObjectOfClassOrSubclass(object, GameObject::kClassID)) return true;
    return IsObjectOfClassOrSubclass(object, Component::kClassID) &&
           static_cast<const Component&>(object).GetGameObject();
}

// Protects the kept objects, all they own and the assets that they use from being unloaded, and keeps them
// inactive during the load.
class KeptObjects {
 public:
    KeptObjects() {
        std::set<InstanceID> owned;
        for (InstanceID instanceID : s_KeptObjects)
            if (Object* object = ResolveInstanceID<Object>(instanceID)) CollectReferencedIDs(*object, owned);
        for (InstanceID instanceID : owned)
            if (Object* object = ResolveInstanceID<Object>(instanceID)) Protect(*object);
        // After the deactivation, in which scripts may still change parents and assets.
        for (InstanceID instanceID : owned)
            if (Transform* transform = ObjectCast<Transform>(InstanceIDToObject(instanceID))) {
                // A parent takes its children with it when it is destroyed.
                const Transform* parent = transform->GetParent();
                if (parent && !parent->IsPersistent() && !owned.contains(parent->GetInstanceID()))
                    transform->SetParent(nullptr, true);
            }
        ProtectAssets();
    }

    void RemoveProtection() {
        for (InstanceID instanceID : m_Marked)
            if (Object* object = InstanceIDToObject(instanceID))
                object->SetHideFlags(object->GetHideFlags() & ~kHideFlagDontUnload);
    }

    void Reactivate() {
        for (InstanceID instanceID : m_Deactivated)
            if (GameObject* gameObject = ObjectCast<GameObject>(InstanceIDToObject(instanceID)))
                gameObject->BecomeActive();
    }

 private:
    void Protect(Object& object) {
        const InstanceID instanceID = object.GetInstanceID();
        if (!IsProtected(object)) {
            object.SetHideFlags(object.GetHideFlags() | kHideFlagDontUnload);
            m_Marked.insert(instanceID);
        }
        GameObject* gameObject = ObjectCast<GameObject>(&object);
        if (gameObject && gameObject->IsActive()) {
            m_Deactivated.insert(instanceID);
            gameObject->BecomeInactive(kDeactivateForLevelLoad);
        }
    }

    // What a script has made for itself is often in a private field.
    static void FollowUnstoredReferences(ReachableObjects& used) {
        for (size_t count = 0; count != used.GetInstanceIDs().size();) {
            count = used.GetInstanceIDs().size();
            for (InstanceID instanceID : std::set(used.GetInstanceIDs()))
                if (const MonoBehaviour* script = ObjectCast<MonoBehaviour>(InstanceIDToObject(instanceID)))
                    for (InstanceID reference : FindReferencesOfScript(script->GetInstance()))
                        if (InstanceIDToObject(reference)) used.AddRoot(reference);
            used.FollowReferences();
        }
    }

    // Assets that scripts have made, or that lie in the old level's file, would go with the scene. Objects
    // that stay because of their hide flags need theirs too.
    void ProtectAssets() {
        ReachableObjects used([](const Object& object) { return IsProtected(object) || !IsInScene(object); });
        for (InstanceID instanceID : s_KeptObjects) used.AddRoot(instanceID);
        std::vector<Object*> gameObjects;
        Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
        for (const Object* gameObject : gameObjects)
            if (IsProtected(*gameObject)) used.AddRoot(gameObject->GetInstanceID());
        used.FollowReferences();
        FollowUnstoredReferences(used);
        for (InstanceID instanceID : used.GetInstanceIDs())
            if (Object* asset = InstanceIDToObject(instanceID);
                asset && !asset->IsPersistent() && !IsProtected(*asset))
                Protect(*asset);
    }

    std::set<InstanceID> m_Marked;
    std::set<InstanceID> m_Deactivated;
};

template <class T, class Action>
void ForEach(Action action) {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(T::kClassID, &objects);
    for (Object* object : objects) action(static_cast<T&>(*object));
}

// A script may free a large asset with Destroy. The next level that uses it needs it again, and so do kept
// objects, which have let go of it.
void RestoreDestroyedAssets() {
    GetPersistentManager()->RestoreDestroyedObjects();
    ForEach<Material>([](Material& material) { material.RestoreTextures(); });
    ForEach<MeshRenderer>([](MeshRenderer& renderer) { renderer.SetMesh(renderer.GetMesh()); });
    ForEach<SkinnedMeshRenderer>([](SkinnedMeshRenderer& renderer) { renderer.SetMesh(renderer.GetMesh()); });
}

void LoadLevelReplacingScene(int index, const std::string& path) {
    // The old scene is unloaded only if the new level can be read.
    if (!GetPersistentManager()->GetSerializedFile(path)) {
        ReportError("couldn't load scene: " + path);
        return;
    }
    HideKeyboardIfOpen();
    KeptObjects keptObjects;
    UnloadScene();
    RestoreDestroyedAssets();
    keptObjects.RemoveProtection();
    s_LoadedLevel = index;
    GetTimeManager().DidLoadLevel();
    LoadNextScene(path);
    keptObjects.Reactivate();
    SendMessageToAllGameObjects(kOnLevelWasLoaded, static_cast<int32_t>(index));
}

}  // namespace

void PerformPendingLevelLoad() {
    if (!s_Request.IsPending()) return;
    const DestructionScope scope;
    // Cleared first: what loads now may ask for another level.
    const LevelLoadRequest request = s_Request;
    SetRequest({});
    const std::string path =
        request.index == kNoLevel ? request.fileName : GetBuildSettings().GetLevelFileName(request.index);
    if (request.additive) {
        LoadSceneAdditive(path);
    } else {
        LoadLevelReplacingScene(request.index, path);
    }
}

void LoadFirstScene() {
    s_Request = {};
    s_KeptObjects.clear();
    s_LoadedLevel = 0;
    // Before the scripts wake, which may set the time scale.
    GetTimeManager().ResetTime();
    LoadScene("mainData");
}
