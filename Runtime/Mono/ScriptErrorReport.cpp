#include "Runtime/Mono/ScriptErrorReport.h"

#include <mono/metadata/profiler.h>

#include <charconv>
#include <string_view>
#include <thread>

#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Utilities/Report.h"

ScriptLocation FindScriptLocation(const std::string& stackTrace) {
    constexpr std::string_view opener = "(at ";
    for (size_t start = stackTrace.find(opener); start != std::string::npos;
         start = stackTrace.find(opener, start)) {
        start += opener.size();
        const size_t end = stackTrace.find_first_of(")\n", start);
        const size_t colon = stackTrace.rfind(':', end);
        if (end == std::string::npos || colon == std::string::npos || colon <= start ||
            stackTrace[start] == '/')
            continue;
        int line = 0;
        const auto number = std::from_chars(stackTrace.data() + colon + 1, stackTrace.data() + end, line);
        if (number.ec == std::errc()) return {stackTrace.substr(start, colon - start), line};
    }
    return {};
}

void ReportScriptException(MonoObject* exception, const std::string& prefix, const Object* context) {
    MonoMethod* extract = GetWellKnownScriptClasses().extractStringFromException;
    MonoObject* failure = nullptr;
    void* arguments[] = {exception};
    MonoObject* extracted = extract ? mono_runtime_invoke(extract, nullptr, arguments, &failure) : nullptr;
    if (!extracted || failure) {
        ReportMessage("Couldn't extract exception string from exception", 0, __FILE__, __LINE__,
                      kReportScriptException, context);
        return;
    }
    const std::string text = prefix + ManagedStringToStdString(reinterpret_cast<MonoString*>(extracted));
    const ScriptLocation place = FindScriptLocation(text);
    ReportMessageString(text, 0, place.file.c_str(), place.line, kReportScriptException, context);
}

void ReportScriptExceptionForObject(const Object* object, MonoObject* exception) {
    ReportScriptException(exception, "", object);
}

static std::thread::id s_MainThread;

static void ReportAndRelease(void* handle) {
    const auto gcHandle = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(handle));
    ReportScriptException(mono_gchandle_get_target(gcHandle), "");
    mono_gchandle_free(gcHandle);
}

// Whether no other method has called this one on the current thread.
static bool IsOutermost(MonoMethod* method) {
    struct Search {
        MonoMethod* method;
        int callerCount = 0;
        bool isFound = false;
    } search = {method};
    mono_stack_walk_no_il(
        [](MonoMethod* frame, int32_t, int32_t, mono_bool, void* data) -> mono_bool {
            Search& search = *static_cast<Search*>(data);
            if (search.isFound) ++search.callerCount;
            search.isFound |= frame == search.method;
            return search.callerCount > 0;
        },
        &search);
    return search.callerCount == 0;
}

// Called before a handler of an exception runs. The outermost one of each thread belongs to the runtime,
// which then drops the exception.
static void NoteExceptionHandler(MonoProfiler*, MonoMethod* method, uint32_t, MonoExceptionEnum type,
                                 MonoObject* exception) {
    if (type != MONO_EXCEPTION_CLAUSE_NONE || !exception || std::this_thread::get_id() == s_MainThread)
        return;
    // Thread.Abort is an ordinary way to end a thread.
    if (std::string_view(mono_class_get_name(mono_object_get_class(exception))) == "ThreadAbortException")
        return;
    if (!IsOutermost(method)) return;
    const uintptr_t gcHandle = mono_gchandle_new(exception, false);
    ReleaseOnMainThread(&ReportAndRelease, reinterpret_cast<void*>(gcHandle));
}

// When a script has filled the stack, the runtime raises one and the same exception each time, and would add
// its trace to all those before. Called before it does so.
static void ForgetEarlierTrace(MonoProfiler*, MonoObject* exception) {
    static MonoClass* const overflow =
        mono_class_from_name(mono_get_corlib(), "System", "StackOverflowException");
    static MonoClassField* const trace =
        mono_class_get_field_from_name(mono_get_exception_class(), "_stackTrace");
    if (mono_object_get_class(exception) == overflow) mono_field_set_value(exception, trace, nullptr);
}

void HookExceptions() {
    s_MainThread = std::this_thread::get_id();
    MonoProfilerHandle profiler = mono_profiler_create(nullptr);
    mono_profiler_enable_clauses();
    mono_profiler_set_exception_clause_callback(profiler, &NoteExceptionHandler);
    mono_profiler_set_exception_throw_callback(profiler, &ForgetEarlierTrace);
}
