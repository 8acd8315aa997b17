#pragma once

#include <string>

// Saves a screenshot into the application's documents folder when the frame is complete. The last request of
// a frame wins.
void RequestScreenshot(const std::string& fileName);
void CaptureRequestedScreenshot();
