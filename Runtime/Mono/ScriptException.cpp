#include "Runtime/Mono/ScriptException.h"

#include <new>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"

void RaiseNullReferenceException() {
    RaiseNullReferenceExceptionMessage("");
}

void RaiseNullReferenceExceptionMessage(const std::string& message) {
    throw ScriptException(ScriptExceptionKind::kNullReference, message);
}

void RaiseIndexOutOfRangeException(const std::string& message) {
    throw ScriptException(ScriptExceptionKind::kIndexOutOfRange, message);
}

void RaiseStackOverflowException(const std::string& message) {
    throw ScriptException(ScriptExceptionKind::kStackOverflow, message);
}

void RaiseOrvelException(const std::string& message) {
    throw ScriptException(ScriptExceptionKind::kOrvel, message);
}

static MonoException* MakeManagedException(ScriptExceptionKind kind, const char* message) {
    switch (kind) {
        case ScriptExceptionKind::kNullReference:
            return mono_exception_from_name_msg(mono_get_corlib(), "System", "NullReferenceException",
                                                message);
        case ScriptExceptionKind::kIndexOutOfRange:
            return mono_exception_from_name_msg(mono_get_corlib(), "System", "IndexOutOfRangeException",
                                                message);
        case ScriptExceptionKind::kStackOverflow:
            return mono_exception_from_name_msg(mono_get_corlib(), "System", "StackOverflowException",
                                                message);
        case ScriptExceptionKind::kOrvel:
            break;
    }
    return mono_exception_from_name_msg(GetScriptAssemblies().engine, "OrvelEngine", "OrvelException",
                                        message);
}

void PassCaughtExceptionToScript() {
    MonoException* managed;
    try {
        throw;
    } catch (const ScriptException& error) {
        managed = MakeManagedException(error.GetKind(), error.what());
    } catch (const std::bad_alloc&) {
        managed = mono_get_exception_out_of_memory();
    } catch (const std::exception& error) {
        managed = MakeManagedException(ScriptExceptionKind::kOrvel, error.what());
    }
    mono_runtime_set_pending_exception(managed, true);
}
