#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

enum class TouchPhase : int32_t { Began, Moved, Stationary, Ended, Canceled };

// One finger from its first contact to its last.
struct Touch {
    uint32_t id = 0;     // never 0, and never used again for another touch
    int64_t finger = 0;  // free for another touch as soon as the finger is lifted
    TouchPhase phase = TouchPhase::Began;
    Point location;  // on the upright phone, from its top left
    Point previousLocation;
    int tapCount = 0;
    double timestamp = 0;  // of the last change, in seconds of the clock
};

// Follows the fingers on the glass. Whoever moves them names each by a number of its choice.
class TouchScreen {
 public:
    // Told of every change: the touches that changed, and all that were on the glass, which still counts
    // those that ended just now.
    using Listener = std::function<void(std::span<const Touch> changed, std::span<const Touch> all)>;
    void SetListener(Listener listener) { m_Listener = std::move(listener); }

    void Begin(int64_t finger, Point location, double timestamp);
    // Both ignore a finger that did not begin, or that was cancelled.
    void Move(int64_t finger, Point location, double timestamp);
    void End(int64_t finger, Point location, double timestamp);
    void CancelAll(double timestamp);

    // Without it only the first finger on the glass counts until it is lifted.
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

// The phone's one touch screen.
TouchScreen& MainTouchScreen();

}  // namespace Platform
