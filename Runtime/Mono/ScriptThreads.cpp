#include "Runtime/Mono/ScriptThreads.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "Runtime/Mono/ScriptException.h"

constinit thread_local bool t_MayCallEngine = false;

void AllowEngineCallsInThisThread() {
    t_MayCallEngine = true;
}

void CheckCallOfOtherThread(const char* internalCall) {
    constexpr std::string_view kFreeCalls[] = {
        "OrvelEngine.Application::get_", "OrvelEngine.Bounds::",    "OrvelEngine.Debug::",
        "OrvelEngine.Mathf::",           "OrvelEngine.Matrix4x4::", "OrvelEngine.Quaternion::",
        "OrvelEngine.Random::",          "OrvelEngine.Time::",      "OrvelEngine.Vector3::"};
    const std::string_view name = internalCall;
    if (std::ranges::any_of(kFreeCalls, [&](std::string_view free) { return name.starts_with(free); }))
        return;
    RaiseOrvelException(std::string(name) + " can be called in the main thread only.");
}
