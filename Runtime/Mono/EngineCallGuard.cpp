#include "Runtime/Mono/EngineCallGuard.h"

#include <pthread.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <thread>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/Mono/ManagedRoot.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptException.h"
#include "Runtime/Utilities/Assert.h"

static constexpr uintptr_t kAboveAllFrames = UINTPTR_MAX;

constinit thread_local uintptr_t t_LowestCaller = kAboveAllFrames;

static std::thread::id s_MainThread;
static uintptr_t s_LowestCallerInMainThread;
// The calls of scripts by the engine that have not returned, each made within the one before.
static int s_OpenCallCount = 0;
// What was thrown first when the stack was full.
static ManagedRoot s_Overflow;

static uintptr_t FindLowestCaller() {
    // In bytes. The engine needs it for what it does in a call, and for the scripts that it calls there.
    constexpr size_t kReserve = 1 << 20;
    pthread_attr_t attributes;
    void* stackEnd = nullptr;
    size_t stackSize = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return 0;
    pthread_attr_getstack(&attributes, &stackEnd, &stackSize);
    pthread_attr_destroy(&attributes);
    return reinterpret_cast<uintptr_t>(stackEnd) + std::min(kReserve, stackSize / 4);
}

void AllowEngineCallsInThisThread() {
    s_MainThread = std::this_thread::get_id();
    t_LowestCaller = s_LowestCallerInMainThread = FindLowestCaller();
}

static void CheckCallOfOtherThread(const char* internalCall) {
    constexpr std::string_view kFreeCalls[] = {
        "OrvelEngine.Application::get_", "OrvelEngine.Bounds::",    "OrvelEngine.Debug::",
        "OrvelEngine.Mathf::",           "OrvelEngine.Matrix4x4::", "OrvelEngine.Quaternion::",
        "OrvelEngine.Random::",          "OrvelEngine.Time::",      "OrvelEngine.Vector3::"};
    const std::string_view name = internalCall;
    if (std::ranges::none_of(kFreeCalls, [&](std::string_view free) { return name.starts_with(free); }))
        RaiseOrvelException(std::string(name) + " can be called in the main thread only.");
}

void CheckUnusualCaller(const char* internalCall) {
    if (std::this_thread::get_id() != s_MainThread) {
        CheckCallOfOtherThread(internalCall);
        thread_local const uintptr_t lowestCaller = FindLowestCaller();
        if (reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) >= lowestCaller) return;
    } else if (s_OpenCallCount > 1) {
        // Each script on the stack would otherwise go on to its next call, which could fill the stack again.
        // An Awake that clones its own object twice would never end.
        t_LowestCaller = kAboveAllFrames;
    }
    RaiseStackOverflowException(std::string(internalCall) +
                                " is refused, since the stack is full: scripts call themselves without end.");
}

MonoObject* RunScriptMethod(MonoMethod* method, void* target, void** arguments, MonoObject*& exception) {
    ORVEL_ASSERT(DestructionScope::IsOpen());
    ++s_OpenCallCount;
    MonoObject* result = mono_runtime_invoke(method, target, arguments, &exception);
    --s_OpenCallCount;
    if (t_LowestCaller != kAboveAllFrames) [[likely]]
        return result;

    // The first exception tells the place, and the others only follow from it. It is passed on when the
    // script that began all this is the only one left.
    if (exception && !s_Overflow.Get()) s_Overflow = ManagedRoot(exception);
    exception = nullptr;
    if (s_OpenCallCount > 1) return result;
    exception = s_Overflow.Get();
    s_Overflow = ManagedRoot();
    t_LowestCaller = s_LowestCallerInMainThread;
    return result;
}
