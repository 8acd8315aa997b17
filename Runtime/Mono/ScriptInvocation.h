#pragma once

#include "Runtime/Mono/ScriptTypes.h"

class Object;

// Calls a managed method with arguments as the runtime takes them: references to objects, addresses of
// values. An exception that the method throws is reported with the context object, and gives null.
MonoObject* InvokeScriptMethod(MonoObject* instance, MonoMethod* method, void** arguments,
                               const Object* context);
MonoObject* InvokeStaticScriptMethod(MonoMethod* method, void** arguments);

// Calls a method of none or one parameter, as messages do: the argument is converted to the parameter's type,
// numbers among each other too. Where the method takes none, the argument is left out.
MonoObject* InvokeScriptMethodWithArgument(MonoObject* instance, MonoMethod* method, MonoObject* argument,
                                           const Object* context = nullptr);
