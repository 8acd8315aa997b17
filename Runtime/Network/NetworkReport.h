#pragma once

#include <cstdint>

#include "Runtime/Utilities/Report.h"

class Object;

// The lowest debug level of the network manager at which a report is printed.
enum class NetworkReportLevel : int32_t { kAlways = INT32_MIN, kErrors = 0, kLog = 1, kFullLog = 2 };

// While one of these exists, reports are the doing of other peers, who could fill the disk with them. Only so
// many are printed each second, and the rest is counted. Log lines that a debug level asks for are exempt.
class NetworkReportThrottle {
 public:
    NetworkReportThrottle();
    ~NetworkReportThrottle();
    NetworkReportThrottle(const NetworkReportThrottle&) = delete;
    NetworkReportThrottle& operator=(const NetworkReportThrottle&) = delete;
};

// Returns whether a report is to be printed, and counts it against the throttle.
bool AdmitNetworkReport(NetworkReportLevel level);
void PrintNetworkReport(ReportMode mode, const Object* context, const char* format, ...)
    __attribute__((format(printf, 3, 4)));

// These are macros so that the arguments of a report that is not printed are never evaluated: most are texts
// made for the purpose, for every message.
#define ORVEL_NETWORK_REPORT(level, mode, ...) \
    (AdmitNetworkReport(NetworkReportLevel::level) ? PrintNetworkReport(mode, __VA_ARGS__) : void())

// (context, format, ...)
#define NetworkError(...) ORVEL_NETWORK_REPORT(kErrors, kReportError, __VA_ARGS__)
#define NetworkLog(...) ORVEL_NETWORK_REPORT(kLog, kReportWarning, __VA_ARGS__)
#define NetworkLogFull(...) ORVEL_NETWORK_REPORT(kFullLog, kReportWarning, __VA_ARGS__)
// (format, ...), at every debug level.
#define NetworkNotice(...) ORVEL_NETWORK_REPORT(kAlways, kReportWarning, nullptr, __VA_ARGS__)
#define NetworkFailure(...) ORVEL_NETWORK_REPORT(kAlways, kReportError, nullptr, __VA_ARGS__)
