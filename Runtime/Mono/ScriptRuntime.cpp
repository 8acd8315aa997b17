#include "Runtime/Mono/ScriptRuntime.h"

#include <mono/metadata/mono-config.h>
#include <mono/metadata/mono-debug.h>
#include <sys/resource.h>

#include <clocale>
#include <cstdlib>
#include <string_view>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Mono/CrashReport.h"
#include "Runtime/Mono/EngineCallGuard.h"
#include "Runtime/Mono/InternalCalls.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptReflection.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

// The runtime exports these, but no installed header declares them.
extern "C" {
void* mono_threads_enter_gc_unsafe_region(void** stackData);
void mono_threads_exit_gc_unsafe_region(void* cookie, void** stackData);
}

static uint32_t NewPinnedHandle(void* managedObject) {
    return mono_gchandle_new(static_cast<MonoObject*>(managedObject), true);
}

// In bytes. The wrappers of game objects and scripts are pinned. In the usual 4 MB for new objects they leave
// so little room between them that each collection halts a large level for a noticeable time.
constexpr size_t kRoomForNewObjects = 16 << 20;

// Where the shell sets no limit, a script that calls itself without end would take all memory before it gets
// its exception.
static void LimitStack() {
    constexpr rlim_t kUsualSize = 8 << 20;  // bytes
    rlimit limit;
    if (getrlimit(RLIMIT_STACK, &limit) != 0 || limit.rlim_cur != RLIM_INFINITY) return;
    limit.rlim_cur = kUsualSize;
    setrlimit(RLIMIT_STACK, &limit);
}

static void ConfigureRuntime(const std::string& assemblyFolder) {
    LimitStack();
    // The encoding of the console, and of files that scripts write in the system's. Otherwise it would be
    // ASCII.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    setenv("MONO_GC_PARAMS", ("nursery-size=" + std::to_string(kRoomForNewObjects)).c_str(), false);
    // A crash is reported on the console, not in files in the current folder.
    setenv("MONO_CRASH_NOFILE", "1", false);
    // The class library's native libraries are in `../lib` of the first folder. It must have no assemblies of
    // its own: the runtime would load those of the system, which have no native code for this player.
    mono_set_dirs("/usr/share", "/etc");
    mono_set_assemblies_path(assemblyFolder.c_str());
    mono_config_parse(nullptr);
    // An exception ends the thread that threw it, not the game.
    mono_config_parse_memory(
        "<configuration><runtime><legacyUnhandledExceptionPolicy enabled=\"1\"/></runtime></configuration>");
    HookExceptions();
}

// The system gives out memory page by page as it is first used, which would slow down the first seconds of
// play.
static void UseRoomForNewObjects() {
    constexpr size_t kPageSize = 4096;
    for (size_t used = 0; used < kRoomForNewObjects; used += kPageSize)
        mono_array_new(mono_domain_get(), mono_get_byte_class(), kPageSize);
}

// A game's texts, saved games and messages to other players hold numbers and dates, which must mean the same
// in every country. Scripts still learn the player's language from CultureInfo.CurrentUICulture.
static void UseInvariantCulture() {
    MonoClass* cultures = mono_class_from_name(mono_get_corlib(), "System.Globalization", "CultureInfo");
    MonoProperty* invariant = mono_class_get_property_from_name(cultures, "InvariantCulture");
    MonoProperty* standard = mono_class_get_property_from_name(cultures, "DefaultThreadCurrentCulture");
    void* arguments[] = {mono_property_get_value(invariant, nullptr, nullptr, nullptr)};
    mono_property_set_value(standard, nullptr, arguments, nullptr);
}

// A saved game names the assemblies of its objects, and the class library writes those where queues, stacks
// and time zones once were. Here it is one assembly.
static MonoAssembly* FindFormerAssembly(MonoAssemblyName* name, void*) {
    const std::string_view former = mono_assembly_name_get_name(name);
    const bool wasMerged = former == "System" || former == "System.Core";
    return wasMerged ? mono_image_get_assembly(mono_get_corlib()) : nullptr;
}

static void TellStackTracesTheirFolder(const std::string& folder) {
    MonoMethod* setFolder = FindEngineScriptMethod("StackTraceUtility", "SetProjectFolder");
    if (!setFolder) return;
    void* arguments[] = {CreateScriptStringFromStd(folder)};
    MonoObject* exception = nullptr;
    mono_runtime_invoke(setFolder, nullptr, arguments, &exception);
    if (exception) ReportScriptException(exception, "");
}

bool ScriptRuntimeStartup(const std::string& assemblyFolder, const std::string& dataFolder) {
    // The runtime ends the process when its class library is missing.
    const std::string classLibrary = JoinPath(assemblyFolder, "mscorlib.dll");
    if (!IsRegularFile(classLibrary)) {
        ReportMessageString("The class library '" + classLibrary + "' is missing", 0, __FILE__, __LINE__,
                            kReportAssemblyLoad);
        return false;
    }
    ConfigureRuntime(assemblyFolder);
    // Gives stack traces their files and lines.
    mono_debug_init(MONO_DEBUG_FORMAT_MONO);
    if (!mono_jit_init_version("Orvel", "v4.0.30319")) return false;
    mono_install_assembly_search_hook(&FindFormerAssembly, nullptr);
    LimitCrashReports();
    AllowEngineCallsInThisThread();
    UseRoomForNewObjects();
    UseInvariantCulture();

    SetManagedHandleFunctions({&NewPinnedHandle, &mono_gchandle_free});
    if (!LoadScriptAssemblies(assemblyFolder, dataFolder)) return false;
    RegisterInternalCalls();
    InstallReflectionHooks();
    LookupWellKnownScriptClasses();
    TellStackTracesTheirFolder(dataFolder);
    return true;
}

// Some write what a file still buffers, others release native memory. The runtime copies part of this
// function's stack, which the address sanitiser would take for a fault.
[[gnu::no_sanitize_address]] static void RunAllFinalizers() {
    constexpr uint32_t kLongestWaitInMilliseconds = 2000;
    void* stackData = nullptr;
    void* cookie = mono_threads_enter_gc_unsafe_region(&stackData);
    mono_domain_finalize(mono_get_root_domain(), kLongestWaitInMilliseconds);
    mono_threads_exit_gc_unsafe_region(cookie, &stackData);
}

void ScriptRuntimeShutdown() {
    RunAllFinalizers();
    RunQueuedScriptReleases();
    // The runtime itself is left to the end of the process: its own clean-up would wait for every thread that
    // a script has left running.
}

void CollectScriptGarbage() {
    mono_gc_collect(mono_gc_max_generation());
}
