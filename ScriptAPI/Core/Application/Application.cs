using System.Collections;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The running player. Levels are identified by their index, from 0, or by name. A requested level is loaded before
    /// the next frame; until then all scripts go on, perhaps with more calls of FixedUpdate. Of the levels that scripts
    /// ask for in one frame, only the last is loaded.
    /// </summary>
    public class Application {
        public static extern int loadedLevel { [MethodImpl(InternalCall)] get; }
        public static extern string loadedLevelName { [MethodImpl(InternalCall)] get; }
        public static extern bool isLoadingLevel { [MethodImpl(InternalCall)] get; }
        public static extern int levelCount { [MethodImpl(InternalCall)] get; }
        public static extern int streamedBytes { [MethodImpl(InternalCall)] get; }
        public static extern bool isPlaying { [MethodImpl(InternalCall)] get; }
        public static extern bool isPlayer { [MethodImpl(InternalCall)] get; }
        public static bool isNotPlayer => !isPlayer;
        public static extern RuntimePlatform platform { [MethodImpl(InternalCall)] get; }
        public static extern bool runInBackground {
            [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set;
        }
        public static extern string dataPath { [MethodImpl(InternalCall)] get; }
        public static extern string srcValue { [MethodImpl(InternalCall)] get; }
        public static extern string absoluteURL { [MethodImpl(InternalCall)] get; }
        public static string absoluteURLAlias => absoluteURL;
        public static extern string orvelVersion { [MethodImpl(InternalCall)] get; }

        public static void LoadLevel(int index) => INTERNAL_CALL_LoadLevel(index);
        public static void LoadLevel(string name) => LoadLevelName(name, false);
        /// <summary>
        /// Adds the level's objects to the current scene. Best asked for by the level that it is added to. Of the
        /// levels that are asked for in one frame only the last is loaded: a coroutine adds several, one a frame.
        /// </summary>
        public static void LoadLevelAdditive(int index) => INTERNAL_CALL_LoadLevelAdditive(index);
        public static void LoadLevelAdditive(string name) => LoadLevelName(name, true);
        public static void PreloadLevel(int index) => INTERNAL_CALL_PreloadLevel(index);
        public static void PreloadLevel(string name) => PreloadLevelName(name);
        public static float GetStreamProgressForLevel(int index) =>
            INTERNAL_CALL_GetStreamProgressForLevel(index);
        public static float GetStreamProgressForLevel(string name) => GetStreamProgressForLevelByName(name);
        public static float GetStreamProgressForLevelByName(string name) =>
            INTERNAL_CALL_GetStreamProgressForLevelByName(name);
        public static bool CanStreamedLevelBeLoaded(int index) =>
            INTERNAL_CALL_CanStreamedLevelBeLoaded(index);
        public static bool CanStreamedLevelBeLoaded(string name) => CanStreamedLevelBeLoadedByName(name);
        public static bool CanStreamedLevelBeLoadedByName(string name) =>
            INTERNAL_CALL_CanStreamedLevelBeLoadedByName(name);
        public static void DontDestroyOnLoad(Object target) => INTERNAL_CALL_DontDestroyOnLoad(target);
        /// <summary>
        /// Frees the assets that nothing uses any more. Loading a level does so by itself; a world that loads piece by
        /// piece grows until it is asked for now and then.
        /// </summary>
        public static void GarbageCollectUnusedAssets() => INTERNAL_CALL_GarbageCollectUnusedAssets();

        /// <summary>Does not end the game: as on the phone, only the player does.</summary>
        public static void Quit() => INTERNAL_CALL_Quit();
        public static void CancelQuit() => INTERNAL_CALL_CancelQuit();
        public static void CommitSuicide(int mode) => INTERNAL_CALL_CommitSuicide(mode);

        public static int GetBuildOrvelVersion() => INTERNAL_CALL_GetBuildOrvelVersion();
        public static int GetNumericOrvelVersion(string version) =>
            INTERNAL_CALL_GetNumericOrvelVersion(version);
        public static void OpenURL(string url) => INTERNAL_CALL_OpenURL(url);
        public static void CaptureScreenshot(string fileName) => Internal_CaptureScreenshot(fileName);

        /// <summary>
        /// Calls a function of the web page that embeds the player. This player has none, and only logs the
        /// call.
        /// </summary>
        public static void ExternalCall(string functionName, params object[] arguments) =>
            Internal_ExternalCall(FormatScriptCall(functionName, arguments));

        /// <summary>Evaluates a script in the embedding web page. This player only logs it.</summary>
        public static void ExternalEvaluate(string script) => Internal_ExternalCall(FinishScript(script));

        internal static string FormatScriptCall(string functionName, object[] arguments) =>
            functionName + "(" + FormatScriptArguments(arguments) + ");";

        internal static string FinishScript(string script) =>
            script == "" || script.EndsWith(";", System.StringComparison.Ordinal) ? script : script + ";";

        private static string FormatScriptArguments(IList arguments) {
            var text = new StringBuilder();
            for (int i = 0; i < arguments.Count; ++i) {
                if (i > 0)
                    text.Append(", ");
                text.Append(FormatScriptArgument(arguments[i]));
            }
            return text.ToString();
        }

        private static string FormatScriptArgument(object argument) {
            if (argument == null)
                return "null";
            if (argument is string || argument is char)
                return Quote(argument.ToString());
            if (argument is int || argument is short || argument is uint || argument is ushort ||
                argument is byte)
                return argument.ToString();
            if (argument is float)
                return ((float)argument).ToString(CultureInfo.InvariantCulture);
            if (argument is double)
                return ((double)argument).ToString(CultureInfo.InvariantCulture);
            if (argument is IList)
                return "new Array(" + FormatScriptArguments((IList)argument) + ")";
            return FormatScriptArgument(argument.ToString());
        }

        // Backslashes are escaped too; otherwise one before a quote would end the string early.
        private static string Quote(string text) =>
            "\"" + text.Replace("\\", "\\\\").Replace("\"", "\\\"") + "\"";

        private static void LoadLevelName(string name, bool additive) =>
            INTERNAL_CALL_LoadLevelName(name, additive);
        private static void PreloadLevelName(string name) => INTERNAL_CALL_PreloadLevelName(name);
        private static void Internal_CaptureScreenshot(string fileName) =>
            INTERNAL_CALL_Internal_CaptureScreenshot(fileName);
        private static void Internal_ExternalCall(string script) =>
            INTERNAL_CALL_Internal_ExternalCall(script);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Quit();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CancelQuit();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_GarbageCollectUnusedAssets();
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadLevel(int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadLevelAdditive(int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadLevelName(string name, bool additive);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PreloadLevel(int index);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PreloadLevelName(string name);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetStreamProgressForLevel(int index);
        [MethodImpl(InternalCall)]
        private static extern float INTERNAL_CALL_GetStreamProgressForLevelByName(string name);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CanStreamedLevelBeLoaded(int index);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CanStreamedLevelBeLoadedByName(string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DontDestroyOnLoad(Object target);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetBuildOrvelVersion();
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_GetNumericOrvelVersion(string version);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_OpenURL(string url);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CommitSuicide(int mode);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CaptureScreenshot(string fileName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_ExternalCall(string script);
    }
}
