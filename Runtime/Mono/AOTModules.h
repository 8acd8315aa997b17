#pragma once

#include <initializer_list>

// Tells the runtime, before it starts, that it may only run native code made in advance, and where that code
// is. Every program that embeds the runtime is given this function by its build, with its own list of
// assemblies.
void RegisterAOTModules();

void UseOnlyAOTModules(std::initializer_list<void*> modules);
