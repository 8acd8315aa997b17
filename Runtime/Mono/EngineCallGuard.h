#pragma once

#include <cstdint>

#include "Runtime/Mono/ScriptTypes.h"

// Two kinds of calls by scripts are refused with an exception:
//
// - Those of other threads. Scripts may start threads, after an `await` they go on in another one, and
//   finalisers run in one of their own. The engine has no locks, so it serves them only where it computes or
//   reads plain values.
// - Those for which the stack has too little room. Scripts that call themselves without end mostly do so by
//   way of the engine, as an Awake does that clones its own object, or use the engine on the way. The script
//   runtime would end the process if the stack ended in native code.

// Only stack frames from this address on may call the engine.
extern constinit thread_local uintptr_t t_LowestCaller;

// Call in the main thread, once the script runtime runs.
void AllowEngineCallsInThisThread();

// Raises an exception if the call is refused.
void CheckUnusualCaller(const char* internalCall);

inline void CheckCaller(const char* internalCall) {
    if (reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < t_LowestCaller) [[unlikely]]
        CheckUnusualCaller(internalCall);
}

// Calls a managed method; what it throws is left to the caller. Each call of a script goes through here.
MonoObject* RunScriptMethod(MonoMethod* method, void* target, void** arguments, MonoObject*& exception);
