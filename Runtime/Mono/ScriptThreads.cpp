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
    // By the finalisers of the engine's own classes.
    constexpr std::string_view kReleases[] = {
        "OrvelEngine.AnimationCurve::INTERNAL_CALL_Cleanup",
        "OrvelEngine.AnimationEvent::INTERNAL_CALL_Destroy",
        "OrvelEngine.Coroutine::INTERNAL_CALL_ReleaseCoroutine",
        "OrvelEngine.GUIStyle::INTERNAL_CALL_Cleanup",
        "OrvelEngine.MaterialPropertyBlock::INTERNAL_CALL_DestroyBlock",
        "OrvelEngine.Ping::INTERNAL_CALL_DestroyPing",
        "OrvelEngine.RefCounted::INTERNAL_CALL_Internal_ReleaseRefCounted",
        "OrvelEngine.WWW::INTERNAL_CALL_DestroyWWW"};
    const std::string_view name = internalCall;
    const bool isFree =
        std::ranges::any_of(kFreeCalls, [&](std::string_view free) { return name.starts_with(free); });
    if (!isFree && !std::ranges::count(kReleases, name))
        RaiseOrvelException(std::string(name) + " can be called in the main thread only.");
}
