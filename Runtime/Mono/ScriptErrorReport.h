#pragma once

#include <string>

#include "Runtime/Mono/ScriptTypes.h"

class Object;

// Logs an exception that ended a script's callback, with its stack trace, at the script's file and line.
void ReportScriptException(MonoObject* exception, const std::string& prefix, const Object* context = nullptr);
void ReportScriptExceptionForObject(const Object* object, MonoObject* exception);

// Where a stack trace first names a file of the project: "(at Scripts/Player.cs:12)".
struct ScriptLocation {
    std::string file;
    int line = 0;
};
ScriptLocation FindScriptLocation(const std::string& stackTrace);
