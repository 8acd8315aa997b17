#pragma once

// Scripts may start threads, after an `await` they go on in another one, and finalisers run in one of their
// own. The engine has no locks, so it refuses their calls there, save those that compute or read plain
// values.

// True in the main thread.
extern constinit thread_local bool t_MayCallEngine;

// Call in the main thread, once the script runtime runs.
void AllowEngineCallsInThisThread();

// Raises an exception unless the call is free for all threads.
void CheckCallOfOtherThread(const char* internalCall);

inline void CheckCallingThread(const char* internalCall) {
    if (!t_MayCallEngine) [[unlikely]]
        CheckCallOfOtherThread(internalCall);
}
