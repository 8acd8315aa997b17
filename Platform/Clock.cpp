#include "Platform/Clock.h"

#include <chrono>
#include <thread>

namespace Platform {

static constexpr double kFramesPerSecond = 30;

static bool drivenByFrames = false;
static int clockFrame = 0;

double ClockSeconds() {
    if (drivenByFrames) return clockFrame / kFramesPerSecond;
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

void SleepSeconds(double seconds) {
    if (!drivenByFrames) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

void DriveClockByFrames(bool byFrames) {
    drivenByFrames = byFrames;
    clockFrame = 0;
}

bool IsClockDrivenByFrames() {
    return drivenByFrames;
}

void SetClockFrame(int frame) {
    clockFrame = frame;
}

}  // namespace Platform
