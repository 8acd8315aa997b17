#pragma once

#include <functional>

namespace Platform {

// A sample of the accelerometer in units of gravity: x to the right of the upright phone, y to its top, z out
// of its glass. Lying on a table it reads (0, 0, -1).
struct Acceleration {
    float x = 0;
    float y = 0;
    float z = 0;
    double timestamp = 0;  // seconds of the clock
};

using AccelerometerListener = std::function<void(const Acceleration&)>;
void SetAccelerometerListener(AccelerometerListener listener);
bool HasAccelerometerListener();

// A computer has no accelerometer: samples come from recorded input.
void FeedAccelerometer(const Acceleration& sample);

// How the phone itself is held: 1 to 4 as in SetOrientation, 5 face up, 6 face down. Without an accelerometer
// it is held the way its picture is shown.
int GetDeviceOrientation();

}  // namespace Platform
