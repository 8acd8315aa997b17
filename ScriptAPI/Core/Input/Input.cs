using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Keys, buttons, axes and the mouse. The "Down" and "Up" queries are true only in the frame of the
    /// change.
    /// </summary>
    public class Input {
        /// <summary>In pixels from the lower left; z is 0. With several fingers it is between them.</summary>
        public static extern Vector3 mousePosition { [MethodImpl(InternalCall)] get; }
        public static extern bool anyKey { [MethodImpl(InternalCall)] get; }
        public static extern bool anyKeyDown { [MethodImpl(InternalCall)] get; }
        /// <summary>The text typed in this frame.</summary>
        public static extern string inputString { [MethodImpl(InternalCall)] get; }

        public static float GetAxis(string axisName) => INTERNAL_CALL_GetAxis(axisName);
        public static float GetAxisRaw(string axisName) => INTERNAL_CALL_GetAxisRaw(axisName);
        public static bool GetButton(string buttonName) => INTERNAL_CALL_GetButton(buttonName);
        public static bool GetButtonDown(string buttonName) => INTERNAL_CALL_GetButtonDown(buttonName);
        public static bool GetButtonUp(string buttonName) => INTERNAL_CALL_GetButtonUp(buttonName);

        public static bool GetKey(string name) => GetKeyString(name);
        public static bool GetKey(KeyCode key) => GetKeyInt((int)key);
        public static bool GetKeyDown(string name) => GetKeyDownString(name);
        public static bool GetKeyDown(KeyCode key) => GetKeyDownInt((int)key);
        public static bool GetKeyUp(string name) => GetKeyUpString(name);
        public static bool GetKeyUp(KeyCode key) => GetKeyUpInt((int)key);

        public static bool GetMouseButton(int button) => INTERNAL_CALL_GetMouseButton(button);
        public static bool GetMouseButtonDown(int button) => INTERNAL_CALL_GetMouseButtonDown(button);
        public static bool GetMouseButtonUp(int button) => INTERNAL_CALL_GetMouseButtonUp(button);

        public static void ResetInputAxes() => INTERNAL_CALL_ResetInputAxes();

        private static bool GetKeyInt(int key) => INTERNAL_CALL_GetKeyInt(key);
        private static bool GetKeyString(string name) => INTERNAL_CALL_GetKeyString(name);
        private static bool GetKeyDownInt(int key) => INTERNAL_CALL_GetKeyDownInt(key);
        private static bool GetKeyDownString(string name) => INTERNAL_CALL_GetKeyDownString(name);
        private static bool GetKeyUpInt(int key) => INTERNAL_CALL_GetKeyUpInt(key);
        private static bool GetKeyUpString(string name) => INTERNAL_CALL_GetKeyUpString(name);

        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetAxis(string axisName);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetAxisRaw(string axisName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetButton(string buttonName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetButtonDown(string buttonName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetButtonUp(string buttonName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyInt(int key);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyString(string name);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyDownInt(int key);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyDownString(string name);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyUpInt(int key);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetKeyUpString(string name);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetMouseButton(int button);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetMouseButtonDown(int button);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_GetMouseButtonUp(int button);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_ResetInputAxes();
    }
}
