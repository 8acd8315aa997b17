using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using OrvelEngine;

/// <summary>
/// Answers the calls that GUI code makes into the engine. A character is 10 wide and 20 high, a style draws
/// into a list, and groups move what is in them without cutting it off.
/// </summary>
static class StandInEngine {
    public const float CharacterWidth = 10, LineHeight = 20;

    /// <summary>Text fields are edited in place where this is false.</summary>
    public static bool IsPlayer = true;
    public static string KeyboardText = "";
    public static bool KeyboardDone;
    // The text that each keyboard object kept when the next one was shown.
    private static readonly List<string> keptTexts = new List<string>();
    private static string copyBuffer = "";
    private static int lastStyle;

    private struct Area {
        public Rect screenRect;
        public Vector2 origin;
    }
    private static readonly Stack<Area> areas = new Stack<Area>();
    private static Vector2 mouse;
    private static Matrix4x4 matrix = Matrix4x4.identity;

    [DllImport("__Internal")]
    private static extern void mono_add_internal_call(string name, IntPtr function);
    [DllImport("__Internal")]
    private static extern IntPtr mono_domain_get();
    [DllImport("__Internal")]
    private static extern IntPtr mono_string_new(IntPtr domain, string text);

    private delegate void Nothing();
    private delegate byte GetBool();
    private delegate int GetInt();
    private delegate float GetFloat();
    private delegate IntPtr GetText();
    private delegate IntPtr GetTextOf(IntPtr self);
    private delegate byte GetBoolOf(IntPtr self);
    private delegate byte GetBoolAt(int index);
    private delegate void TakeText(IntPtr text);
    private delegate void TakeTextOf(IntPtr self, IntPtr text);
    private delegate void TakeBoolOf(IntPtr self, byte value);
    private delegate byte Compare(IntPtr a, IntPtr b);
    private delegate void InitStyle(IntPtr style);
    private delegate void Draw(IntPtr style, ref Rect rect, IntPtr text, IntPtr image, byte isHover,
                               byte isActive, byte on, byte hasFocus);
    private delegate void CalcSize(IntPtr style, IntPtr text, IntPtr image, out Vector2 size);
    private delegate float CalcHeight(IntPtr style, IntPtr text, IntPtr image, float width);
    private delegate void CalcMinMaxWidth(IntPtr style, IntPtr text, IntPtr image, out float min,
                                          out float max);
    private delegate void GetPlace(IntPtr style, ref Rect rect, IntPtr text, IntPtr image, int index,
                                   out Vector2 point);
    private delegate int GetIndex(IntPtr style, ref Rect rect, IntPtr text, IntPtr image, ref Vector2 point);
    private delegate void Push(IntPtr evt, int type, ref Rect rect, ref Vector2 scroll);
    private delegate Vector2 Convert(ref Vector2 point);
    private delegate Vector2 GetPoint();
    private delegate Matrix4x4 GetMatrix();
    private delegate Matrix4x4 Invert(ref Matrix4x4 m);
    private delegate byte TryInvert(ref Matrix4x4 m, ref Matrix4x4 inverse);
    private delegate void SetMatrix(IntPtr evt, int type, ref Matrix4x4 m);
    private delegate void Log(int level, IntPtr text);

    // The functions must outlive their last call, which comes from a finaliser.
    private static readonly List<Delegate> functions = new List<Delegate>();

    private static void Answer(string name, Delegate function) {
        functions.Add(function);
        mono_add_internal_call("OrvelEngine." + name, Marshal.GetFunctionPointerForDelegate(function));
    }

