using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The on-screen keyboard. All instances share one keyboard, and each shows it with its own settings and
    /// text. A coroutine may yield an instance to wait until the keyboard closes. It stays open if the next page
    /// of the GUI has a text field too: iPhoneKeyboard.Open("").active = false closes it.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class iPhoneKeyboard {
        private IntPtr nativeKeyboard;

        /// <summary>Shows the keyboard at once.</summary>
        [MethodImpl(InternalCall)]
        public extern iPhoneKeyboard(string text, iPhoneKeyboardType keyboardType, bool autocorrection,
                                     bool multiline, bool secure, bool alert, string textPlaceholder);
        ~iPhoneKeyboard() { Destroy(); }

        /// <summary>What was typed until another instance showed the keyboard.</summary>
        public extern string text { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern bool active { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>Whether the keyboard has been closed since it was shown.</summary>
        public extern bool done { [MethodImpl(InternalCall)] get; }
        /// <summary>Whether the keyboard is open, and no other instance has shown it since.</summary>
        internal extern bool isShown { [MethodImpl(InternalCall)] get; }

        public static extern bool hideInput {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool autorotateToPortrait {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool autorotateToPortraitUpsideDown {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool autorotateToLandscapeLeft {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern bool autorotateToLandscapeRight {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        /// <summary>The part of the screen that the keyboard covers.</summary>
        public static extern Rect area { [MethodImpl(InternalCall)] get; }
        public static extern bool visible { [MethodImpl(InternalCall)] get; }

        public static iPhoneKeyboard Open(string text) => Open(text, iPhoneKeyboardType.Default);
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType) =>
            Open(text, keyboardType, true);
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType,
                                          bool autocorrection) =>
            Open(text, keyboardType, autocorrection, false);
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType, bool autocorrection,
                                          bool multiline) =>
            Open(text, keyboardType, autocorrection, multiline, false);
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType, bool autocorrection,
                                          bool multiline, bool secure) =>
            Open(text, keyboardType, autocorrection, multiline, secure, false);
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType, bool autocorrection,
                                          bool multiline, bool secure, bool alert) =>
            Open(text, keyboardType, autocorrection, multiline, secure, alert, "");
        public static iPhoneKeyboard Open(string text, iPhoneKeyboardType keyboardType, bool autocorrection,
                                          bool multiline, bool secure, bool alert, string textPlaceholder) =>
            new iPhoneKeyboard(text, keyboardType, autocorrection, multiline, secure, alert, textPlaceholder);

        private void Destroy() => INTERNAL_CALL_Destroy(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Destroy(iPhoneKeyboard self);
    }
}
