#include "Runtime/Mono/ScriptCoroutine.h"

#include <memory>
#include <utility>
#include <vector>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Input/iPhoneKeyboard.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static constexpr DelayedCallMode kNextFrame = kDelayedCallUpdate | kDelayedCallNotBeforeNextFrame;

namespace {

// The scheduled call of a coroutine's next step, which holds a reference to it.
struct CoroutineStep {
    explicit CoroutineStep(ScriptCoroutine& continued)
        : coroutine(&continued, [](ScriptCoroutine* held) { held->Release(); }) {
        continued.AddReference();
    }
    void operator()(Object& behaviour) const {
        if (coroutine->GetBehaviour() && coroutine->GetBehaviour() != &behaviour) {
            ReportError("Coroutine continue failure", &behaviour);
            return;
        }
        coroutine->Step();
    }

    std::shared_ptr<ScriptCoroutine> coroutine;
};

}  // namespace

static bool IsEnumerator(MonoObject* object) {
    static MonoClass* const enumerator =
        mono_class_from_name(mono_get_corlib(), "System.Collections", "IEnumerator");
    return object && mono_object_isinst(object, enumerator);
}

ScriptCoroutine::ScriptCoroutine(MonoBehaviour& behaviour, MonoObject* routine, const std::string& methodName)
    : m_Behaviour(&behaviour), m_Routine(routine), m_MethodName(methodName) {
    behaviour.GetCoroutines().push_back(this);
}

ScriptCoroutine::~ScriptCoroutine() {
    Stop();
}

void ScriptCoroutine::Release() {
    if (--m_ReferenceCount == 0) delete this;
}

// A waiting routine holds the handle of the coroutine it awaits, which holds the waiter. The collector cannot
// see through that cycle, so both links are cut here.
void ScriptCoroutine::Stop() {
    if (m_Behaviour) std::erase(m_Behaviour->GetCoroutines(), this);
    m_Behaviour = nullptr;
    m_Routine = {};
    if (ScriptCoroutine* waiter = std::exchange(m_Waiter, nullptr)) waiter->Release();
}

MonoObject* ScriptCoroutine::CreateHandle() {
    MonoObject* handle = mono_object_new(mono_domain_get(), GetWellKnownScriptClasses().coroutine);
    GetFirstScriptField<ScriptCoroutine*>(handle) = this;
    AddReference();
    return handle;
}

void ScriptCoroutine::Step() {
    if (!m_Behaviour) return;
    m_IsRunning = true;
    MonoObject* yielded = nullptr;
    void* arguments[] = {m_Routine.Get(), &yielded};
    MonoObject* hasYielded =
        InvokeScriptMethod(nullptr, GetWellKnownScriptClasses().stepCoroutine, arguments, m_Behaviour);
    m_IsRunning = false;
    if (ScriptObjectIsTrue(hasYielded)) {
        if (m_Behaviour) WaitFor(yielded);
        return;
    }
    // After an exception the waiter must not go on as if all had gone well.
    m_IsDone = hasYielded != nullptr;
    ScriptCoroutine* waiter = m_IsDone ? std::exchange(m_Waiter, nullptr) : nullptr;
    Stop();
    if (!waiter) return;
    waiter->Step();
    waiter->Release();
}

void ScriptCoroutine::WaitFor(MonoObject* yielded) {
    const WellKnownScriptClasses& classes = GetWellKnownScriptClasses();
    MonoClass* yieldedClass = yielded ? mono_object_get_class(yielded) : nullptr;
    if (!yieldedClass) {
        ScheduleStep(0, kNextFrame);
    } else if (yieldedClass == classes.waitForSeconds) {
        ScheduleStep(GetFirstScriptField<float>(yielded), kNextFrame);
    } else if (yieldedClass == classes.waitForFixedUpdate) {
        ScheduleStep(0, kDelayedCallFixedStep);
    } else if (yieldedClass == classes.waitForEndOfFrame) {
        ScheduleStep(0, kDelayedCallFrameEnd);
    } else if (yieldedClass == classes.keyboard) {
        WaitForKeyboard(*m_Behaviour, CoroutineStep(*this));
    } else if (yieldedClass != classes.coroutine ||
               !WaitForCoroutine(GetFirstScriptField<ScriptCoroutine*>(yielded))) {
        ScheduleStep(0, kNextFrame);
    }
}

