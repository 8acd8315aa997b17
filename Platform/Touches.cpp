#include "Platform/Touches.h"

#include <algorithm>
#include <cmath>

namespace Platform {

static constexpr double kTapPause = 0.35;     // longest pause within a multiple tap, in seconds
static constexpr float kTapDistance = 40.0f;  // points

std::vector<Touch>::iterator TouchScreen::Find(int64_t finger) {
    return std::find_if(m_Touches.begin(), m_Touches.end(),
                        [finger](const Touch& touch) { return touch.finger == finger; });
}

int TouchScreen::CountTaps(Point location, double timestamp) const {
    const bool continues =
        m_LastTap.tapCount != 0 && timestamp - m_LastTap.timestamp <= kTapPause &&
        std::hypot(location.x - m_LastTap.location.x, location.y - m_LastTap.location.y) <= kTapDistance;
    return continues ? m_LastTap.tapCount + 1 : 1;
}

void TouchScreen::Change(Touch& touch, TouchPhase phase, Point location, double timestamp) {
    touch.phase = phase;
    touch.previousLocation = touch.location;
    touch.location = location;
    touch.timestamp = timestamp;
    const Touch changed = touch;
    if (m_Listener) m_Listener({&changed, 1}, m_Touches);
}

void TouchScreen::Begin(int64_t finger, Point location, double timestamp) {
    if (Find(finger) != m_Touches.end() || (!m_MultipleTouchEnabled && !m_Touches.empty())) return;
    Touch touch;
    touch.id = m_NextId++;
    touch.finger = finger;
    touch.location = location;
    touch.tapCount = CountTaps(location, timestamp);
    m_Touches.push_back(touch);
    Change(m_Touches.back(), TouchPhase::Began, location, timestamp);
}

void TouchScreen::Move(int64_t finger, Point location, double timestamp) {
    const auto touch = Find(finger);
    if (touch != m_Touches.end()) Change(*touch, TouchPhase::Moved, location, timestamp);
}

void TouchScreen::End(int64_t finger, Point location, double timestamp) {
    const auto touch = Find(finger);
    if (touch == m_Touches.end()) return;
    Change(*touch, TouchPhase::Ended, location, timestamp);
    m_LastTap = *touch;
    m_Touches.erase(touch);
}

void TouchScreen::CancelAll(double timestamp) {
    while (!m_Touches.empty()) {
        Change(m_Touches.back(), TouchPhase::Canceled, m_Touches.back().location, timestamp);
        m_Touches.pop_back();
    }
}

TouchScreen& MainTouchScreen() {
    static TouchScreen screen;
    return screen;
}

}  // namespace Platform
