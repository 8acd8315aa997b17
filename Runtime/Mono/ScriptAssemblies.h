#pragma once

#include <string>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// The loaded assemblies. A game may bring several; classes are looked for in the order in which they were
// loaded.
struct ScriptAssemblies {
    MonoImage* engine = nullptr;
    std::vector<MonoImage*> scripts;
};

const ScriptAssemblies& GetScriptAssemblies();

// OrvelEngine from the assembly folder, then every other assembly of the data folder by name as scripts.
// False when OrvelEngine cannot be loaded; a broken script assembly is reported and left out.
bool LoadScriptAssemblies(const std::string& assemblyFolder, const std::string& dataFolder);
void ForgetScriptAssemblies();

// Null when there is none.
MonoClass* FindEngineScriptClass(const char* name);
// Among the scripts and the engine's classes.
MonoClass* FindScriptClass(const char* nameSpace, const char* name);
// In whatever namespace: scripts are known by their class's name alone.
MonoClass* FindScriptClassByName(const std::string& name);

// The classes that the game's assemblies define, those within other classes left out.
std::vector<MonoClass*> ListScriptClasses();
