#pragma once

#include "Runtime/Mono/ScriptTypes.h"

class Object;

// Calls a managed method with arguments as the runtime takes them: references to objects, addresses of
// values. An exception is reported with the context object, and the result is then null.
MonoObject* InvokeScriptMethod(MonoObject* instance, MonoMethod* method, void** arguments,
                               const Object* context);
MonoObject* InvokeStaticScriptMethod(MonoMethod* method, void** arguments);

// How well a method suits an argument, or null for none: the greater, the better.
int RateForArgument(MonoMethod* method, MonoObject* argument);

// Calls a method of at most one parameter, as messages do: the argument is converted to the parameter's type,
// also between number types. A method without parameters ignores it.
MonoObject* InvokeScriptMethodWithArgument(MonoObject* instance, MonoMethod* method, MonoObject* argument,
                                           const Object* context = nullptr);