// False when there is nothing to wait for.
bool ScriptCoroutine::WaitForCoroutine(ScriptCoroutine* awaited) {
    if (!awaited || awaited->IsDone()) return false;
    if (awaited->m_Waiter) {
        ReportError(
            "Another coroutine is already waiting for this coroutine!\n"
            "Currently only one coroutine can wait for another coroutine!",
            m_Behaviour);
        return false;
    }
    AddReference();
    awaited->m_Waiter = this;
    return true;
}

void ScriptCoroutine::ScheduleStep(float delay, DelayedCallMode mode) {
    GetDelayedCallManager().ScheduleCall(*m_Behaviour, mode, delay, CoroutineStep(*this));
}

static MonoObject* Launch(MonoBehaviour& behaviour, MonoObject* routine, const std::string& methodName,
                          bool wantsHandle) {
    if (behaviour.IsDestroyed()) return nullptr;
    ScriptCoroutine* coroutine = new ScriptCoroutine(behaviour, routine, methodName);
    coroutine->Step();
    MonoObject* handle = wantsHandle && coroutine->GetBehaviour() ? coroutine->CreateHandle() : nullptr;
    coroutine->Release();
    return handle;
}

// Unlike Component::IsGameObjectActive, true during the OnDisable of a script that is removed alone.
static bool HasActiveGameObject(const MonoBehaviour& behaviour) {
    return behaviour.GetGameObject() && behaviour.GetGameObject()->IsActive();
}

MonoObject* StartCoroutine(MonoBehaviour& behaviour, MonoObject* routine) {
    if (!HasActiveGameObject(behaviour)) {
        ReportError(
            FormatString("Coroutine couldn't be started because the the game object '%s' is inactive!",
                         behaviour.GetName().c_str()),
            &behaviour);
        return nullptr;
    }
    if (!IsEnumerator(routine)) {
        ReportError("Coroutine couldn't be started!", &behaviour);
        return nullptr;
    }
    return Launch(behaviour, routine, "", true);
}

MonoObject* StartCoroutineByName(MonoBehaviour& behaviour, const std::string& methodName,
                                 MonoObject* argument) {
    if (!HasActiveGameObject(behaviour)) {
        ReportError(
            FormatString("Coroutine '%s' couldn't be started because the the game object '%s' is inactive!",
                         methodName.c_str(), behaviour.GetName().c_str()),
            &behaviour);
        return nullptr;
    }
    MonoMethod* method = behaviour.FindScriptMethod(methodName, argument);
    if (!method) {
        ReportError(FormatString("Coroutine '%s' couldn't be started!", methodName.c_str()), &behaviour);
        return nullptr;
    }
    MonoObject* routine =
        InvokeScriptMethodWithArgument(behaviour.GetInstance(), method, argument, &behaviour);
    if (!IsEnumerator(routine)) return nullptr;
    return Launch(behaviour, routine, methodName, true);
}

void LaunchCoroutineFromResult(MonoBehaviour& behaviour, MonoMethod* method, MonoObject* result) {
    if (IsEnumerator(result)) Launch(behaviour, result, mono_method_get_name(method), false);
}

template <class Condition>
static void StopCoroutinesIf(MonoBehaviour& behaviour, Condition isMeant) {
    // Stopping one coroutine may release the last reference to another.
    const std::vector<ScriptCoroutine*> coroutines = behaviour.GetCoroutines();
    for (ScriptCoroutine* coroutine : coroutines) coroutine->AddReference();
    for (ScriptCoroutine* coroutine : coroutines) {
        if (!coroutine->IsRunning() && isMeant(*coroutine)) coroutine->Stop();
        coroutine->Release();
    }
    GetDelayedCallManager().CancelCalls<CoroutineStep>(
        behaviour, [](const CoroutineStep& step) { return !step.coroutine->GetBehaviour(); });
}

void StopCoroutinesByName(MonoBehaviour& behaviour, const std::string& methodName) {
    StopCoroutinesIf(
        behaviour, [&](const ScriptCoroutine& coroutine) { return coroutine.GetMethodName() == methodName; });
}

void StopAllCoroutines(MonoBehaviour& behaviour) {
    StopCoroutinesIf(behaviour, [](const ScriptCoroutine&) { return true; });
}
