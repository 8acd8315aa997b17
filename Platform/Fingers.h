#pragma once

#include <cstdint>
#include <map>

#include "Platform/Geometry.h"

namespace Platform {

class Layer;

// Brings fingers, given in points of the picture, to where they belong: to the touch screen, or to what lies
// over the game's picture where they came down.
class Fingers {
 public:
    void Down(int64_t finger, Point picture, double timestamp);
    void Move(int64_t finger, Point picture, double timestamp);
    void Up(int64_t finger, Point picture, double timestamp);

 private:
    struct LayerTouch {
        Layer* layer;  // may have been destroyed: use it only if FindLayer returns it
        Point position;
    };
    std::map<int64_t, LayerTouch> m_OnLayers;
};

// The left mouse button is a finger. With the control key held there is a second one, mirrored at the
// picture's centre.
class MouseFingers {
 public:
    explicit MouseFingers(Fingers& fingers) : m_Fingers(fingers) {}

    void Button(bool down, Point picture, double timestamp);
    void Move(Point picture, double timestamp);
    void Mirror(bool wanted, double timestamp);

 private:
    void UpdateMirrored(double timestamp);

    Fingers& m_Fingers;
    Point m_Where;
    bool m_Down = false;
    bool m_MirrorWanted = false;
    bool m_MirroredDown = false;
};

}  // namespace Platform
