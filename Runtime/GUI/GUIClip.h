#pragma once

#include <cstdint>

#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

struct Event;

// The areas that the GUI's groups, scroll views and windows open within each other while a script handles an
// event. Drawing is cut off at the edges of the innermost area, and positions are counted from its own
// origin. Points are absolute before they are in an area: x runs to the right and y downwards from the top
// left of the screen, and the GUI matrix takes them to the screen.
class GUIClip {
 public:
    // For each event that a script handles: begins with one area without end, and no matrix.
    static void Begin(Event& event, int32_t type);
    // Complains when not exactly that area is left.
    static void End(int32_t type);
    static void EndThroughException();

    // `rect` is in the current area, which also cuts it. The new area's origin is at the rect's corner plus
    // the scroll offset. With `resetOffset`, what is drawn is moved to the corner of the target, less the
    // render offset.
    static void Push(Event& event, int32_t type, const Rectf& rect, const Vector2f& scrollOffset,
                     const Vector2f& renderOffset, bool resetOffset);
    static void Pop(Event& event, int32_t type);
    // Brings the event's mouse and what the device draws back to the current area.
    static void Reapply(Event& event, int32_t type);

    static const Matrix4x4f& GetMatrix();
    // Refuses matrices without an inverse.
    static void SetMatrix(Event& event, int32_t type, const Matrix4x4f& matrix);

    // From the screen into the current area, and back.
    static Vector2f Clip(const Vector2f& point);
    static Vector2f Unclip(const Vector2f& point);
    // The same between absolute rectangles and the area, whatever the matrix is.
    static Rectf ClipRect(const Rectf& rect);
    static Rectf UnclipRect(const Rectf& rect);

    // What can be seen of the current area when it was last drawn.
    static const Rectf& GetVisibleRect();
    // Whether the mouse is in the current area.
    static bool GetEnabled();
    static void SetEnabled(bool enabled);

    // Where the origin of everything is, for the next Begin.
    static void SetAbsoluteGUIScroll(const Vector2f& scroll);
    static void SetAbsoluteMousePosition(const Vector2f& position);
    static const Vector2f& GetAbsoluteMousePosition();

    // From the current area to the device's clip space.
    static Matrix4x4f GetProjection();
};

// The rectangle, in the current area, outside which GUI shaders draw nothing.
void SetGUIClipRect(const Rectf& rect);
const Rectf& GetGUIClipRect();

// Draws within a rectangle of the current area.
class GUIClipRectScope {
 public:
    explicit GUIClipRectScope(const Rectf& rect);
    GUIClipRectScope(const GUIClipRectScope&) = delete;
    ~GUIClipRectScope() { SetGUIClipRect(m_Outer); }

 private:
    Rectf m_Outer;
};
