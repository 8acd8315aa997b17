namespace OrvelEngine {
    /// <summary>
    /// The controls of GUI without rectangles: they are laid out in rows, columns and areas. Make the same
    /// calls in every event of a frame. A control's size follows from its content and style; hints override
    /// it.
    /// </summary>
    public static partial class AutoLayoutGUI {
        public static void Label(string text, params LayoutHint[] options) =>
            Label(ControlContent.SharedText(text), GUI.skin.label, options);
        public static void Label(Texture image, params LayoutHint[] options) =>
            Label(ControlContent.SharedImage(image), GUI.skin.label, options);
        public static void Label(ControlContent content, params LayoutHint[] options) =>
            Label(content, GUI.skin.label, options);
        public static void Label(string text, GUIStyle style, params LayoutHint[] options) =>
            Label(ControlContent.SharedText(text), style, options);
        public static void Label(Texture image, GUIStyle style, params LayoutHint[] options) =>
            Label(ControlContent.SharedImage(image), style, options);
        public static void Label(ControlContent content, GUIStyle style, params LayoutHint[] options) =>
            GUI.Label(LayoutEngine.ReserveRect(content, style, options), content, style);

        public static void Box(string text, params LayoutHint[] options) =>
            Box(ControlContent.SharedText(text), GUI.skin.box, options);
        public static void Box(Texture image, params LayoutHint[] options) =>
            Box(ControlContent.SharedImage(image), GUI.skin.box, options);
        public static void Box(ControlContent content, params LayoutHint[] options) =>
            Box(content, GUI.skin.box, options);
        public static void Box(string text, GUIStyle style, params LayoutHint[] options) =>
            Box(ControlContent.SharedText(text), style, options);
        public static void Box(Texture image, GUIStyle style, params LayoutHint[] options) =>
            Box(ControlContent.SharedImage(image), style, options);
        public static void Box(ControlContent content, GUIStyle style, params LayoutHint[] options) =>
            GUI.Box(LayoutEngine.ReserveRect(content, style, options), content, style);

        public static bool Button(string text, params LayoutHint[] options) =>
            Button(ControlContent.SharedText(text), GUI.skin.button, options);
        public static bool Button(Texture image, params LayoutHint[] options) =>
            Button(ControlContent.SharedImage(image), GUI.skin.button, options);
        public static bool Button(ControlContent content, params LayoutHint[] options) =>
            Button(content, GUI.skin.button, options);
        public static bool Button(string text, GUIStyle style, params LayoutHint[] options) =>
            Button(ControlContent.SharedText(text), style, options);
        public static bool Button(Texture image, GUIStyle style, params LayoutHint[] options) =>
            Button(ControlContent.SharedImage(image), style, options);
        public static bool Button(ControlContent content, GUIStyle style, params LayoutHint[] options) =>
            GUI.Button(LayoutEngine.ReserveRect(content, style, options), content, style);

        public static bool RepeatButton(string text, params LayoutHint[] options) =>
            RepeatButton(ControlContent.SharedText(text), GUI.skin.button, options);
        public static bool RepeatButton(Texture image, params LayoutHint[] options) =>
            RepeatButton(ControlContent.SharedImage(image), GUI.skin.button, options);
        public static bool RepeatButton(ControlContent content, params LayoutHint[] options) =>
            RepeatButton(content, GUI.skin.button, options);
        public static bool RepeatButton(string text, GUIStyle style, params LayoutHint[] options) =>
            RepeatButton(ControlContent.SharedText(text), style, options);
        public static bool RepeatButton(Texture image, GUIStyle style, params LayoutHint[] options) =>
            RepeatButton(ControlContent.SharedImage(image), style, options);
        public static bool RepeatButton(ControlContent content, GUIStyle style,
                                        params LayoutHint[] options) =>
            GUI.RepeatButton(LayoutEngine.ReserveRect(content, style, options), content, style);

        public static bool Toggle(bool value, string text, params LayoutHint[] options) =>
            Toggle(value, ControlContent.SharedText(text), GUI.skin.toggle, options);
        public static bool Toggle(bool value, Texture image, params LayoutHint[] options) =>
            Toggle(value, ControlContent.SharedImage(image), GUI.skin.toggle, options);
        public static bool Toggle(bool value, ControlContent content, params LayoutHint[] options) =>
            Toggle(value, content, GUI.skin.toggle, options);
        public static bool Toggle(bool value, string text, GUIStyle style, params LayoutHint[] options) =>
            Toggle(value, ControlContent.SharedText(text), style, options);
        public static bool Toggle(bool value, Texture image, GUIStyle style, params LayoutHint[] options) =>
            Toggle(value, ControlContent.SharedImage(image), style, options);
        public static bool Toggle(bool value, ControlContent content, GUIStyle style,
                                  params LayoutHint[] options) =>
            GUI.Toggle(LayoutEngine.ReserveRect(content, style, options), value, content, style);

        public static string TextField(string text, params LayoutHint[] options) =>
            TextField(text, GUI.NoLimit, GUI.skin.textField, options);
        public static string TextField(string text, int maxLength, params LayoutHint[] options) =>
            TextField(text, maxLength, GUI.skin.textField, options);
        public static string TextField(string text, GUIStyle style, params LayoutHint[] options) =>
            TextField(text, GUI.NoLimit, style, options);
        public static string TextField(string text, int maxLength, GUIStyle style,
                                       params LayoutHint[] options) =>
            TextField(text, maxLength, false, style, options);

        public static string TextArea(string text, params LayoutHint[] options) =>
            TextArea(text, GUI.NoLimit, GUI.skin.textArea, options);
        public static string TextArea(string text, int maxLength, params LayoutHint[] options) =>
            TextArea(text, maxLength, GUI.skin.textArea, options);
        public static string TextArea(string text, GUIStyle style, params LayoutHint[] options) =>
            TextArea(text, GUI.NoLimit, style, options);
        public static string TextArea(string text, int maxLength, GUIStyle style,
                                      params LayoutHint[] options) =>
            TextField(text, maxLength, true, style, options);

        private static string TextField(string text, int maxLength, bool multiline, GUIStyle style,
                                        LayoutHint[] options) {
            ControlContent content = ControlContent.SharedText(text);
            Rect position = LayoutEngine.ReserveRect(content, style, options);
            int id = GUIUtility.AllocateControlId(FocusKind.KeyboardFocusable);
            GUI.HandleTextField(position, id, content, multiline, maxLength, style);
            return content.text;
        }

        public static string PasswordField(string password, char maskChar, params LayoutHint[] options) =>
            PasswordField(password, maskChar, GUI.NoLimit, GUI.skin.textField, options);
        public static string PasswordField(string password, char maskChar, int maxLength,
                                           params LayoutHint[] options) =>
            PasswordField(password, maskChar, maxLength, GUI.skin.textField, options);
        public static string PasswordField(string password, char maskChar, GUIStyle style,
                                           params LayoutHint[] options) =>
            PasswordField(password, maskChar, GUI.NoLimit, style, options);
        public static string PasswordField(string password, char maskChar, int maxLength, GUIStyle style,
                                           params LayoutHint[] options) {
            ControlContent content = ControlContent.SharedText(GUI.PasswordDisplayText(password, maskChar));
            Rect position = LayoutEngine.ReserveRect(content, style, options);
            return GUI.PasswordField(position, password, maskChar, maxLength, style);
        }

        public static int Toolbar(int selected, string[] texts, params LayoutHint[] options) =>
            Toolbar(selected, ControlContent.FromTexts(texts), GUI.skin.button, options);
        public static int Toolbar(int selected, Texture[] images, params LayoutHint[] options) =>
            Toolbar(selected, ControlContent.FromImages(images), GUI.skin.button, options);
        public static int Toolbar(int selected, ControlContent[] contents, params LayoutHint[] options) =>
            Toolbar(selected, contents, GUI.skin.button, options);
        public static int Toolbar(int selected, string[] texts, GUIStyle style,
                                  params LayoutHint[] options) =>
            Toolbar(selected, ControlContent.FromTexts(texts), style, options);
        public static int Toolbar(int selected, Texture[] images, GUIStyle style,
                                  params LayoutHint[] options) =>
            Toolbar(selected, ControlContent.FromImages(images), style, options);
        /// <summary>All buttons get the width that the first one needs.</summary>
        public static int Toolbar(int selected, ControlContent[] contents, GUIStyle style,
                                  params LayoutHint[] options) {
            Vector2 size = contents.Length == 0 ? Vector2.zero : style.CalcSize(contents[0]);
            Rect position = LayoutEngine.ReserveRect(size.x * contents.Length, size.y, style, options);
            return GUI.Toolbar(position, selected, contents, style);
        }

        public static int SelectionGrid(int selected, string[] texts, int xCount,
                                        params LayoutHint[] options) =>
            SelectionGrid(selected, ControlContent.FromTexts(texts), xCount, GUI.skin.button, options);
        public static int SelectionGrid(int selected, Texture[] images, int xCount,
                                        params LayoutHint[] options) =>
            SelectionGrid(selected, ControlContent.FromImages(images), xCount, GUI.skin.button, options);
        public static int SelectionGrid(int selected, ControlContent[] contents, int xCount,
                                        params LayoutHint[] options) =>
            SelectionGrid(selected, contents, xCount, GUI.skin.button, options);
        public static int SelectionGrid(int selected, string[] texts, int xCount, GUIStyle style,
                                        params LayoutHint[] options) =>
            SelectionGrid(selected, ControlContent.FromTexts(texts), xCount, style, options);
        public static int SelectionGrid(int selected, Texture[] images, int xCount, GUIStyle style,
                                        params LayoutHint[] options) =>
            SelectionGrid(selected, ControlContent.FromImages(images), xCount, style, options);
        public static int SelectionGrid(int selected, ControlContent[] contents, int xCount, GUIStyle style,
                                        params LayoutHint[] options) {
            Rect position = LayoutEngine.ReserveGridRect(contents, xCount, style, options);
            return GUI.SelectionGrid(position, selected, contents, xCount, style);
        }

        public static float HorizontalSlider(float value, float leftValue, float rightValue,
                                             params LayoutHint[] options) =>
            HorizontalSlider(value, leftValue, rightValue, GUI.skin.horizontalSlider,
                             GUI.skin.horizontalSliderThumb, options);
        public static float HorizontalSlider(float value, float leftValue, float rightValue, GUIStyle slider,
                                             GUIStyle thumb, params LayoutHint[] options) =>
            GUI.HorizontalSlider(Reserve(HorizontalSample, slider, options), value, leftValue, rightValue,
                                 slider, thumb);
        public static float VerticalSlider(float value, float topValue, float bottomValue,
                                           params LayoutHint[] options) =>
            VerticalSlider(value, topValue, bottomValue, GUI.skin.verticalSlider,
                           GUI.skin.verticalSliderThumb, options);
        public static float VerticalSlider(float value, float topValue, float bottomValue, GUIStyle slider,
                                           GUIStyle thumb, params LayoutHint[] options) =>
            GUI.VerticalSlider(Reserve(VerticalSample, slider, options), value, topValue, bottomValue, slider,
                               thumb);

        public static float HorizontalScrollbar(float value, float size, float leftValue, float rightValue,
                                                params LayoutHint[] options) =>
            HorizontalScrollbar(value, size, leftValue, rightValue, GUI.skin.horizontalScrollbar, options);
        public static float HorizontalScrollbar(float value, float size, float leftValue, float rightValue,
                                                GUIStyle style, params LayoutHint[] options) =>
            GUI.HorizontalScrollbar(Reserve(HorizontalSample, style, options), value, size, leftValue,
                                    rightValue, style);
        public static float VerticalScrollbar(float value, float size, float topValue, float bottomValue,
                                              params LayoutHint[] options) =>
            VerticalScrollbar(value, size, topValue, bottomValue, GUI.skin.verticalScrollbar, options);
        public static float VerticalScrollbar(float value, float size, float topValue, float bottomValue,
                                              GUIStyle style, params LayoutHint[] options) =>
            GUI.VerticalScrollbar(Reserve(VerticalSample, style, options), value, size, topValue, bottomValue,
                                  style);

        // Sliders show no text; they are measured as if they showed this.
        private const string HorizontalSample = "mmmm";
        private const string VerticalSample = "\n\n\n\n";

        private static Rect Reserve(string sample, GUIStyle style, LayoutHint[] options) =>
            LayoutEngine.ReserveRect(ControlContent.SharedText(sample), style, options);
    }
}
