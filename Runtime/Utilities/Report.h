#pragma once

#include <cstdint>
#include <source_location>
#include <string>

class Object;

// The kind of a report. It does not change the printed line.
enum ReportMode : int32_t {
    kReportError = 0x1,
    kReportPhysicsKit = 0x2,
    kReportWarning = 0x4,
    kReportAssemblyLoad = 0x44,
    kReportScriptException = 0x124,
    kReportScriptSignature = 0x804,
    kReportFatal = 0x8011,
    kReportScriptLog = 0x4400,
    kReportScriptWarning = 0x4200,
    kReportScriptError = 0x4100,
};

// All errors and warnings go through here. Prints the message with its source file and line to the console. A
// report made while another is being printed is dropped.
void ReportMessage(const char* message, int32_t errorNumber, const char* file, int32_t line, int32_t mode,
                   const Object* context = nullptr, int32_t reserved = 0);
void ReportMessageString(const std::string& message, int32_t errorNumber, const char* file, int32_t line,
                         int32_t mode, const Object* context = nullptr, int32_t reserved = 0);

// Short forms that report the caller's own file and line.
void ReportError(const std::string& message, const Object* context = nullptr,
                 std::source_location where = std::source_location::current());
void ReportWarning(const std::string& message, const Object* context = nullptr,
                   std::source_location where = std::source_location::current());
void ReportFatal(const std::string& message, const Object* context = nullptr,
                 std::source_location where = std::source_location::current());

// printf to the console, flushed at once; for start-up and diagnostic text without file and line.
void PrintConsole(const char* format, ...) __attribute__((format(printf, 1, 2)));
