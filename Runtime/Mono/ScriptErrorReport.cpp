#include "Runtime/Mono/ScriptErrorReport.h"

#include <charconv>
#include <string_view>

#include "Runtime/Mono/MonoHeaders.h"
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
