#include "Runtime/Mono/MonoScript.h"

#include <algorithm>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"

IMPLEMENT_ENGINE_CLASS(MonoScript)

static std::vector<MonoScript*>& LoadedScripts() {
    static std::vector<MonoScript*> scripts;
    return scripts;
}

const std::vector<MonoScript*>& MonoScript::GetLoadedScripts() {
    return LoadedScripts();
}

void MonoScript::Withdraw() {
    std::erase(LoadedScripts(), this);
    Super::Withdraw();
}

void MonoScript::Setup(const std::string& scriptText, const std::string& className,
                       const std::string& assemblyIdentifier, bool isEditorScript) {
    StoreScriptText(scriptText);
    m_ClassName = className;
    m_AssemblyIdentifier = assemblyIdentifier;
    m_IsEditorScript = isEditorScript;
    FindScriptClass();
    MarkChanged();
}

void MonoScript::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    FindScriptClass();
}

static ScriptKind GetKind(MonoClass* scriptClass, bool isEditorScript) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    if (mono_class_is_subclass_of(scriptClass, classes.monoBehaviour, false))
        return isEditorScript ? kScriptUnusable : kScriptComponent;
    if (mono_class_is_subclass_of(scriptClass, classes.scriptableObject, false))
        return isEditorScript ? kScriptEditorAsset : kScriptAsset;
    return kScriptUnusable;
}

void MonoScript::FindScriptClass() {
    m_ScriptClass = FindScriptClassByName(m_ClassName);
    m_ScriptKind = m_ScriptClass ? GetKind(m_ScriptClass, m_IsEditorScript) : kScriptMissing;
    if (!m_ScriptClass)
        ReportError("Couldn't load the script '" + m_ClassName + "': no assembly has a class of that name",
                    this);
    if (std::ranges::count(LoadedScripts(), this) == 0) LoadedScripts().push_back(this);
}

// The source text is not stored.
template <class Context>
void MonoScript::Transfer(Context& transfer) {
    NamedObject::Transfer(transfer);
    transfer.Transfer(m_ClassName, "m_ClassName");
    transfer.Transfer(m_AssemblyIdentifier, "m_AssemblyIdentifier");
    transfer.Transfer(m_IsEditorScript, "m_IsEditorScript");
    transfer.Align();
}
IMPLEMENT_ENGINE_FIELDS(MonoScript)
