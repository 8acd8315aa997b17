#pragma once

namespace Platform {

// Monotonic seconds since the first call.
double ClockSeconds();

// Does nothing while the clock is driven by frames.
void SleepSeconds(double seconds);

// With recorded input the clock is driven by frames: it is constant within a frame and advances by 1/30 s
// between frames, so that the same input gives the same run.
void DriveClockByFrames(bool byFrames);
bool IsClockDrivenByFrames();
void SetClockFrame(int frame);

}  // namespace Platform
