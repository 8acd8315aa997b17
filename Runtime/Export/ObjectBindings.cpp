#include "Runtime/BaseClasses/CloneObject.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/ScriptDestruction.h"
#include "Runtime/Mono/ScriptSearch.h"
#include "Runtime/Player/LevelLoading.h"

// A wrapper whose object was destroyed counts as null too.
static bool IsNull(const ManagedWrapper* wrapper) {
    return !wrapper || (!wrapper->nativeObject && !IsInstanceIDAvailable(wrapper->instanceID));
}

static bool CompareBaseObjects(const ManagedWrapper* lhs, const ManagedWrapper* rhs) {
    if (IsNull(lhs) || IsNull(rhs)) return IsNull(lhs) && IsNull(rhs);
    return lhs->instanceID == rhs->instanceID;
}

static void DestroyImmediate(Object* object, bool) {
    ScriptDestroyObjectImmediate(object);
}

template <ScriptObjectSearch kSearch>
static MonoArray* FindObjects(MonoClass* scriptClass) {
    return FindScriptObjectsOfType(scriptClass, kSearch);
}

static const InternalCalls s_ObjectCalls([] {
    BindProperty<"OrvelEngine.Object", "name", &Object::GetName, &Object::SetName>();
    BindProperty<"OrvelEngine.Object", "hideFlags", &Object::GetHideFlags, &Object::SetHideFlags>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_CompareBaseObjects", &CompareBaseObjects>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_Internal_CloneSingle", &CloneSingle>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_Internal_InstantiateSingle", &InstantiateObject>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_Destroy", &ScriptDestroyObject>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_DestroyObject", &ScriptDestroyObject>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_DestroyImmediate", &DestroyImmediate>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_DontDestroyOnLoad", &DontDestroyOnLoad>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_FindObjectsOfType", &FindObjects<kActiveSceneObjects>>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_FindSceneObjectsOfType", &FindObjects<kActiveSceneObjects>>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_FindObjectsOfTypeIncludingAssets",
         &FindObjects<kVisibleObjects>>();
    Bind<"OrvelEngine.Object::INTERNAL_CALL_FindObjectsOfTypeAll", &FindObjects<kAllObjects>>();
});
