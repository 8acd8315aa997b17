#pragma once

#include <cstdint>
#include <map>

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

// Emulates a finger with the left mouse button. Holding Control adds a second finger, mirrored about the
// picture's centre.
class MouseFingers {
 public:
    explicit MouseFingers(Fingers& fingers) : m_Fingers(fingers) {}

    void Button(bool down, Point picture, double timestamp);
    void Move(Point picture, double timestamp);
    void Mirror(bool wanted, double timestamp);
    // Ends the drag whose fingers were cancelled, although the button may still be held.
    void ForgetDrag() { m_Down = m_MirroredDown = false; }

 private:
    void UpdateMirrored(double timestamp);

    Fingers& m_Fingers;
    Point m_Where;
    bool m_Down = false;
    bool m_MirrorWanted = false;
    bool m_MirroredDown = false;
};

}  // namespace Platform