    public static void Register() {
        foreach (string name in new[] {
                     "GUI::INTERNAL_CALL_Internal_UpdateColors", "GUI::INTERNAL_CALL_Internal_SetEnabled",
                     "GUIStyle::INTERNAL_CALL_Cleanup", "GUIStyle::INTERNAL_CALL_Internal_ApplyToCache",
                     "GUIStyle::INTERNAL_CALL_SetDefaultFont", "ScriptableObject::.ctor",
                     "GUIUtility::INTERNAL_CALL_SetMouseUsed",
                     "GUIUtility::INTERNAL_CALL_SetDidGUIWindowsEatLastEvent",
                     "GUIUtility::INTERNAL_CALL_SetHasKeyboardControl",
                     "GUIUtility::INTERNAL_CALL_SetKeyboardDirection",
                     "GUIUtility::INTERNAL_CALL_SetKeyboardScriptInstanceID", "GUIClip::INTERNAL_CALL_End",
                     "iPhoneKeyboard::INTERNAL_CALL_Destroy" })
            Answer(name, new Nothing(() => {}));
        Answer("Object::INTERNAL_CALL_CompareBaseObjects", new Compare((a, b) => ToByte(a == b)));
        Answer("Object::get_name", new GetTextOf(self => FromText("stand-in")));
        Answer("Application::get_isPlayer", new GetBool(() => ToByte(IsPlayer)));
        Answer("Application::get_platform", new GetInt(() => 8));
        Answer("Screen::get_width", new GetInt(() => 480));
        Answer("Screen::get_height", new GetInt(() => 320));
        Answer("Debug::INTERNAL_CALL_Internal_Log",
               new Log((level, text) => GUIStage.Messages.Add(ToText(text))));
        Answer("Debug::ReportException", new Nothing(() => GUIStage.Messages.Add("an exception")));
        Answer("Matrix4x4::INTERNAL_CALL_Inverse", new Invert(InvertMove));
        Answer("Matrix4x4::INTERNAL_CALL_Invert",
               new TryInvert((ref Matrix4x4 m, ref Matrix4x4 inverse) => ToByte(m.m00 != 0)));

        Answer("Input::INTERNAL_CALL_GetMouseButton",
               new GetBoolAt(button => ToByte(button == 0 && GUIStage.IsTouched)));

        // The tests bring their own skin.
        Answer("GUIUtility::INTERNAL_CALL_Internal_LoadSkin", new GetText(() => IntPtr.Zero));
        Answer("GUIUtility::INTERNAL_CALL_GetMouseUsed", new GetBool(() => 0));
        Answer("GUIUtility::INTERNAL_CALL_CurrentScriptHasKeyboardFocus", new GetBool(() => 1));
        Answer("GUIUtility::INTERNAL_CALL_GetKeyboardDirection", new GetInt(() => 0));
        Answer("GUIUtility::get_systemCopyBuffer", new GetText(() => FromText(copyBuffer)));
        Answer("GUIUtility::set_systemCopyBuffer", new TakeText(text => copyBuffer = ToText(text)));

        // A keyboard object's first field holds its number.
        Answer("iPhoneKeyboard::.ctor", new TakeTextOf((self, text) => {
                   keptTexts.Add(KeyboardText);
                   Marshal.WriteIntPtr(self, 16, (IntPtr)keptTexts.Count);
                   KeyboardText = ToText(text);
                   KeyboardDone = false;
               }));
        Answer("iPhoneKeyboard::get_text", new GetTextOf(self => {
                   int number = (int)Marshal.ReadIntPtr(self, 16);
                   return FromText(number == keptTexts.Count ? KeyboardText : keptTexts[number]);
               }));
        Answer("iPhoneKeyboard::set_text", new TakeTextOf((self, text) => KeyboardText = ToText(text)));
        Answer("iPhoneKeyboard::get_isShown", new GetBoolOf(self => {
                   int number = (int)Marshal.ReadIntPtr(self, 16);
                   return ToByte(!KeyboardDone && number == keptTexts.Count);
               }));
        Answer("iPhoneKeyboard::set_active", new TakeBoolOf((self, value) => KeyboardDone = value == 0));
        RegisterStyles();
        RegisterClips();
    }

    private static void RegisterStyles() {
        // The address of its record is a style's first field.
        Answer("GUIStyle::INTERNAL_CALL_Init",
               new InitStyle(style => Marshal.WriteIntPtr(style, 16, (IntPtr)(++lastStyle))));
        Answer("GUIStyle::INTERNAL_CALL_Internal_Draw", new Draw(NoteDrawing));
        Answer("GUIStyle::INTERNAL_CALL_Internal_DrawWithTextSelection", new Draw(NoteDrawing));
        Answer("GUIStyle::INTERNAL_CALL_Internal_GetCursorFlashOffset", new GetFloat(() => 0));
        Answer("GUISettings::INTERNAL_CALL_Internal_GetCursorFlashSpeed", new GetFloat(() => 0));
        Answer("Time::get_realtimeSinceStartup", new GetFloat(() => 0));
        Answer("Time::get_frameCount", new GetInt(() => 0));
        Answer("Font::INTERNAL_CALL_HasCharacter", new GetBool(() => 1));
        Answer("GUIStyle::INTERNAL_CALL_Internal_CalcSize",
               new CalcSize((IntPtr style, IntPtr text, IntPtr image, out Vector2 size) => {
                   string[] lines = ToText(text).Split('\n');
                   size = new Vector2(0, lines.Length * LineHeight);
                   foreach (string line in lines)
                       size.x = Math.Max(size.x, line.Length * CharacterWidth);
               }));
        Answer("GUIStyle::INTERNAL_CALL_Internal_CalcHeight",
               new CalcHeight((style, text, image, width) => {
                   float charactersPerLine = (float)Math.Floor(width / CharacterWidth);
                   return (float)Math.Ceiling(ToText(text).Length / charactersPerLine) * LineHeight;
               }));
        Answer("GUIStyle::INTERNAL_CALL_Internal_CalcMinMaxWidth",
               new CalcMinMaxWidth((IntPtr style, IntPtr text, IntPtr image, out float min,
                                    out float max) => {
                   max = ToText(text).Length * CharacterWidth;
                   min = Math.Min(max, 32);
               }));
        Answer("GUIStyle::INTERNAL_CALL_Internal_GetLineHeight", new GetFloat(() => LineHeight));
        Answer("GUIStyle::INTERNAL_CALL_Internal_GetCursorPixelPosition",
               new GetPlace((IntPtr style, ref Rect rect, IntPtr text, IntPtr image, int index,
                             out Vector2 point) => {
                   string before = ToText(text).Substring(0, index);
                   int lineStart = before.LastIndexOf('\n') + 1;
                   int line = before.Split('\n').Length - 1;
                   point = new Vector2(rect.x + (index - lineStart) * CharacterWidth,
                                       rect.y + line * LineHeight);
               }));
        Answer("GUIStyle::INTERNAL_CALL_Internal_GetCursorStringIndex",
               new GetIndex((IntPtr style, ref Rect rect, IntPtr text, IntPtr image, ref Vector2 point) =>
                                IndexAt(ToText(text).Split('\n'), point.x - rect.x, point.y - rect.y)));
    }

