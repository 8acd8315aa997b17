#pragma once

#include <cstdint>
#include <string>

#include "Runtime/Mono/ManagedRoot.h"

class MonoBehaviour;
class Object;

// A script's routine that runs in steps: what it yields says when it goes on. It lives as long as somebody
// holds a reference: the scheduled call of its next step, the coroutine that it waits for, a script's handle.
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
    // Empty unless it was started by name.
    const std::string& GetMethodName() const { return m_MethodName; }

 private:
    ~ScriptCoroutine();

    void WaitFor(MonoObject* yielded);
    bool WaitForCoroutine(ScriptCoroutine* awaited);
    void ScheduleStep(float delay, int32_t mode);

    // Null when the coroutine has ended or was stopped.
    MonoBehaviour* m_Behaviour;
    ManagedRoot m_Routine;
    std::string m_MethodName;
    // The one coroutine that goes on when this one is done.
    ScriptCoroutine* m_Waiter = nullptr;
    int32_t m_ReferenceCount = 1;
    bool m_IsDone = false;
    bool m_IsRunning = false;
};

// For whoever schedules a coroutine's next step: the call and its clean-up.
void StepCoroutineCallback(Object* behaviour, void* coroutine);
void ReleaseCoroutine(void* coroutine);

// Start a coroutine, run its first step, and give its managed handle: null when that step was its last, or
// when it could not be started, which is reported.
MonoObject* StartCoroutine(MonoBehaviour& behaviour, MonoObject* routine);
MonoObject* StartCoroutineByName(MonoBehaviour& behaviour, const std::string& methodName,
                                 MonoObject* argument);
// A script method that returns a routine wants it to run.
void LaunchCoroutineFromResult(MonoBehaviour& behaviour, MonoMethod* method, MonoObject* result);

void StopCoroutinesByName(MonoBehaviour& behaviour, const std::string& methodName);
void StopAllCoroutines(MonoBehaviour& behaviour);
