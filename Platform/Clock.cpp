#include "Platform/Clock.h"

#include <chrono>
#include <thread>

namespace Platform {

static constexpr double kFramesPerSecond = 30;

static bool s_DrivenByFrames = false;
static int s_ClockFrame = 0;

double ClockSeconds() {
    if (s_DrivenByFrames) return s_ClockFrame / kFramesPerSecond;
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

void SleepSeconds(double seconds) {
    if (!s_DrivenByFrames) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

void DriveClockByFrames(bool byFrames) {
    s_DrivenByFrames = byFrames;
    s_ClockFrame = 0;
}

bool IsClockDrivenByFrames() {
    return s_DrivenByFrames;
}

void SetClockFrame(int frame) {
    s_ClockFrame = frame;
}

}  // namespace Platform
