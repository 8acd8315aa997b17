#pragma once

namespace Platform {

// Seconds since the first call, never running backwards.
double ClockSeconds();

// Does nothing while the clock is driven by frames.
void SleepSeconds(double seconds);

// With recorded input the clock is driven by frames: it stands still within a frame and is 1/30 s further in
// the next one, however long they take, so that the same input gives the same run.
void DriveClockByFrames(bool byFrames);
bool IsClockDrivenByFrames();
void SetClockFrame(int frame);

}  // namespace Platform
