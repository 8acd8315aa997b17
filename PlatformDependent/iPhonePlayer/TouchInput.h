#pragma once

#include <cstdint>
#include <span>

#include "Platform/Touches.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector3.h"

enum TouchPhase : int32_t { kTouchBegan, kTouchMoved, kTouchStationary, kTouchEnded, kTouchCanceled };

// A touch as scripts see it.
struct TouchRecord {
    int32_t fingerId = 0;
    Vector2f position;       // from the bottom left of the screen, as it is held
    Vector2f deltaPosition;  // in this frame
    float deltaTime = 0;     // seconds between the events of this frame
    int32_t tapCount = 0;
    int32_t phase = kTouchCanceled;
};

struct AccelerationEvent {
    Vector3f acceleration;
    float deltaTime;  // seconds since the sample before
};

// What the phone reports between frames.
void UpdateTouches(std::span<const Platform::Touch> changed, std::span<const Platform::Touch> all);
void AddAccelerationSample(float x, float y, float z, double timestamp);

// Before each frame: gives every touch the phase that scripts see in it, and moves the mouse that touches
// stand for.
void iPhoneInputFrameStep();

void ResetTouchesAndAcceleration();
void ShutdownTouchesAndAcceleration();

int32_t GetTouchCount();
// False when there are not that many.
bool GetTouch(int32_t index, TouchRecord& record);
int32_t GetAccelerationEventCount();
const AccelerationEvent& GetAccelerationEvent(int32_t index);
const Vector3f& GetAcceleration();

bool IsMultiTouchEnabled();
void SetMultiTouchEnabled(bool enabled);
