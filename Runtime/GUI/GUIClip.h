#pragma once

#include "Runtime/Input/Event.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Rect.h"
#include "Runtime/Math/Vector2.h"

// The stack of areas that groups, scroll views and windows open while a script handles an event. Drawing is
// clipped to the innermost area, and positions are relative to its origin. Absolute points have x to the
// right and y downwards from the top left of the screen; the GUI matrix maps them to pixels.
class GUIClip {
 public:
    // Starts a script's event with one unbounded area and the identity matrix.
    static void Begin(Event& event, GUIEventType type);
    // Reports an error unless exactly that area is left.
    static void End(GUIEventType type);
    static void EndThroughException();

    // `rect` is in the current area and is clipped to it. The new area's origin is the rect's corner plus the
    // scroll offset. With `resetOffset`, drawing moves to the corner of the render target, less the render
    // offset.
    static void Push(Event& event, GUIEventType type, const Rectf& rect, const Vector2f& scrollOffset,
                     const Vector2f& renderOffset, bool resetOffset);
    static void Pop(Event& event, GUIEventType type);
    // Recomputes the event's mouse position and the device's matrices for the current area.
    static void Reapply(Event& event, GUIEventType type);

    static const Matrix4x4f& GetMatrix();
    // Rejects singular matrices, except for those that leave nothing to see.
    static void SetMatrix(Event& event, GUIEventType type, const Matrix4x4f& matrix);

    // Convert from screen space to the current area, and back.
    static Vector2f Clip(const Vector2f& point);
    static Vector2f Unclip(const Vector2f& point);
    // The same for absolute rectangles, ignoring the matrix.
    static Rectf ClipRect(const Rectf& rect);
    static Rectf UnclipRect(const Rectf& rect);

    // The visible part of the current area at the last repaint.
    static const Rectf& GetVisibleRect();
    // Whether the mouse is in the current area.
    static bool GetEnabled();
    static void SetEnabled(bool enabled);

    // Sets the origin for the next Begin.
    static void SetAbsoluteGUIScroll(const Vector2f& scroll);
    static void SetAbsoluteMousePosition(const Vector2f& position);
    static const Vector2f& GetAbsoluteMousePosition();

    // From the current area to the device's clip space.
    static Matrix4x4f GetProjection();
};

// The rectangle, in the current area, outside which GUI shaders draw nothing.
void SetGUIClipRect(const Rectf& rect);
const Rectf& GetGUIClipRect();

// Narrows the clip rectangle for its lifetime.
class GUIClipRectScope {
 public:
    explicit GUIClipRectScope(const Rectf& rect);
    GUIClipRectScope(const GUIClipRectScope&) = delete;
    ~GUIClipRectScope() { SetGUIClipRect(m_Outer); }

 private:
    Rectf m_Outer;
};
