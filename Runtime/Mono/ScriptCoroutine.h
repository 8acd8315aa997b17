#pragma once

#include <cstdint>
#include <string>

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/Mono/ManagedRoot.h"

class MonoBehaviour;

// A script's routine that runs in steps; the value it yields decides when it resumes. It is
// reference-counted: by the scheduled call of its next step, by the coroutine that it waits for, and by a
// script's handle.
class ScriptCoroutine {
 public:
    ScriptCoroutine(MonoBehaviour& behaviour, MonoObject* routine, const std::string& methodName);

    void AddReference() { ++m_ReferenceCount; }
    void Release();
    void Step();
    // Ends the coroutine, and abandons the one that waits for it. A step that is running is left to finish.
    void Stop();
    // A new managed handle, which holds a reference of its own.
    MonoObject* CreateHandle();

    bool IsDone() const { return m_IsDone; }
    bool IsRunning() const { return m_IsRunning; }
    const MonoBehaviour* GetBehaviour() const { return m_Behaviour; }
    MonoObject* GetRoutine() const { return m_Routine.Get(); }
    // Empty unless it was started by name.
    const std::string& GetMethodName() const { return m_MethodName; }

 private:
    ~ScriptCoroutine();

    void WaitFor(MonoObject* yielded);
    bool WaitForCoroutine(ScriptCoroutine* awaited);
    void ScheduleStep(float delay, DelayedCallMode mode);

    // Null when the coroutine has ended or was stopped.
    MonoBehaviour* m_Behaviour;
    ManagedRoot m_Routine;
    std::string m_MethodName;
    // The one coroutine that resumes when this one is done.
    ScriptCoroutine* m_Waiter = nullptr;
    int32_t m_ReferenceCount = 1;
    bool m_IsDone = false;
    bool m_IsRunning = false;
};

// Start a coroutine, run its first step, and return its managed handle. They return null if that step was its
// last, or, with a report, if it could not be started.
MonoObject* StartCoroutine(MonoBehaviour& behaviour, MonoObject* routine);
MonoObject* StartCoroutineByName(MonoBehaviour& behaviour, const std::string& methodName,
                                 MonoObject* argument);
// Starts a coroutine if the method's result is an enumerator.
void LaunchCoroutineFromResult(MonoBehaviour& behaviour, MonoMethod* method, MonoObject* result);

void StopCoroutinesByName(MonoBehaviour& behaviour, const std::string& methodName);
void StopAllCoroutines(MonoBehaviour& behaviour);
