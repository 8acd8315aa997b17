#pragma once

#include <string>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// The loaded assemblies. A game may bring several; classes are looked up in load order.
struct ScriptAssemblies {
    MonoImage* engine = nullptr;
    std::vector<MonoImage*> scripts;
};

const ScriptAssemblies& GetScriptAssemblies();

// Loads OrvelEngine from the assembly folder, then the data folder's other assemblies, in name order, as
// scripts. Returns false if OrvelEngine cannot be loaded; a broken script assembly is reported and skipped.
bool LoadScriptAssemblies(const std::string& assemblyFolder, const std::string& dataFolder);

// Null when there is none.
MonoClass* FindEngineScriptClass(const char* name);
// Among the scripts and the engine's classes.
MonoClass* FindScriptClass(const char* nameSpace, const char* name);
// Searches all namespaces unless the name includes one, since most scripts are known by their class name
// alone.
MonoClass* FindScriptClassByName(const std::string& name);
// The name by which the function above finds the class: with the namespace only if another class is called
// alike.
std::string GetUniqueClassName(MonoClass* scriptClass);

// The classes that the game's assemblies define, except for nested ones.
const std::vector<MonoClass*>& ListScriptClasses();
