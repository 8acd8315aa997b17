#pragma once

#include <cstdint>
#include <span>

#include "Platform/Touches.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

// A touch as scripts see it.
struct TouchRecord {
    int32_t fingerId = 0;
    Vector2f position;       // from the bottom left, in the current orientation
    Vector2f deltaPosition;  // in this frame
    float deltaTime = 0;     // seconds between the events of this frame
    int32_t tapCount = 0;
    Platform::TouchPhase phase = Platform::TouchPhase::kCanceled;
};

struct AccelerationEvent {
    Vector3f acceleration;
    float deltaTime;  // seconds since the previous sample
};

// Called by the system between frames.
void UpdateTouches(std::span<const Platform::Touch> changed, std::span<const Platform::Touch> all);
void AddAccelerationSample(float x, float y, float z, double timestamp);

// Call before each frame. Advances the phases of the touches and updates the emulated mouse.
void iPhoneInputFrameStep();

void ResetTouchesAndAcceleration();
void ShutdownTouchesAndAcceleration();

int32_t GetTouchCount();
// Returns false if the index is out of range.
bool GetTouch(int32_t index, TouchRecord& record);
// Whether the system took the finger's last touch away, for a call or an alarm.
bool IsTouchCanceled(int32_t fingerId);
// Whether the finger was lifted soon after it came down, and in the same place.
bool WasTap(int32_t fingerId);
// Whether the finger came down while no other was there, even if one had been lifted only in the same frame.
bool CameAlone(int32_t fingerId);
int32_t GetAccelerationEventCount();
const AccelerationEvent& GetAccelerationEvent(int32_t index);
const Vector3f& GetAcceleration();

bool IsMultiTouchEnabled();
void SetMultiTouchEnabled(bool enabled);
