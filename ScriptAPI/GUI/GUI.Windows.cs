using System;
using System.Collections.Generic;

namespace OrvelEngine {
    // Windows: a script declares them in every event, and they run outside its own GUI code.
    public static partial class GUI {
        internal const int NoWindow = -1;
        private const int FrontDepth = -1;
        private const int BackDepth = 10000;
        private const float LargerThanAnyWindow = 10000;

        internal static int focusedWindowId { get; private set; } = NoWindow;

        /// <summary>
        /// A window whose function draws its content, relative to the window's top left corner. Returns its
        /// rectangle, which the user may have moved: pass that in the next call. A new window opens behind the others
        /// until BringWindowToFront. All scripts share the IDs: of two windows with the same one only one shows.
        /// </summary>
        public static Rect Window(int id, Rect clientRect, WindowCallback func, string text) =>
            Window(id, clientRect, func, ControlContent.SharedText(text), skin.window);
        public static Rect Window(int id, Rect clientRect, WindowCallback func, Texture image) =>
            Window(id, clientRect, func, ControlContent.SharedImage(image), skin.window);
        public static Rect Window(int id, Rect clientRect, WindowCallback func, ControlContent content) =>
            Window(id, clientRect, func, content, skin.window);
        public static Rect Window(int id, Rect clientRect, WindowCallback func, string text,
                                  GUIStyle style) =>
            Window(id, clientRect, func, ControlContent.SharedText(text), style);
        public static Rect Window(int id, Rect clientRect, WindowCallback func, Texture image,
                                  GUIStyle style) =>
            Window(id, clientRect, func, ControlContent.SharedImage(image), style);
        public static Rect Window(int id, Rect clientRect, WindowCallback func, ControlContent content,
                                  GUIStyle style) =>
            DeclareWindow(id, clientRect, func, content, style);

        private static Rect DeclareWindow(int id, Rect clientRect, WindowCallback func, ControlContent title,
                                          GUIStyle style) {
            GUIUtility.RequireGuiCall();
            // An error in the drawing would end that of all windows, and name no script.
            if (style == null)
                throw new ArgumentNullException("style");
            GUIWindowRecord window;
            if (!GUIWindowRecord.windows.TryGetValue(id, out window)) {
                window = new GUIWindowRecord(id);
                GUIWindowRecord.windows[id] = window;
                MoveWindow(window, BackDepth);
            }
            if (!window.moved)
                window.rect = window.sizedByLayout
                    ? new Rect(clientRect.x, clientRect.y, window.rect.width, window.rect.height)
                    : clientRect;
            window.moved = false;
            window.title.text = title.text;
            window.title.image = title.image;
            window.title.tooltip = title.tooltip;
            window.style = style;
            window.windowFunction = func;
            window.declared = true;
            window.KeepGUIState();
            return window.rect;
        }

        /// <summary>Called in a window's function, lets the user move the window by any part of it.</summary>
        public static void DragWindow() => DragWindow(new Rect(0, 0, LargerThanAnyWindow, LargerThanAnyWindow));
        /// <summary>Lets the user move the window by that part of it.</summary>
        public static void DragWindow(Rect position) {
            GUIUtility.RequireGuiCall();
            GUIWindowRecord window = GUIWindowRecord.current;
            if (window == null)
                Debug.LogAsError("DragWindow can only be called in the function of a window.");
            int id = GUIUtility.AllocateControlId(FocusKind.NonInteractive);
            if (window == null)
                return;

            var state = (WindowDragState)GUIUtility.ControlState(typeof(WindowDragState), id);
            Event evt = Event.current;
            EventType type = evt.GetTypeForControl(id);
            if (type == EventType.MouseDown && GUIUtility.capturedControl == 0 &&
                position.Contains(evt.mousePosition)) {
                GUIUtility.capturedControl = id;
                evt.Use();
                state.grabOffset = GUIClip.GetAbsoluteMousePosition() -
                                   (Vector2)window.matrix.TransformPoint(
                                       new Vector3(window.rect.x, window.rect.y, 0));
            }
            if (GUIUtility.capturedControl != id)
                return;
            if (type == EventType.MouseUp) {
                GUIUtility.capturedControl = 0;
                evt.Use();
            } else if (type == EventType.MouseDrag) {
                Vector2 corner = window.matrix.inverse.TransformPoint(GUIClip.GetAbsoluteMousePosition() -
                                                                      state.grabOffset);
                window.rect = new Rect(corner.x, corner.y, window.rect.width, window.rect.height);
                window.moved = true;
                evt.Use();
            }
        }

        public static void BringWindowToFront(int id) => SetWindowDepth(id, FrontDepth);
        public static void BringWindowToBack(int id) => SetWindowDepth(id, BackDepth);
        private static void SetWindowDepth(int id, int depth) {
            GUIUtility.RequireGuiCall();
            GUIWindowRecord window = GUIWindowRecord.Get(id);
            if (window != null)
                MoveWindow(window, depth);
        }

        // Numbers the windows anew, because two at the same depth would have no order.
        private static void MoveWindow(GUIWindowRecord window, int depth) {
            window.depth = depth;
            List<GUIWindowRecord> sorted = SortedWindows();
            for (int i = 0; i < sorted.Count; ++i)
                sorted[i].depth = i;
        }

