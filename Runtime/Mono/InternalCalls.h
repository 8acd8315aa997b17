#pragma once

#include <string>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

// Managed methods whose body is native code. A file of bindings lists them in a function of its own, which
// runs when the script runtime starts.
using IcallRegistrar = void (*)();
void RegisterIcallRegistrar(IcallRegistrar registrar);

// Adds a registrar from a static object: static const InternalCalls s_TransformCalls([] { Bind<...>(); ...
// });
struct InternalCalls {
    explicit InternalCalls(IcallRegistrar registrar) { RegisterIcallRegistrar(registrar); }
};

// Runs all registrars. An internal call that is declared but not bound raises a NotImplementedException that
// names it; without any function, calling it would end the process.
void RegisterInternalCalls();

// The managed declaration of "Namespace.Class::method", null when there is none.
MonoMethod* FindInternalCall(const char* name);
void AddInternalCall(const char* name, const void* function);

// The declared internal calls that still have no function, sorted.
std::vector<std::string> ListUnboundInternalCalls();
