#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "Platform/Geometry.h"

namespace Platform {

class Layer;

// Routes fingers, given in picture points, to the layer on which they came down, or else to the touch screen.
class Fingers {
 public:
    void Down(int64_t finger, Point picture, double timestamp);
    void Move(int64_t finger, Point picture, double timestamp);
    void Up(int64_t finger, Point picture, double timestamp);
    void CancelAll(double timestamp);

 private:
    struct LayerTouch {
        Layer* layer;  // may have been destroyed: use it only if FindLayer returns it
        Point position;
    };
    std::map<int64_t, LayerTouch> m_OnLayers;
};

// Emulates a finger with the left mouse button, and a second one while Control is held. The second finger
// mirrors the first about the picture's centre. But if Control is pressed during a drag, the dragged finger
// rests where it is until Control is released, and further presses are another finger.
class MouseFingers {
 public:
    explicit MouseFingers(Fingers& fingers) : m_Fingers(fingers) {}

    void Button(bool down, Point picture, double timestamp);
    void Move(Point picture, double timestamp);
    void Control(bool held, double timestamp);
    // Ends the drag whose fingers were cancelled, although the button may still be held.
    void ForgetDrag();

 private:
    void UpdateMirrored(double timestamp);

    Fingers& m_Fingers;
    // Touch devices never use negative finger IDs.
    int64_t m_MouseFinger = -1;
    int64_t m_SecondFinger = -2;
    Point m_Where;
    bool m_Down = false;
    bool m_IsControlHeld = false;
    bool m_MirroredDown = false;
    std::optional<Point> m_Resting;
};

}  // namespace Platform
