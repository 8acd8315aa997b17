#pragma once

#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Mono/ScriptTypes.h"

class MonoScript;
class Object;
// A component that a script declares it needs: of an engine class, or another script.
struct ScriptRequirement {
    MonoClass* scriptClass;
    ClassID classID;
    MonoScript* script;  // null for engine classes
};
// Requirements that are neither an engine class nor a script are skipped.
std::vector<ScriptRequirement> GetScriptRequirements(const MonoScript& script);

// Whether the script's class is the given one or derived from it.
bool IsScriptOfClass(const MonoScript& script, MonoClass* scriptClass);

// Returns why the script cannot be a component, or an empty string if it can.
std::string GetScriptRefusal(const MonoScript* script);

// Whether the component is an instance of the managed class or one derived from it.
bool ComponentMatchesScriptClass(const Component& component, MonoClass* scriptClass);
// The same for any engine object, by the class of its wrapper.
bool ObjectMatchesScriptClass(Object& object, MonoClass* scriptClass);
bool HasComponentOfScriptClass(const GameObject& gameObject, MonoClass* scriptClass);