        public static void FocusWindow(int id) {
            GUIUtility.RequireGuiCall();
            focusedWindowId = id;
        }
        public static void UnfocusWindow() => FocusWindow(NoWindow);

        // The engine calls this for every event before the scripts, so that the target window gets input
        // first.
        internal static void BeginWindows(Event evt, int skinMode, int unused) {
            GUIUtility.BeginGUI(evt, skinMode, 0, true);
            try {
                Matrix4x4 savedMatrix = matrix;
                if (evt.type == EventType.Layout) {
                    foreach (GUIWindowRecord window in GUIWindowRecord.windows.Values)
                        window.declared = window.laidOut = window.sizedByLayout = false;
                } else if (evt.type == EventType.Ignore) {
                    // What has been typed may be for a field in any window.
                    SortedWindows().ForEach(GiveInputTo);
                    matrix = savedMatrix;
                } else if (evt.type != EventType.Repaint) {
                    GiveInputTo(FindWindowFor(evt));
                    matrix = savedMatrix;
                }
            } finally {
                GUIUtility.LeaveGUI();
            }
        }

        private static GUIWindowRecord FindWindowFor(Event evt) {
            switch (evt.type) {
                case EventType.MouseDown:
                    return evt.isBetweenFingers ? FindWindowUnderMouse() : FocusWindowUnderMouse();
                case EventType.MouseUp:
                case EventType.MouseDrag:
                    return GUIUtility.capturedControl == 0 ? FindWindowUnderMouse() : FindFocusedWindow();
                default:
                    return FindFocusedWindow();
            }
        }

        private static void GiveInputTo(GUIWindowRecord window) {
            if (window != null) {
                window.ApplyGUIState();
                window.RunFunction();
                GUIUtility.SetDidGUIWindowsEatLastEvent(true);
                // A press must not reach the controls behind the window.
                if (Event.current.rawType == EventType.MouseDown && window.style != GUIStyle.none)
                    Event.current.Use();
            }
            GUIUtility.HandleTabKeyInWindow();
        }

        private static GUIWindowRecord FindFocusedWindow() {
            GUIWindowRecord window;
            GUIWindowRecord.windows.TryGetValue(focusedWindowId, out window);
            return window;
        }

        // Also brings the window to the front.
        private static GUIWindowRecord FocusWindowUnderMouse() {
            GUIWindowRecord window = FindWindowUnderMouse();
            focusedWindowId = window == null ? NoWindow : window.id;
            if (window != null)
                MoveWindow(window, FrontDepth);
            return window;
        }

        // Leaves GUI.matrix set to that of the last window tested.
        private static GUIWindowRecord FindWindowUnderMouse() {
            foreach (GUIWindowRecord window in SortedWindows()) {
                matrix = window.matrix;
                if (window.rect.Contains(Event.current.mousePosition))
                    return window;
            }
            return null;
        }

        // Sorted from front to back.
        private static List<GUIWindowRecord> SortedWindows() {
            var sorted = new List<GUIWindowRecord>(GUIWindowRecord.windows.Values);
            sorted.Sort((a, b) => a.depth - b.depth);
            return sorted;
        }

        /// <summary>Lays out or draws the windows that scripts have declared.</summary>
        internal static void EndWindows() {
            ResetState();
            if (Event.current.type == EventType.Layout)
                LayOutWindows();
            else if (Event.current.type == EventType.Repaint)
                DrawWindows();
        }

        private static void LayOutWindows() {
            // The function of one window may declare another.
            while (LayOutWaitingWindows()) {}
            foreach (GUIWindowRecord window in SortedWindows()) {
                if (!window.declared)
                    GUIWindowRecord.windows.Remove(window.id);
            }
        }

        private static bool LayOutWaitingWindows() {
            bool isAnyWaiting = false;
            foreach (GUIWindowRecord window in SortedWindows()) {
                if (!window.declared || window.laidOut)
                    continue;
                isAnyWaiting = true;
                window.laidOut = true;
                LayOut(window);
            }
            return isAnyWaiting;
        }

        private static void LayOut(GUIWindowRecord window) {
            LayoutHint[] size = { AutoLayoutGUI.HintFixedWidth(window.rect.width),
                                  AutoLayoutGUI.HintFixedHeight(window.rect.height) };
            LayoutEngine.BeginWindowLayout(window.id, window.style, size);
            window.ApplyGUIState();
            window.RunFunction();
            LayoutEngine.RunLayoutPass();
        }

        private static void DrawWindows() {
            List<GUIWindowRecord> windows = SortedWindows();
            windows.Reverse();
            foreach (GUIWindowRecord window in windows) {
                window.ApplyGUIState();
                bool isMouseOver = window.rect.Contains(Event.current.mousePosition);
                if (window.style != GUIStyle.none)
                    window.style.Draw(window.rect, window.title, GUIUtility.IsTouched(window.rect, window.id),
                                      false, focusedWindowId == window.id, false);
                if (isMouseOver)
                    GUIUtility.mouseConsumed = true;
                window.RunFunction();
            }
        }
    }
}
