#include "Runtime/Mono/CrashReport.h"

#include <unistd.h>

#include <csignal>
#include <thread>

// With a debugger installed, a report takes seconds.
static constexpr unsigned kLongestReportInSeconds = 10;

// The runtime gives up its handler of this signal when it begins a report.
static bool IsReportingCrash() {
    struct sigaction action = {};
    sigaction(SIGABRT, nullptr, &action);
    return action.sa_handler == SIG_DFL;
}

static void WatchForCrash() {
    while (!IsReportingCrash()) sleep(1);
    sleep(kLongestReportInSeconds);
    kill(getpid(), SIGKILL);
}

void LimitCrashReports() {
    std::thread(&WatchForCrash).detach();
}
