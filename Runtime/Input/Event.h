#pragma once

#include <cstdint>

#include "Runtime/Math/Ray.h"
#include "Runtime/Math/Vector2.h"

enum GUIEventType : int32_t {
    kMouseDown = 0,
    kMouseUp = 1,
    kMouseMove = 2,
    kMouseDrag = 3,
    kKeyDown = 4,
    kKeyUp = 5,
    kOtherInput = 6,
    kRepaint = 7,
    kLayout = 8,
    kIgnore = 11,
    kUsed = 12,  // a control has consumed it
};

// An event for the immediate-mode GUI: emulated mouse input, layout or repaint. The layout matches the
// managed Event, which is copied bytewise.
struct Event {
    GUIEventType type = kIgnore;
    // From the top left of the screen.
    Vector2f mousePosition;
    Vector2f delta;
    Ray mouseRay;
    Ray secondRay;
    int32_t button = 0;
    int32_t modifiers = 0;
    float pressure = 0;
    int32_t clickCount = 0;
    int32_t auxiliaryValue = 0;
    uint16_t character = 0;
    uint16_t keyCode = 0;
    // A static string, or null if the event is not a command.
    const char* commandName = nullptr;
};