    private static void NoteDrawing(IntPtr style, ref Rect rect, IntPtr text, IntPtr image, byte isHover,
                                    byte isActive, byte on, byte hasFocus) =>
        GUIStage.Drawn.Add(ToText(text) + " (" + rect.x + ", " + rect.y + ", " + rect.width + ", " +
                           rect.height + ")" + (isHover != 0 ? " hover" : "") +
                           (isActive != 0 ? " active" : "") + (on != 0 ? " on" : "") +
                           (hasFocus != 0 ? " focus" : ""));

    private static int IndexAt(string[] lines, float x, float y) {
        if (y < 0)
            return 0;
        int start = 0;
        for (int i = 0; i < lines.Length; ++i) {
            if (y < (i + 1) * LineHeight)
                return start + Math.Max(0, Math.Min((int)Math.Round(x / CharacterWidth), lines[i].Length));
            start += lines[i].Length + 1;
        }
        return start - 1;
    }

    private static void RegisterClips() {
        Answer("GUIClip::INTERNAL_CALL_Begin", new Nothing(() => {
                   mouse = Event.current.mousePosition;
                   matrix = Matrix4x4.identity;
                   areas.Clear();
                   areas.Push(new Area { screenRect = new Rect(-10000, -10000, 40000, 40000) });
               }));
        Answer("GUIClip::INTERNAL_CALL_EndThroughException", new Nothing(() => areas.Clear()));
        Answer("GUIClip::INTERNAL_CALL_Push",
               new Push((IntPtr evt, int type, ref Rect rect, ref Vector2 scroll) => {
                   Vector2 corner = areas.Peek().origin + new Vector2(rect.x, rect.y);
                   areas.Push(new Area { screenRect = new Rect(corner.x, corner.y, rect.width, rect.height),
                                         origin = corner + scroll });
                   MoveMouse();
               }));
        Answer("GUIClip::INTERNAL_CALL_Pop", new Nothing(() => {
                   areas.Pop();
                   MoveMouse();
               }));
        Answer("GUIClip::get_enabled",
               new GetBool(() => ToByte(areas.Count > 0 && areas.Peek().screenRect.Contains(mouse))));
        Answer("GUIClip::INTERNAL_CALL_Unclip",
               new Convert((ref Vector2 point) => point + areas.Peek().origin));
        Answer("GUIClip::INTERNAL_CALL_Clip",
               new Convert((ref Vector2 point) => point - areas.Peek().origin));
        Answer("GUIClip::INTERNAL_CALL_GetAbsoluteMousePosition", new GetPoint(() => mouse));
        Answer("GUIClip::INTERNAL_CALL_GetMatrix", new GetMatrix(() => matrix));
        Answer("GUIClip::INTERNAL_CALL_SetMatrix",
               new SetMatrix((IntPtr evt, int type, ref Matrix4x4 m) => {
                   matrix = m;
                   MoveMouse();
               }));
    }

    private static void MoveMouse() {
        Vector2 place = InvertMove(ref matrix).TransformPoint(mouse);
        Event.current.mousePosition = place - areas.Peek().origin;
    }

    // The tests scale and move only.
    private static Matrix4x4 InvertMove(ref Matrix4x4 m) {
        Matrix4x4 inverse = Matrix4x4.identity;
        inverse.m00 = 1 / m.m00;
        inverse.m11 = 1 / m.m11;
        inverse.m03 = -m.m03 / m.m00;
        inverse.m13 = -m.m13 / m.m11;
        return inverse;
    }

    private static byte ToByte(bool value) => (byte)(value ? 1 : 0);
    private static IntPtr FromText(string text) => mono_string_new(mono_domain_get(), text);
    // A managed string: its header, its length, its characters.
    private static string ToText(IntPtr text) =>
        text == IntPtr.Zero ? "" : Marshal.PtrToStringUni(text + 20, Marshal.ReadInt32(text, 16));
}
