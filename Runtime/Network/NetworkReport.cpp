#include "Runtime/Network/NetworkReport.h"

#include <utility>

#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Utilities/StringUtility.h"

static constexpr uint32_t kThrottlePeriod = 1000;  // milliseconds
static constexpr size_t kReportsPerPeriod = 100;
// Some reports quote text from other peers.
static constexpr size_t kMaxReportLength = 2048;

static int s_ThrottleDepth = 0;
static uint32_t s_PeriodStart = 0;
static size_t s_ReportsInPeriod = 0;

NetworkReportThrottle::NetworkReportThrottle() {
    ++s_ThrottleDepth;
    if (GetNetworkTime() - s_PeriodStart < kThrottlePeriod) return;
    s_PeriodStart = GetNetworkTime();
    const size_t count = std::exchange(s_ReportsInPeriod, 0);
    if (count > kReportsPerPeriod)
        PrintNetworkReport(kReportWarning, nullptr,
                           "%zu more reports about received messages were suppressed.",
                           count - kReportsPerPeriod);
}

NetworkReportThrottle::~NetworkReportThrottle() {
    --s_ThrottleDepth;
}

bool AdmitNetworkReport(NetworkReportLevel level) {
    const NetworkManager* manager = GetNetworkManagerPtr();
    if ((manager ? manager->GetDebugLevel() : 0) < static_cast<int32_t>(level)) return false;
    return s_ThrottleDepth == 0 || level >= NetworkReportLevel::kLog ||
           ++s_ReportsInPeriod <= kReportsPerPeriod;
}

void PrintNetworkReport(ReportMode mode, const Object* context, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatStringV(format, arguments).substr(0, kMaxReportLength);
    va_end(arguments);
    ReportMessageString(text, 0, "Runtime/Network/NetworkManager", 0, mode, context);
}
