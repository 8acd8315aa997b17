#pragma once

#include <string>

#include "Runtime/Mono/ScriptTypes.h"

class MonoBehaviour;

// Script objects without a game object.

// Creates the engine object for a managed instance under construction, unless the engine itself is
// constructing the instance.
void BackScriptAsset(MonoObject* instance);
// Reports an error and returns null if there is no such script, or it needs a game object.
MonoBehaviour* CreateScriptInstanceByName(const std::string& className);
