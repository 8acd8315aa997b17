#include "Runtime/Resources/BuiltinResourceManager.h"

#include "Runtime/Mono/MonoScript.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static constexpr char kBuiltinResourcesPath[] = "Library/orvel default resources";
constexpr int32_t kTerrainScriptFileID = 12000;
constexpr int32_t kGUISkinScriptFileID = 12001;

BuiltinResourceManager& GetBuiltinResourceManager() {
    static BuiltinResourceManager manager;
    return manager;
}

void BuiltinResourceManager::RegisterResource(int32_t fileID, const std::string& name,
                                              const char* className) {
    if (!m_FileIDs.insert(fileID).second)
        ReportError(FormatString("File ID %d is registered twice (%s)", fileID, name.c_str()));
    m_Entries.emplace(name, Entry{ClassNameToID(className), fileID});
}

Object* BuiltinResourceManager::GetResource(ClassID classID, const std::string& name, HideFlags hideFlags) {
    const auto [first, last] = m_Entries.equal_range(name);
    for (auto entry = first; entry != last; ++entry) {
        if (!IsDerivedFrom(entry->second.classID, classID)) continue;
        const InstanceID instanceID =
            GetPersistentManager()->FileIDToInstanceID(kBuiltinResourcesPath, entry->second.fileID);
        Object* resource = ResolveInstanceID<Object>(instanceID);
        if (resource && IsObjectOfClassOrSubclass(*resource, classID)) {
            resource->SetHideFlags(hideFlags);
            return resource;
        }
        ReportError("The resource " + name + " could not be loaded from the resource file!");
    }
    return nullptr;
}

// The script is not stored in the resource file, but gets a file ID there so that data can refer to it.
static void RegisterBuiltinScript(const std::string& className, int32_t fileID, InstanceID& registered) {
    if (InstanceIDToObject(registered)) return;
    MonoScript* script = NewObject<MonoScript>();
    registered = script->GetInstanceID();
    script->Setup("", className, "Orvel Engine Special", false);
    script->SetName(className);
    script->SetPathName(className);
    GetPersistentManager()->MakeObjectPersistent(script->GetInstanceID(), fileID, kBuiltinResourcesPath);
    script->SetHideFlags(kHideFlagDontUnload);
}

void RegisterBuiltinScripts() {
    static InstanceID terrain = 0, skin = 0;
    RegisterBuiltinScript("Terrain", kTerrainScriptFileID, terrain);
    RegisterBuiltinScript("GUISkin", kGUISkinScriptFileID, skin);
}

void RestoreBuiltinResources() {
    // Only the open file's table remembers which objects were destroyed.
    GetPersistentManager()->UnloadStream(kBuiltinResourcesPath);
    RegisterBuiltinScripts();
}
