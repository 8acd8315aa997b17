#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/ScriptComponents.h"
#include "Runtime/Mono/ScriptSearch.h"
#include "Runtime/Resources/AssetBundle.h"
#include "Runtime/Resources/BuiltinResourceManager.h"
#include "Runtime/Resources/ResourceManager.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

// Returns the asset if it has the type, else a game object's component of that type, else null.
static Object* GetAssetOfType(Object* asset, MonoClass* type) {
    if (!asset) return nullptr;
    if (ObjectMatchesScriptClass(*asset, type)) return asset;
    const GameObject* gameObject = ObjectCast<GameObject>(asset);
    return gameObject ? FindComponentOfScriptClass(*gameObject, type) : nullptr;
}

static Object* GetObject(const PPtr<Object>& reference) {
    return reference;
}
static Object* GetObject(const AssetInfo& info) {
    return info.asset;
}

template <class Range>
static Object* FindAsset(const Range& range, MonoClass* type) {
    if (!type) RaiseNullReferenceException();
    for (auto entry = range.first; entry != range.second; ++entry)
        if (Object* asset = GetAssetOfType(GetObject(entry->second), type)) return asset;
    return nullptr;
}

// Returns both a game object and its component if the type matches both.
template <class Container>
static std::vector<Object*> FindAllAssets(const Container& container, const std::string& pathStart,
                                          MonoClass* type) {
    if (!type) RaiseNullReferenceException();
    std::vector<Object*> found;
    for (const auto& [path, reference] : container) {
        Object* asset = StartsWith(path, ToLowerCopy(pathStart)) ? GetObject(reference) : nullptr;
        if (!asset) continue;
        if (ObjectMatchesScriptClass(*asset, type)) found.push_back(asset);
        const GameObject* gameObject = ObjectCast<GameObject>(asset);
        if (Object* component = gameObject ? FindComponentOfScriptClass(*gameObject, type) : nullptr)
            found.push_back(component);
    }
    return found;
}

static Object* LoadBuiltinResource(MonoClass* type, const std::string& path, HideFlags hideFlags) {
    if (!type) RaiseNullReferenceException();
    Object* resource = GetBuiltinResourceManager().GetResource(ScriptClassToClassID(type), path, hideFlags);
    return resource && ObjectMatchesScriptClass(*resource, type) ? resource : nullptr;
}

static std::vector<uint8_t> GetBytes(const TextAsset& text) {
    return {text.GetScriptText().begin(), text.GetScriptText().end()};
}

// Components and managers cannot be assets.
static Object* CreateAsset(const std::string& className) {
    const ClassID classID = ClassNameToID(className);
    Object* asset = IsDerivedFrom(classID, NamedObject::kClassID)
                        ? ObjectFactory(classID, 0, kCreateRegistered)
                        : nullptr;
    if (asset) {
        asset->ApplyDefaults();
    } else {
        ReportError("Assets of class '" + className + "' can't be created");
    }
    return asset;
}

static void RefuseToSave() {
    ReportError("SaveAsset is not supported in the player!");
}

static const InternalCalls s_AssetUtilityCalls([] {
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_CreateEngineObject", &CreateAsset>();
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_LoadWithPathAndFileID",
         [](const std::string& path, int32_t fileID) {
             return PPtr<Object>::FromInstanceID(GetPersistentManager()->FileIDToInstanceID(path, fileID));
         }>();
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_GetObjectCountAtPath", [](const std::string& path) {
        return static_cast<int32_t>(GetPersistentManager()->CountObjectsAtPath(path));
    }>();
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_CreateAsset",
         [](Object*, const std::string&, const std::string&) { RefuseToSave(); }>();
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_SaveAsset", [](Object*) { RefuseToSave(); }>();
    Bind<"OrvelEngine.AssetUtility::INTERNAL_CALL_AddAssetToSameFile",
         [](Object*, Object*) { ReportError("AddAssetToSameFile is not supported in the player!"); }>();
});

static const InternalCalls s_AssetCalls([] {
    Bind<"OrvelEngine.TextAsset::get_text", &TextAsset::GetScriptText>();
    Bind<"OrvelEngine.TextAsset::get_bytes", &GetBytes>();

    Bind<"OrvelEngine.Resources::INTERNAL_CALL_Load", [](const std::string& path, MonoClass* type) {
        return FindAsset(GetResourceManager().GetPathRange(path), type);
    }>();
    Bind<"OrvelEngine.Resources::INTERNAL_CALL_LoadAll", [](const std::string& path, MonoClass* type) {
        return FindAllAssets(GetResourceManager().GetAllResources(), path, type);
    }>();
    Bind<"OrvelEngine.Resources::INTERNAL_CALL_GetBuiltinResource", &LoadBuiltinResource>();
    // Source assets exist only in an editor.
    Bind<"OrvelEngine.Resources::INTERNAL_CALL_LoadAssetAtPath",
         [](const std::string&, MonoClass*) -> Object* { return nullptr; }>();

    Bind<"OrvelEngine.AssetBundle::get_mainAsset", &AssetBundle::GetMainAsset>();
    Bind<"OrvelEngine.AssetBundle::INTERNAL_CALL_Load",
         [](const AssetBundle& bundle, const std::string& name, MonoClass* type) {
             return FindAsset(bundle.GetPathRange(name), type);
         }>();
    Bind<"OrvelEngine.AssetBundle::INTERNAL_CALL_LoadAll", [](const AssetBundle& bundle, MonoClass* type) {
        return FindAllAssets(bundle.GetAllAssets(), "", type);
    }>();
    Bind<"OrvelEngine.AssetBundle::INTERNAL_CALL_Preload", [](const AssetBundle&, const std::string&) {}>();
    Bind<"OrvelEngine.AssetBundle::INTERNAL_CALL_Unload",
         [](AssetBundle& bundle, bool) { bundle.Unload(); }>();
    // WWW's constructor always throws, but the half-constructed object is still finalised.
    BindRelease<"OrvelEngine.WWW::INTERNAL_CALL_DestroyWWW", [](MonoObject*) {}>();
});
