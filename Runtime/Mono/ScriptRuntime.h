#pragma once

#include <string>

// Starts the script runtime, once per process and after RegisterAOTModules: loads OrvelEngine from the
// assembly folder and the game's assemblies from the data folder, and binds the internal calls. Both paths
// are absolute. Returns false on failure.
bool ScriptRuntimeStartup(const std::string& assemblyFolder, const std::string& dataFolder);
// Call only after every engine object is destroyed.
void ScriptRuntimeShutdown();

// A full collection of the managed heap.
void CollectScriptGarbage();
