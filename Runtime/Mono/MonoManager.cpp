#include "Runtime/Mono/MonoManager.h"

#include <algorithm>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Mono/ManagedClasses.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(MonoManager)

MonoManager& FetchMonoManager() {
    return *static_cast<MonoManager*>(GetManagerBySlot(kMonoManagerSlot));
}
MonoManager* FetchMonoManagerPtr() {
    return static_cast<MonoManager*>(PeekManagerBySlot(kMonoManagerSlot));
}

void MonoManager::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    std::erase_if(m_Scripts, [](const PPtr<MonoScript>& script) { return !script.Resolve(); });
}

MonoScript* MonoManager::FindScriptByClass(MonoClass* scriptClass) {
    const std::vector<MonoScript*>& scripts = MonoScript::GetLoadedScripts();
    const auto script = std::ranges::find(scripts, scriptClass, &MonoScript::GetScriptClass);
    return scriptClass && script != scripts.end() ? *script : nullptr;
}

MonoScript* MonoManager::FindScriptByClassName(const std::string& className) {
    if (className.find('.') != std::string::npos) return FindScriptByClass(FindScriptClassByName(className));
    const std::vector<MonoScript*>& scripts = MonoScript::GetLoadedScripts();
    const auto script = std::ranges::find(scripts, className, &MonoScript::GetScriptClassName);
    return script != scripts.end() ? *script : nullptr;
}

bool MonoManager::HasScriptInPlaceOf(ClassID classID) {
    return !ScriptClassForClassID(classID) && FindScriptByClassName(ClassIDToName(classID));
}

void MonoManager::AddMissingScripts() {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    for (MonoClass* scriptClass : ListScriptClasses()) {
        const bool isScript = mono_class_is_subclass_of(scriptClass, classes.monoBehaviour, false) ||
                              mono_class_is_subclass_of(scriptClass, classes.scriptableObject, false);
        if (!isScript || FindScriptByClass(scriptClass)) continue;
        MonoScript* script = NewObject<MonoScript>();
        script->SetName(mono_class_get_name(scriptClass));
        script->Setup("", GetUniqueClassName(scriptClass),
                      mono_image_get_name(mono_class_get_image(scriptClass)), false);
        m_Scripts.push_back(script);
    }
}

template <class Context>
void MonoManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Scripts, "m_Scripts");
    transfer.Transfer(m_HasCompileErrors, "m_HasCompileErrors");
    transfer.Align();
}
IMPLEMENT_ENGINE_FIELDS(MonoManager)
