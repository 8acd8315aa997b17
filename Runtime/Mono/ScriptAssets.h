#pragma once

#include <string>

#include "Runtime/Mono/ScriptTypes.h"

class MonoBehaviour;

// Script objects without a game object.

// Gives the managed object that is being constructed its engine object, unless the engine constructs it for
// one.
void BackScriptAsset(MonoObject* instance);
// Null, with a report, when no script of that name can live without a game object.
MonoBehaviour* CreateScriptInstanceByName(const std::string& className);
