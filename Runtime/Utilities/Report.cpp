#include "Runtime/Utilities/Report.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

void ReportMessage(const char* message, int32_t errorNumber, const char* file, int32_t line, int32_t mode,
                   const Object* context, int32_t reserved) {
    (void)mode;
    (void)context;
    (void)reserved;
    static thread_local int reportsInProgress = 0;
    if (reportsInProgress == 1) return;
    ++reportsInProgress;

    const bool isBlock = std::strchr(message, '\n') != nullptr;
    if (errorNumber != 0) {
        PrintConsole(isBlock ? "%s \n(Error: %li Filename: %s Line: %li)\n\n"
                             : "%s (Error: %li Filename: %s Line: %li)\n",
                     message, static_cast<long>(errorNumber), file, static_cast<long>(line));
    } else {
        PrintConsole(isBlock ? "%s \n(Filename: %s Line: %li)\n\n" : "%s (Filename: %s Line: %li)\n", message,
                     file, static_cast<long>(line));
    }
    --reportsInProgress;
}

void ReportMessageString(const std::string& message, int32_t errorNumber, const char* file, int32_t line,
                         int32_t mode, const Object* context, int32_t reserved) {
    ReportMessage(message.c_str(), errorNumber, file, line, mode, context, reserved);
}

static void ReportAt(const std::string& message, int32_t mode, const Object* context,
                     const std::source_location& where) {
    ReportMessage(message.c_str(), 0, where.file_name(), static_cast<int32_t>(where.line()), mode, context);
}

void ReportError(const std::string& message, const Object* context, std::source_location where) {
    ReportAt(message, kReportError, context, where);
}

void ReportWarning(const std::string& message, const Object* context, std::source_location where) {
    ReportAt(message, kReportWarning, context, where);
}

void ReportFatal(const std::string& message, const Object* context, std::source_location where) {
    ReportAt(message, kReportFatal, context, where);
}

void PrintConsole(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vprintf(format, arguments);
    va_end(arguments);
    std::fflush(stdout);
}
