using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    // Drawing and measuring. Both lay the content out alike.
    public partial class GUIStyle {
        // Only the focused window shows which of its controls has the keyboard focus.
        internal static bool showKeyboardFocus = true;

        public void Draw(Rect position, bool isHover, bool isActive, bool on, bool hasKeyboardFocus) =>
            Draw(position, null, null, isHover, isActive, on, hasKeyboardFocus);
        public void Draw(Rect position, string text, bool isHover, bool isActive, bool on,
                         bool hasKeyboardFocus) =>
            Draw(position, text, null, isHover, isActive, on, hasKeyboardFocus);
        public void Draw(Rect position, Texture image, bool isHover, bool isActive, bool on,
                         bool hasKeyboardFocus) =>
            Draw(position, null, image, isHover, isActive, on, hasKeyboardFocus);
        public void Draw(Rect position, ControlContent content, bool isHover, bool isActive, bool on,
                         bool hasKeyboardFocus) =>
            Draw(position, content.text, content.image, isHover, isActive, on, hasKeyboardFocus);
        public void Draw(Rect position, ControlContent content, int controlID) =>
            Draw(position, content, controlID, false);

        /// <summary>
        /// Picks the state from the mouse position, the captured control and the keyboard focus.
        /// </summary>
        public void Draw(Rect position, ControlContent content, int controlID, bool on) {
            int captured = GUIUtility.capturedControl;
            bool contains = position.Contains(Event.current.mousePosition);
            bool isMouseOver = contains && GUIClip.enabled;
            if (isMouseOver)
                GUIUtility.mouseConsumed = true;
            bool isHover = captured == controlID || captured == 0 && GUIUtility.IsTouched(position);
            Draw(position, content, isMouseOver && isHover,
                 contains && captured == controlID && GUI.enabled, on,
                 GUIUtility.focusedControl == controlID && GUI.enabled && showKeyboardFocus);
        }

        /// <summary>
        /// Also draws the selection between two character indices, or the blinking cursor if they are equal.
        /// </summary>
        public void DrawWithTextSelection(Rect position, ControlContent content, int controlID,
                                          int firstSelectedCharacter, int lastSelectedCharacter) {
            GUISettings settings = GUI.skin.settings;
            Color cursorColor = IsCursorVisible(settings.cursorFlashSpeed) ? settings.cursorColor
                                                                           : Color.transparent;
            Color selectionColor = settings.selectionColor;
            INTERNAL_CALL_Internal_DrawWithTextSelection(
                nativeCache, ref position, content.text, content.image,
                position.Contains(Event.current.mousePosition), GUIUtility.capturedControl == controlID,
                false, GUIUtility.focusedControl == controlID && showKeyboardFocus, firstSelectedCharacter,
                lastSelectedCharacter, ref cursorColor, ref selectionColor);
        }

        // The cursor is visible in the first half of every period since the last press.
        private static bool IsCursorVisible(float period) {
            if (period == 0)
                return true;
            double elapsed = (double)Time.realtimeSinceStartup - Internal_GetCursorFlashOffset();
            return elapsed % period / period < 0.5;
        }

        /// <summary>Returns the position of the cursor before a character of the text.</summary>
        public Vector2 GetCursorPixelPosition(Rect position, ControlContent content, int cursorStringIndex) {
            Vector2 point;
            INTERNAL_CALL_Internal_GetCursorPixelPosition(nativeCache, ref position, content.text,
                                                          content.image, cursorStringIndex, out point);
            return point;
        }

        /// <summary>Returns the character index that is nearest to a point.</summary>
        public int GetCursorStringIndex(Rect position, ControlContent content, Vector2 cursorPixelPosition) =>
            INTERNAL_CALL_Internal_GetCursorStringIndex(nativeCache, ref position, content.text,
                                                        content.image, ref cursorPixelPosition);

        /// <summary>The size of an element that shows the content without a line break.</summary>
        public Vector2 CalcSize(ControlContent content) {
            Vector2 size;
            INTERNAL_CALL_Internal_CalcSize(nativeCache, content.text, content.image, out size);
            return size;
        }

        /// <summary>The size of an element whose content has the given size.</summary>
        public Vector2 CalcScreenSize(Vector2 contentSize) =>
            new Vector2(fixedWidth != 0 ? fixedWidth : PaddedSize(contentSize.x, padding.horizontal),
                        fixedHeight != 0 ? fixedHeight : PaddedSize(contentSize.y, padding.vertical));

        private static float PaddedSize(float size, int room) => Mathf.Ceil((float)((double)size + room));

        /// <summary>The height of an element of that width.</summary>
        public float CalcHeight(ControlContent content, float width) =>
            INTERNAL_CALL_Internal_CalcHeight(nativeCache, content.text, content.image, width);

        /// <summary>
        /// The smallest useful width, and the width at which the content needs no wrapping.
        /// </summary>
        public void CalcMinMaxWidth(ControlContent content, out float minWidth, out float maxWidth) =>
            INTERNAL_CALL_Internal_CalcMinMaxWidth(nativeCache, content.text, content.image, out minWidth,
                                                   out maxWidth);

        public bool isHeightDependantOnWidth =>
            fixedHeight == 0 && wordWrap && imagePosition != ImagePosition.ImageOnly;

        /// <summary>The height of one line of text.</summary>
        public float lineHeight => Mathf.Round(INTERNAL_CALL_Internal_GetLineHeight(nativeCache));

        /// <summary>Sets the font of styles that have none; null selects the built-in font.</summary>
        public static void SetDefaultFont(Font font) => INTERNAL_CALL_SetDefaultFont(font);
        public static float Internal_GetCursorFlashOffset() => INTERNAL_CALL_Internal_GetCursorFlashOffset();

        private void Draw(Rect position, string text, Texture image, bool isHover, bool isActive, bool on,
                          bool hasKeyboardFocus) =>
            INTERNAL_CALL_Internal_Draw(nativeCache, ref position, text, image, isHover, isActive, on,
                                        hasKeyboardFocus);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_Draw(
            IntPtr cache, ref Rect position, string text, Texture image, bool isHover, bool isActive, bool on,
            bool hasKeyboardFocus);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_DrawWithTextSelection(
            IntPtr cache, ref Rect position, string text, Texture image, bool isHover, bool isActive, bool on,
            bool hasKeyboardFocus, int first, int last, ref Color cursorColor, ref Color selectionColor);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_GetCursorPixelPosition(
            IntPtr cache, ref Rect position, string text, Texture image, int index, out Vector2 point);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_Internal_GetCursorStringIndex(
            IntPtr cache, ref Rect position, string text, Texture image, ref Vector2 point);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CalcSize(IntPtr cache, string text, Texture image,
                                                                   out Vector2 size);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Internal_CalcHeight(IntPtr cache, string text,
                                                                      Texture image, float width);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CalcMinMaxWidth(
            IntPtr cache, string text, Texture image, out float minWidth, out float maxWidth);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Internal_GetLineHeight(IntPtr cache);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetDefaultFont(Font font);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_Internal_GetCursorFlashOffset();
    }
}
