namespace OrvelEngine {
    // Toolbars and selection grids: buttons of which one is selected.
    public static partial class GUI {
        private static readonly int buttonGridHint = "ButtonGrid".GetHashCode();

        /// <summary>
        /// A row of buttons; returns the index of the selected one. The first, middle and last buttons use
        /// the skin's styles "buttonleft", "buttonmid" and "buttonright" if it has them.
        /// </summary>
        public static int Toolbar(Rect position, int selected, string[] texts) =>
            Toolbar(position, selected, ControlContent.FromTexts(texts), skin.button);
        public static int Toolbar(Rect position, int selected, Texture[] images) =>
            Toolbar(position, selected, ControlContent.FromImages(images), skin.button);
        public static int Toolbar(Rect position, int selected, ControlContent[] contents) =>
            Toolbar(position, selected, contents, skin.button);
        public static int Toolbar(Rect position, int selected, string[] texts, GUIStyle style) =>
            Toolbar(position, selected, ControlContent.FromTexts(texts), style);
        public static int Toolbar(Rect position, int selected, Texture[] images, GUIStyle style) =>
            Toolbar(position, selected, ControlContent.FromImages(images), style);
        public static int Toolbar(Rect position, int selected, ControlContent[] contents, GUIStyle style) {
            GUIUtility.RequireGuiCall();
            if (style == null)
                style = skin.button;
            GUIStyle middle = skin.FindStyle(style.name + "mid") ?? style;
            GUIStyle first = skin.FindStyle(style.name + "left") ?? middle;
            GUIStyle last = skin.FindStyle(style.name + "right") ?? middle;
            int count = contents.Length;
            return RunButtonGrid(position, selected, contents,
                                 new ButtonGrid(count, count, style, first, middle, last));
        }

        /// <summary>Buttons in rows of xCount; returns the index of the selected one.</summary>
        public static int SelectionGrid(Rect position, int selected, string[] texts, int xCount) =>
            SelectionGrid(position, selected, ControlContent.FromTexts(texts), xCount, null);
        public static int SelectionGrid(Rect position, int selected, Texture[] images, int xCount) =>
            SelectionGrid(position, selected, ControlContent.FromImages(images), xCount, null);
        public static int SelectionGrid(Rect position, int selected, ControlContent[] contents, int xCount) =>
            SelectionGrid(position, selected, contents, xCount, null);
        public static int SelectionGrid(Rect position, int selected, string[] texts, int xCount,
                                        GUIStyle style) =>
            SelectionGrid(position, selected, ControlContent.FromTexts(texts), xCount, style);
        public static int SelectionGrid(Rect position, int selected, Texture[] images, int xCount,
                                        GUIStyle style) =>
            SelectionGrid(position, selected, ControlContent.FromImages(images), xCount, style);
        public static int SelectionGrid(Rect position, int selected, ControlContent[] contents, int xCount,
                                        GUIStyle style) {
            GUIUtility.RequireGuiCall();
            if (style == null)
                style = skin.button;
            return RunButtonGrid(position, selected, contents,
                                 new ButtonGrid(contents.Length, xCount, style, style, style, style));
        }

        private static int RunButtonGrid(Rect position, int selected, ControlContent[] contents,
                                         ButtonGrid grid) {
            if (contents.Length == 0)
                return selected;
            int id = GUIUtility.AllocateControlId(buttonGridHint, FocusKind.MouseOnly);
            Event evt = Event.current;
            switch (evt.GetTypeForControl(id)) {
                case EventType.MouseDown:
                    if (position.Contains(evt.mousePosition) &&
                        ButtonGrid.CellNearest(grid.CellRects(position), evt.mousePosition) != -1) {
                        GUIUtility.capturedControl = id;
                        evt.Use();
                    }
                    return selected;
                case EventType.MouseUp:
                    if (GUIUtility.capturedControl != id)
                        return selected;
                    GUIUtility.capturedControl = 0;
                    evt.Use();
                    changed = true;
                    return ButtonGrid.CellNearest(grid.CellRects(position), evt.mousePosition);
                case EventType.Repaint:
                    DrawButtonGrid(position, selected, contents, grid, id);
                    return selected;
                default:
                    return selected;
            }
        }

        private static void DrawButtonGrid(Rect position, int selected, ControlContent[] contents,
                                           ButtonGrid grid, int id) {
            GUIClip.Push(position);
            var area = new Rect(0, 0, position.width, position.height);
            Rect[] cells = grid.CellRects(area);
            Vector2 mouse = Event.current.mousePosition;
            int captured = GUIUtility.capturedControl;
            bool isHeld = captured == id;
            int over = isHeld ? ButtonGrid.CellNearest(cells, mouse) : ButtonGrid.CellUnder(cells, mouse);
            if (area.Contains(mouse))
                GUIUtility.mouseConsumed = true;

            bool canHover = isHeld || captured == 0 && GUIClip.enabled && GUIUtility.IsTouched(area);
            for (int i = 0; i < cells.Length; ++i) {
                if (i != selected)
                    grid.StyleOf(i).Draw(cells[i], contents[i], i == over && canHover, isHeld && enabled,
                                         false, false);
            }
            // The selected button is drawn last, because its edges may overlap its neighbours.
            if (selected >= 0 && selected < cells.Length)
                grid.StyleOf(selected).Draw(cells[selected], contents[selected], selected == over && isHeld,
                                            isHeld, true, false);
            GUIClip.Pop(Event.current, Event.current.type);
        }
    }
}
