#include "Runtime/Mono/ScriptAssets.h"

#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Utilities/Report.h"

void BackScriptAsset(MonoObject* instance) {
    if (reinterpret_cast<const ManagedWrapper*>(instance)->nativeObject) return;
    MonoClass* scriptClass = mono_object_get_class(instance);
    MonoScript* script = MonoManager::FindScriptByClass(scriptClass);
    if (!script)
        RaiseOrvelException(std::string("The game knows no script for the class ") +
                            mono_class_get_name(scriptClass));
    NewObject<MonoBehaviour>()->AdoptInstance(script, instance);
}

MonoBehaviour* CreateScriptInstanceByName(const std::string& className) {
    MonoScript* script = MonoManager::FindScriptByClassName(className);
    if (!script || script->GetScriptKind() != kScriptAsset) {
        ReportError("Can't create an instance of '" + className +
                    "': no script of that name derives from ScriptableObject");
        return nullptr;
    }
    MonoBehaviour* asset = NewObject<MonoBehaviour>();
    asset->AssignScript(script);
    return asset;
}
