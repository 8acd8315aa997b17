#pragma once

#include <initializer_list>
#include <string>

// Restricts the runtime, before it starts, to code that was compiled ahead of time, and registers the modules
// that are linked into the program. The build generates this function for each program that embeds the
// runtime.
void RegisterAOTModules();

struct AOTModule {
    const char* assemblyName;  // without ".dll"
    void* info;
};
void UseOnlyAOTModules(std::initializer_list<AOTModule> modules);

// Whether the runtime can run the assembly. Unless its module is linked into the program, the module must lie
// beside it as NAME.dll.so and stem from this very build of the assembly; otherwise loading it aborts.
bool HasNativeCode(const std::string& assemblyPath);
