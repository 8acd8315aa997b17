using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The stack of open groups, scroll views and windows. Drawing is relative to the corner of the innermost
    /// one and clipped to its edges; absolute positions are in screen space.
    /// </summary>
    public static class GUIClip {
        /// <summary>Whether the mouse is in the visible part of the innermost rectangle.</summary>
        public static extern bool enabled {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The part of the innermost rectangle that can be seen.</summary>
        public static extern Rect visibleRect { [MethodImpl(InternalCall)] get; }

        public static void Push(Rect screenRect) => Push(screenRect, Vector2.zero);
        /// <summary>The content is moved by the scroll offset.</summary>
        public static void Push(Rect screenRect, Vector2 scrollOffset) =>
            Push(Event.current, Event.current.type, screenRect, scrollOffset, Vector2.zero, false);
        public static void Push(Event evt, EventType type, Rect screenRect, Vector2 scrollOffset,
                                Vector2 renderOffset, bool resetOffset) =>
            INTERNAL_CALL_Push(evt, type, ref screenRect, ref scrollOffset, ref renderOffset, resetOffset);
        public static void Pop(Event evt, EventType type) => INTERNAL_CALL_Pop(evt, type);
        public static void Reapply(Event evt, EventType type) => INTERNAL_CALL_Reapply(evt, type);

        /// <summary>Converts from the innermost rectangle's space to screen space.</summary>
        public static Vector2 Unclip(Vector2 pos) => INTERNAL_CALL_Unclip(ref pos);
        public static Rect Unclip(Rect rect) => INTERNAL_CALL_UnclipRect(ref rect);
        /// <summary>Converts from screen space to the innermost rectangle's space.</summary>
        public static Vector2 Clip(Vector2 absolutePos) => INTERNAL_CALL_Clip(ref absolutePos);
        public static Rect Clip(Rect absoluteRect) => INTERNAL_CALL_ClipRect(ref absoluteRect);

        public static Matrix4x4 GetMatrix() => INTERNAL_CALL_GetMatrix();
        /// <summary>Whether the matrix leaves nothing to see.</summary>
        internal static bool isFlat {
            get {
                Matrix4x4 inverse;
                return !Matrix4x4.Invert(GetMatrix(), out inverse);
            }
        }
        public static void SetMatrix(Event evt, EventType type, Matrix4x4 m) =>
            INTERNAL_CALL_SetMatrix(evt, type, ref m);

        public static void SetGUIClipRect(Rect r) => INTERNAL_CALL_SetGUIClipRect(ref r);
        public static void SetAbsoluteGUIScroll(Vector2 scroll) =>
            INTERNAL_CALL_SetAbsoluteGUIScroll(ref scroll);
        public static void SetAbsoluteMousePosition(Vector2 pos) =>
            INTERNAL_CALL_SetAbsoluteMousePosition(ref pos);
        public static Vector2 GetAbsoluteMousePosition() => INTERNAL_CALL_GetAbsoluteMousePosition();

        /// <summary>Starts a GUI call with the whole screen.</summary>
        public static void Begin(Event evt, EventType type) => INTERNAL_CALL_Begin(evt, type);
        /// <summary>Ends a GUI call, and reports an error if rectangles were left open.</summary>
        public static void End(EventType type) => INTERNAL_CALL_End(type);
        public static void EndThroughException() => INTERNAL_CALL_EndThroughException();

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Push(Event evt, EventType type, ref Rect screenRect,
                                                      ref Vector2 scrollOffset, ref Vector2 renderOffset,
                                                      bool resetOffset);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Pop(Event evt, EventType type);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Reapply(Event evt, EventType type);
        [MethodImpl(InternalCall)]
        private static extern Vector2 INTERNAL_CALL_Unclip(ref Vector2 pos);
        [MethodImpl(InternalCall)]
        private static extern Rect INTERNAL_CALL_UnclipRect(ref Rect rect);
        [MethodImpl(InternalCall)]
        private static extern Vector2 INTERNAL_CALL_Clip(ref Vector2 absolutePos);
        [MethodImpl(InternalCall)]
        private static extern Rect INTERNAL_CALL_ClipRect(ref Rect absoluteRect);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_GetMatrix();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetMatrix(Event evt, EventType type, ref Matrix4x4 m);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetGUIClipRect(ref Rect r);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetAbsoluteGUIScroll(ref Vector2 scroll);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetAbsoluteMousePosition(ref Vector2 pos);
        [MethodImpl(InternalCall)]
        private static extern Vector2 INTERNAL_CALL_GetAbsoluteMousePosition();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Begin(Event evt, EventType type);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_End(EventType type);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_EndThroughException();
    }
}
