#pragma once

#include <string>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

namespace Orvel {
class Component;
class GameObject;
}  // namespace Orvel

// The searches that scripts make by managed class: of an engine class, a script, or an interface that scripts
// have.
Orvel::Component* FindComponentOfScriptClass(const Orvel::GameObject& gameObject, MonoClass* scriptClass);
std::vector<Orvel::Component*> FindComponentsOfScriptClass(const Orvel::GameObject& gameObject,
                                                           MonoClass* scriptClass);
// By the name of an engine class or a script.
Orvel::Component* FindComponentByClassName(const Orvel::GameObject& gameObject, const std::string& className);

enum ScriptObjectSearch {
    kVisibleObjects,      // all but those with kHideFlagDontUnload
    kActiveSceneObjects,  // of those, what is active and belongs to no data file
    kAllObjects,
};
// A managed array of the class; null, with a report, for a class that no engine object has.
MonoArray* FindScriptObjectsOfType(MonoClass* scriptClass, ScriptObjectSearch search);
