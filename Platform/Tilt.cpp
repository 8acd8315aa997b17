#include "Platform/Tilt.h"

#include <cmath>
#include <optional>

#include "Platform/Window.h"

namespace Platform {

static AccelerometerListener listener;
static std::optional<Acceleration> lastSample;

void SetAccelerometerListener(AccelerometerListener newListener) {
    listener = std::move(newListener);
}

bool HasAccelerometerListener() {
    return listener != nullptr;
}

void FeedAccelerometer(const Acceleration& sample) {
    lastSample = sample;
    if (listener) listener(sample);
}

Orientation GetDeviceOrientation() {
    if (!lastSample) return GetOrientation();
    const float x = std::fabs(lastSample->x), y = std::fabs(lastSample->y), z = std::fabs(lastSample->z);
    if (z > x && z > y) return lastSample->z < 0 ? kFaceUp : kFaceDown;
    if (x > y) return lastSample->x < 0 ? kLandscapeLeft : kLandscapeRight;
    return lastSample->y <= 0 ? kPortrait : kPortraitUpsideDown;
}

}  // namespace Platform
