#pragma once

#include <cstddef>
#include <cstdint>

#include "Runtime/Mono/ScriptTypes.h"

// Numbers as managed objects, for methods that take any object.
MonoObject* BoxScriptInteger(int32_t value);
MonoObject* BoxScriptFloat(float value);
// A new object[], filled with null.
MonoArray* CreateScriptObjectArray(size_t count);
