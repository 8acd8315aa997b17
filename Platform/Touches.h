#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

enum class TouchPhase : int32_t { kBegan, kMoved, kStationary, kEnded, kCanceled };

// One finger's contact with the screen, from touching down to lifting.
struct Touch {
    uint32_t id = 0;     // unique and never 0
    int64_t finger = 0;  // may be reused once the finger is lifted
    TouchPhase phase = TouchPhase::kBegan;
    Point location;  // on the portrait screen, from its top left
    Point previousLocation;
    int tapCount = 0;      // 2 when it follows another tap at once
    double timestamp = 0;  // of the last change, in ClockSeconds

    Point beginLocation;
    double beginTime = 0;
    bool isTap = false;  // so far: no drag, and not held
};

// Tracks the fingers on the screen. The caller chooses an ID for each finger.
class TouchScreen {
 public:
    // Called on every change with the changed touches and all current ones, including those that have just
    // ended.
    using Listener = std::function<void(std::span<const Touch> changed, std::span<const Touch> all)>;
    void SetListener(Listener listener) { m_Listener = std::move(listener); }

    void Begin(int64_t finger, Point location, double timestamp);
    // Both ignore a finger that did not begin, or that was cancelled.
    void Move(int64_t finger, Point location, double timestamp);
    void End(int64_t finger, Point location, double timestamp);
    void CancelAll(double timestamp);

    // When disabled, further fingers are ignored until the first is lifted.
    bool IsMultipleTouchEnabled() const { return m_MultipleTouchEnabled; }
    void SetMultipleTouchEnabled(bool enabled) { m_MultipleTouchEnabled = enabled; }

 private:
    std::vector<Touch>::iterator Find(int64_t finger);
    void Change(Touch& touch, TouchPhase phase, Point location, double timestamp);
    int CountTaps(Point location, double timestamp) const;

    Listener m_Listener;
    std::vector<Touch> m_Touches;
    Touch m_LastTap;
    uint32_t m_NextId = 1;
    bool m_MultipleTouchEnabled = true;
};

TouchScreen& MainTouchScreen();

}  // namespace Platform
