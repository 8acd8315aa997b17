#include "Runtime/Mono/ScriptRuntime.h"

#include <mono/metadata/mono-config.h>
#include <mono/metadata/mono-debug.h>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/Mono/InternalCalls.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptFieldLayout.h"
#include "Runtime/Mono/ScriptMethodCache.h"
#include "Runtime/Mono/ScriptReflection.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

static uint32_t NewPinnedHandle(void* managedObject) {
    return mono_gchandle_new(static_cast<MonoObject*>(managedObject), true);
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
    // The class library formats numbers with a native library that it finds below the first folder, and
    // writes to the console only after the configuration is read.
    mono_set_dirs("/usr/lib", "/etc");
    mono_set_assemblies_path(assemblyFolder.c_str());
    mono_config_parse(nullptr);
    // Gives stack traces their files and lines.
    mono_debug_init(MONO_DEBUG_FORMAT_MONO);
    if (!mono_jit_init_version("Orvel", "v4.0.30319")) return false;

    SetManagedHandleFunctions({&NewPinnedHandle, &mono_gchandle_free});
    if (!LoadScriptAssemblies(assemblyFolder, dataFolder)) return false;
    RegisterInternalCalls();
    InstallReflectionInvokeHook();
    LookupWellKnownScriptClasses();
    TellStackTracesTheirFolder(dataFolder);
    return true;
}

void ScriptRuntimeShutdown() {
    // Whatever finalisers release after this is left to the end of the process.
    RunQueuedScriptReleases();
    ForgetScriptMethodCaches();
    ForgetScriptFieldLayouts();
    ForgetWellKnownScriptClasses();
    ForgetInternalCalls();
    ForgetScriptAssemblies();
    mono_jit_cleanup(mono_get_root_domain());
}

void CollectScriptGarbage() {
    mono_gc_collect(mono_gc_max_generation());
}
