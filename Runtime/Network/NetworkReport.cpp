#include "Runtime/Network/NetworkReport.h"

#include <limits>

#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

static constexpr int32_t kEveryLevel = std::numeric_limits<int32_t>::min();

static void Report(int32_t level, int32_t mode, const Object* context, const char* format,
                   va_list arguments) {
    const NetworkManager* manager = GetNetworkManagerPtr();
    const int32_t debugLevel = manager ? manager->GetDebugLevel() : 0;
    if (debugLevel < level) return;
    ReportMessageString(FormatStringV(format, arguments), 0, "Runtime/Network/NetworkManager", 0, mode,
                        context);
}

#define REPORT_ARGUMENTS(level, mode, context)       \
    va_list arguments;                               \
    va_start(arguments, format);                     \
    Report(level, mode, context, format, arguments); \
    va_end(arguments)

void NetworkError(const Object* context, const char* format, ...) {
    REPORT_ARGUMENTS(0, kReportError, context);
}

void NetworkLog(const Object* context, const char* format, ...) {
    REPORT_ARGUMENTS(1, kReportWarning, context);
}

void NetworkLogFull(const Object* context, const char* format, ...) {
    REPORT_ARGUMENTS(2, kReportWarning, context);
}

void NetworkNotice(const char* format, ...) {
    REPORT_ARGUMENTS(kEveryLevel, kReportWarning, nullptr);
}

void NetworkFailure(const char* format, ...) {
    REPORT_ARGUMENTS(kEveryLevel, kReportError, nullptr);
}
