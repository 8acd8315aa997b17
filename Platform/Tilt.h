#pragma once

#include <functional>

#include "Platform/Orientation.h"

namespace Platform {

// An accelerometer sample in units of gravity. In portrait, x points right, y up and z out of the screen, so
// a phone lying on a table reads (0, 0, -1).
struct Acceleration {
    float x = 0;
    float y = 0;
    float z = 0;
    double timestamp = 0;  // ClockSeconds
};

using AccelerometerListener = std::function<void(const Acceleration&)>;
void SetAccelerometerListener(AccelerometerListener listener);
bool HasAccelerometerListener();

// A computer has no accelerometer: samples come from recorded input.
void FeedAccelerometer(const Acceleration& sample);

// Derives the device's orientation from the last sample. Without one, returns the screen's orientation.
Orientation GetDeviceOrientation();

}  // namespace Platform
