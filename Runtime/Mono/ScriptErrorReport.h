#pragma once

#include <string>

#include "Runtime/Mono/ScriptTypes.h"

class Object;

// Logs an exception that ended a script's callback, with its stack trace, at the script's file and line.
void ReportScriptException(MonoObject* exception, const std::string& prefix, const Object* context = nullptr);
void ReportScriptExceptionForObject(const Object* object, MonoObject* exception);

// Has exceptions logged that end a thread of a script, a thread-pool item or a finaliser, of which the
// runtime tells nobody, and gives each stack overflow a trace of its own. Call before the runtime starts.
void HookExceptions();

// Where a stack trace first names a file of the project: "(at Scripts/Player.cs:12)".
struct ScriptLocation {
    std::string file;
    int line = 0;
};
ScriptLocation FindScriptLocation(const std::string& stackTrace);
