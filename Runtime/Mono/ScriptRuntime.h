#pragma once

#include <string>

// Starts the runtime in which scripts live, once in a process: loads OrvelEngine from the assembly folder and
// the game's assemblies from the data folder, and binds the internal calls. Both paths are absolute. False
// when it cannot be started. RegisterAOTModules comes before it.
bool ScriptRuntimeStartup(const std::string& assemblyFolder, const std::string& dataFolder);
// Only after every engine object is gone.
void ScriptRuntimeShutdown();

// A full collection of the managed heap.
void CollectScriptGarbage();
