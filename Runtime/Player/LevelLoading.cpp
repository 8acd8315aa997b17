#include "Runtime/Player/LevelLoading.h"

#include <set>

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/MessageBroadcast.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Input/iPhoneKeyboard.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Player/KeptObjects.h"
#include "Runtime/Player/SceneLoading.h"
#include "Runtime/Serialize/PersistentManager.h"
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

template <class T, class Action>
void ForEach(Action action) {
    std::vector<Object*> objects;
    Object::FindAllDerivedObjects(T::kClassID, &objects);
    for (Object* object : objects) action(static_cast<T&>(*object));
}

// A script may free a large asset with Destroy. The next level that uses it needs it again, and so do kept
// objects, which have let go of it.
void RestoreDestroyedAssets() {
    if (!GetPersistentManager()->RestoreDestroyedObjects()) return;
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
    TakeOverAddedScenes();
    KeptObjects keptObjects(s_KeptObjects);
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
    // The new level's scripts must not meet what was destroyed at the end of the last frame.
    GetDelayedCallManager().Update(kDelayedCallBeforeLevelLoad);
    const std::string path =
        request.index == kNoLevel ? request.fileName : GetBuildSettings().GetLevelFileName(request.index);
    if (request.additive) {
        RestoreDestroyedAssets();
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
