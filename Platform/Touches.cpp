#include "Platform/Touches.h"

#include <algorithm>
#include <cmath>

namespace Platform {

// In seconds.
static constexpr double kLongestTap = 0.25;
static constexpr double kLongestPauseBetweenTaps = 0.35;
// In points.
static constexpr float kFarthestMoveWithinTap = 10.0f;
static constexpr float kFarthestMoveBetweenTaps = 40.0f;

static float Distance(Point a, Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

std::vector<Touch>::iterator TouchScreen::Find(int64_t finger) {
    return std::find_if(m_Touches.begin(), m_Touches.end(),
                        [finger](const Touch& touch) { return touch.finger == finger; });
}

int TouchScreen::CountTaps(Point location, double timestamp) const {
    const bool continues = m_LastTap.isTap && timestamp - m_LastTap.timestamp <= kLongestPauseBetweenTaps &&
                           Distance(location, m_LastTap.location) <= kFarthestMoveBetweenTaps;
    return continues ? m_LastTap.tapCount + 1 : 1;
}

void TouchScreen::Change(Touch& touch, TouchPhase phase, Point location, double timestamp) {
    touch.phase = phase;
    touch.previousLocation = touch.location;
    touch.location = location;
    touch.timestamp = timestamp;
    touch.isTap &= timestamp - touch.beginTime <= kLongestTap &&
                   Distance(location, touch.beginLocation) <= kFarthestMoveWithinTap;
    const Touch changed = touch;
    if (m_Listener) m_Listener({&changed, 1}, m_Touches);
}

void TouchScreen::Begin(int64_t finger, Point location, double timestamp) {
    if (Find(finger) != m_Touches.end() || (!m_MultipleTouchEnabled && !m_Touches.empty())) return;
    Touch touch;
    touch.id = m_NextId++;
    touch.finger = finger;
    touch.location = touch.beginLocation = location;
    touch.beginTime = timestamp;
    touch.isTap = true;
    touch.tapCount = CountTaps(location, timestamp);
    m_Touches.push_back(touch);
    Change(m_Touches.back(), TouchPhase::kBegan, location, timestamp);
}

void TouchScreen::Move(int64_t finger, Point location, double timestamp) {
    const auto touch = Find(finger);
    if (touch != m_Touches.end()) Change(*touch, TouchPhase::kMoved, location, timestamp);
}

void TouchScreen::End(int64_t finger, Point location, double timestamp) {
    const auto touch = Find(finger);
    if (touch == m_Touches.end()) return;
    Change(*touch, TouchPhase::kEnded, location, timestamp);
    m_LastTap = *touch;
    m_Touches.erase(touch);
}

void TouchScreen::CancelAll(double timestamp) {
    while (!m_Touches.empty()) {
        Change(m_Touches.back(), TouchPhase::kCanceled, m_Touches.back().location, timestamp);
        m_Touches.pop_back();
    }
}

TouchScreen& MainTouchScreen() {
    static TouchScreen screen;
    return screen;
}

}  // namespace Platform
