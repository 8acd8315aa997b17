#include "Runtime/Mono/DelayedInvocation.h"

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Utilities/Report.h"

// Rates up to this one would never let the frame end.
static constexpr float kSmallestRepeatRate = 0.00001f;

namespace {

struct Invocation {
    void operator()(Object& object) const {
        MonoBehaviour& behaviour = static_cast<MonoBehaviour&>(object);
        if (MonoMethod* method = behaviour.FindScriptMethod(methodName)) {
            behaviour.CallScriptMethodWithArgument(method, nullptr);
        } else {
            ReportError("The method '" + methodName + "' can't be invoked: the script has none of that name",
                        &behaviour);
        }
    }

    std::string methodName;
};

}  // namespace

void InvokeDelayed(MonoBehaviour& behaviour, const std::string& methodName, float delay, float repeatRate) {
    if (!(repeatRate > kSmallestRepeatRate) && repeatRate != 0)
        RaiseOrvelException("Invoke repeat rate has to be larger than 0.00001F)");
    GetDelayedCallManager().ScheduleCall(behaviour, kDelayedCallFixedStep | kDelayedCallUpdate, delay,
                                         Invocation{methodName}, repeatRate);
}

bool IsInvoking(MonoBehaviour& behaviour) {
    return GetDelayedCallManager().HasCall<Invocation>(behaviour);
}

bool IsInvoking(MonoBehaviour& behaviour, const std::string& methodName) {
    return GetDelayedCallManager().HasCall<Invocation>(
        behaviour, [&](const Invocation& invocation) { return invocation.methodName == methodName; });
}

void CancelInvoke(MonoBehaviour& behaviour) {
    GetDelayedCallManager().CancelCalls<Invocation>(behaviour);
}

void CancelInvoke(MonoBehaviour& behaviour, const std::string& methodName) {
    GetDelayedCallManager().CancelCalls<Invocation>(
        behaviour, [&](const Invocation& invocation) { return invocation.methodName == methodName; });
}
