#include "Platform/Tilt.h"

#include <cmath>
#include <optional>

#include "Platform/Window.h"

namespace Platform {

static AccelerometerListener s_Listener;
static std::optional<Acceleration> s_LastSample;

void SetAccelerometerListener(AccelerometerListener newListener) {
    s_Listener = std::move(newListener);
}

bool HasAccelerometerListener() {
    return s_Listener != nullptr;
}

void FeedAccelerometer(const Acceleration& sample) {
    s_LastSample = sample;
    if (s_Listener) s_Listener(sample);
}

Orientation GetDeviceOrientation() {
    if (!s_LastSample) return GetOrientation();
    const float x = std::fabs(s_LastSample->x), y = std::fabs(s_LastSample->y),
                z = std::fabs(s_LastSample->z);
    if (z > x && z > y) return s_LastSample->z < 0 ? kFaceUp : kFaceDown;
    if (x > y) return s_LastSample->x < 0 ? kLandscapeLeft : kLandscapeRight;
    return s_LastSample->y <= 0 ? kPortrait : kPortraitUpsideDown;
}

}  // namespace Platform
