#pragma once

#include <vector>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Mono/ScriptTypes.h"

// The engine objects to which the fields of a script refer, whether these are stored or not, directly or in
// arrays and lists.
std::vector<InstanceID> FindReferencesOfScript(MonoObject* instance);
