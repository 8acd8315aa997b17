#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Mono/ScriptTypes.h"

// Searches by managed class, which may be an engine class, a script, or an interface that scripts implement.
Component* FindComponentOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass);
std::vector<Component*> FindComponentsOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass);
// By the name of an engine class or a script.
Component* FindComponentByClassName(const GameObject& gameObject, const std::string& className);

enum ScriptObjectSearch {
    kVisibleObjects,      // all but those with kHideFlagDontUnload
    kActiveSceneObjects,  // of those, what is active and belongs to no data file
    kAllObjects,
};
// Returns a managed array of the class, or null, with a report, for a class that is not derived from Object.
MonoArray* FindScriptObjectsOfType(MonoClass* scriptClass, ScriptObjectSearch search);
