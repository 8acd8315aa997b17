#pragma once

#include <vector>

#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Mono/ScriptTypes.h"

// What the runtime knows of a script's class.
enum ScriptKind : int32_t {
    kScriptNotExamined = -1,
    kScriptComponent = 0,
    kScriptAsset = 1,
    // Neither, or an editor's component.
    kScriptUnusable = 2,
    kScriptEditorAsset = 3,
    // No loaded assembly has a class of this name.
    kScriptMissing = 4,
};

// Names a script class; scenes refer to their scripts by it.
class MonoScript : public TextAsset {
    ENGINE_CLASS(MonoScript, TextAsset, 115)
    ENGINE_FIELDS

    using TextAsset::TextAsset;
    void Withdraw() override;

    void Setup(const std::string& scriptText, const std::string& className,
               const std::string& assemblyIdentifier, bool isEditorScript);
    void OnDataReady(DataReadyMode mode) override;
    std::string GetScriptClassName() const override { return m_ClassName; }

    ScriptKind GetScriptKind() const { return m_ScriptKind; }
    bool IsEditorScript() const { return m_IsEditorScript; }
    // Null when it was not found.
    MonoClass* GetScriptClass() const { return m_ScriptClass; }

    // All scripts whose class has been looked up, in that order.
    static const std::vector<MonoScript*>& GetLoadedScripts();

 private:
    void FindScriptClass();

    std::string m_ClassName;
    std::string m_AssemblyIdentifier;
    bool m_IsEditorScript = false;
    ScriptKind m_ScriptKind = kScriptNotExamined;
    MonoClass* m_ScriptClass = nullptr;
};
