using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public class Debug {
        private enum Level {
            Message,
            Warning,
            Error
        }

        public static extern bool isDebugBuild { [MethodImpl(InternalCall)] get; }

        /// <summary>The context is the object that the message is about.</summary>
        public static void Log(object message) => Log(message, null);
        public static void Log(object message, Object context) =>
            Internal_Log(Level.Message, message, context);
        public static void LogAsWarning(object message) => LogAsWarning(message, null);
        public static void LogAsWarning(object message, Object context) =>
            Internal_Log(Level.Warning, message, context);
        public static void LogAsError(object message) => LogAsError(message, null);
        public static void LogAsError(object message, Object context) =>
            Internal_Log(Level.Error, message, context);
        /// <summary>Logs it as the engine does for exceptions that end a script's callback.</summary>
        [MethodImpl(InternalCall)]
        internal static extern void ReportException(Exception exception);

        /// <summary>The player draws none: use a LineRenderer.</summary>
        public static void DrawLine(Vector3 start, Vector3 end) => DrawLine(start, end, Color.white);
        public static void DrawLine(Vector3 start, Vector3 end, Color color) =>
            INTERNAL_CALL_DrawLine(ref start, ref end, ref color);
        public static void DrawDirection(Vector3 start, Vector3 direction) =>
            DrawDirection(start, direction, Color.white);
        public static void DrawDirection(Vector3 start, Vector3 direction, Color color) =>
            DrawLine(start, start + direction, color);

        public static void Break() => INTERNAL_CALL_Break();

        private static void Internal_Log(Level level, object message, Object context) =>
            INTERNAL_CALL_Internal_Log((int)level, message == null ? "Null" : message.ToString(), context);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_Log(int level, string text, Object context);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DrawLine(ref Vector3 start, ref Vector3 end,
                                                          ref Color color);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Break();
    }
}
