namespace OrvelEngine {
    /// <summary>A control whose text takes more lines the narrower it is.</summary>
    internal class WrappedContentLayoutItem : LayoutItem {
        private readonly ControlContent content;
        // Scripts change a style or the skin's font for one control, and change it back before the layout pass.
        private readonly GUIStyle styleAtCall;
        private readonly Font fontAtCall;
        // 0 where the script leaves the height open.
        private readonly float userMinHeight, userMaxHeight;

        public WrappedContentLayoutItem(GUIStyle style, ControlContent content, LayoutHint[] options)
            : base(0, 0, 0, 0, style, options) {
            // The caller may have passed a shared content.
            this.content = new ControlContent(content);
            styleAtCall = style.Snapshot();
            fontAtCall = GUI.skin.font;
            userMinHeight = minHeight;
            userMaxHeight = maxHeight;
            if (minWidth != 0 && maxWidth != 0)
                return;
            float min, max;
            style.CalcMinMaxWidth(content, out min, out max);
            if (minWidth == 0)
                minWidth = min;
            if (maxWidth == 0)
                maxWidth = max;
        }

        public override void CalcHeight() {
            if (userMinHeight != 0 && userMaxHeight != 0)
                return;
            GUIStyle.SetDefaultFont(fontAtCall);
            float height = styleAtCall.CalcHeight(content, rect.width);
            minHeight = userMinHeight != 0 ? userMinHeight : height;
            maxHeight = userMaxHeight != 0 ? userMaxHeight : height;
        }
    }
}
