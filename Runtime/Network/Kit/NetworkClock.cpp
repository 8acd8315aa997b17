#include "Runtime/Network/Kit/NetworkClock.h"

#include <atomic>
#include <chrono>

static std::atomic<uint32_t> s_SkippedTime = 0;

void AdvanceNetworkTime(uint32_t milliseconds) {
    s_SkippedTime += milliseconds;
}

uint32_t GetNetworkTime() {
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    const auto elapsed = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
    return static_cast<uint32_t>(elapsed.count()) + s_SkippedTime;
}
