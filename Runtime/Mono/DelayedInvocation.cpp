#include "Runtime/Mono/DelayedInvocation.h"

#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Utilities/Report.h"

// Rates up to this one would never let the frame end.
static constexpr float kSmallestRepeatRate = 0.00001f;

static void InvokeNow(Object* object, void* methodName) {
    MonoBehaviour& behaviour = static_cast<MonoBehaviour&>(*object);
    const std::string& name = *static_cast<std::string*>(methodName);
    if (MonoMethod* method = behaviour.FindScriptMethod(name)) {
        behaviour.CallScriptMethodWithArgument(method, nullptr);
    } else {
        ReportError("The method '" + name + "' can't be invoked: the script has none of that name",
                    &behaviour);
    }
}

static bool HasName(void* methodName, void* wanted) {
    return *static_cast<std::string*>(methodName) == *static_cast<const std::string*>(wanted);
}

void InvokeDelayed(MonoBehaviour& behaviour, const std::string& methodName, float delay, float repeatRate) {
    if (!(repeatRate > kSmallestRepeatRate) && repeatRate != 0)
        RaiseOrvelException("Invoke repeat rate has to be larger than 0.00001F)");
    const auto cleanUp = [](void* name) { delete static_cast<std::string*>(name); };
    GetDelayedCallManager().ScheduleCall(&InvokeNow, &behaviour, delay, new std::string(methodName),
                                         repeatRate, cleanUp, kDelayedCallFixedStep | kDelayedCallUpdate);
}

bool IsInvoking(MonoBehaviour& behaviour) {
    return GetDelayedCallManager().HasScheduledCall(&behaviour, &InvokeNow, nullptr, nullptr);
}

bool IsInvoking(MonoBehaviour& behaviour, const std::string& methodName) {
    return GetDelayedCallManager().HasScheduledCall(&behaviour, &InvokeNow, &HasName,
                                                    const_cast<std::string*>(&methodName));
}

void CancelInvoke(MonoBehaviour& behaviour) {
    GetDelayedCallManager().CancelScheduledCalls(&behaviour, &InvokeNow, nullptr, nullptr);
}

void CancelInvoke(MonoBehaviour& behaviour, const std::string& methodName) {
    GetDelayedCallManager().CancelScheduledCalls(&behaviour, &InvokeNow, &HasName,
                                                 const_cast<std::string*>(&methodName));
}
