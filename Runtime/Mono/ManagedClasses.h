#pragma once

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Mono/ScriptTypes.h"

// The managed class of the same name as an engine class; null when the script API has none.
MonoClass* ScriptClassForClassID(ClassID classID);
// The first engine class among a managed class and its bases; -1 when there is none.
ClassID ScriptClassToClassID(MonoClass* scriptClass);
