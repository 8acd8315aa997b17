#pragma once

#include <string>

// A picture of this frame, written into the application's documents folder when the frame is complete. The
// last request of a frame counts.
void RequestScreenshot(const std::string& fileName);
void CaptureRequestedScreenshot();
