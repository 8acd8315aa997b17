#pragma once

#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Mono/MonoScript.h"

// Lists the game's scripts. It is read, with its scripts, before the first scene.
class MonoManager : public GlobalGameManager {
    ENGINE_CLASS(MonoManager, GlobalGameManager, 116)
    ENGINE_FIELDS

    using GlobalGameManager::GlobalGameManager;

    void OnDataReady(DataReadyMode mode) override;

    // Creates a MonoScript for every component and asset class of the loaded assemblies that has none.
    void AddMissingScripts();

    // Among all loaded scripts, the engine's own included; null when there is none.
    static MonoScript* FindScriptByClass(MonoClass* scriptClass);
    static MonoScript* FindScriptByClassName(const std::string& className);
    // Scripts cannot see some of the engine's classes, so a game may use their names for its own. Whether it
    // does for this one.
    static bool HasScriptInPlaceOf(ClassID classID);

    const std::vector<PPtr<MonoScript>>& GetScripts() const { return m_Scripts; }
    bool HasCompileErrors() const { return m_HasCompileErrors; }

 private:
    std::vector<PPtr<MonoScript>> m_Scripts;
    bool m_HasCompileErrors = false;
};

MonoManager& FetchMonoManager();
// Null when there is none yet.
MonoManager* FetchMonoManagerPtr();
