using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// Values that persist between runs of the game, by key: the place for saved games. Changes are written within a
    /// second, so that a crash loses little. What is set within one frame is saved together or not at all.
    /// </summary>
    public class PlayerPrefs {
        public static void SetInt(string key, int value) => Check(TrySetInt(key, value));
        public static void SetFloat(string key, float value) => Check(TrySetFloat(key, value));
        public static void SetString(string key, string value) => Check(TrySetSetString(key, value));

        public static int GetInt(string key) => GetInt(key, 0);
        public static int GetInt(string key, int defaultValue) => INTERNAL_CALL_GetInt(key, defaultValue);
        public static float GetFloat(string key) => GetFloat(key, 0);
        public static float GetFloat(string key, float defaultValue) =>
            INTERNAL_CALL_GetFloat(key, defaultValue);
        public static string GetString(string key) => GetString(key, "");
        // The engine would return a null default as an empty string.
        public static string GetString(string key, string defaultValue) =>
            HasKey(key) ? INTERNAL_CALL_GetString(key, defaultValue) : defaultValue;

        public static bool HasKey(string key) => INTERNAL_CALL_HasKey(key);
        public static void DeleteKey(string key) => INTERNAL_CALL_DeleteKey(key);
        public static void DeleteAll() => INTERNAL_CALL_DeleteAll();

        private static void Check(bool stored) {
            if (!stored)
                throw new PlayerPrefsWriteException("Could not store preference value");
        }

        private static bool TrySetInt(string key, int value) => INTERNAL_CALL_TrySetInt(key, value);
        private static bool TrySetFloat(string key, float value) => INTERNAL_CALL_TrySetFloat(key, value);
        private static bool TrySetSetString(string key, string value) =>
            INTERNAL_CALL_TrySetSetString(key, value);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_TrySetInt(string key, int value);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_TrySetFloat(string key, float value);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_TrySetSetString(string key, string value);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetInt(string key, int defaultValue);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetFloat(string key, float defaultValue);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_GetString(string key, string defaultValue);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_HasKey(string key);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DeleteKey(string key);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DeleteAll();
    }
}
