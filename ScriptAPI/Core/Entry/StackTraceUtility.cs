using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Text;

namespace OrvelEngine {
    /// <summary>
    /// Formats script errors and call stacks for the engine's log: one line for each call, ending in "(at file:line)"
    /// where the source is known. The engine takes the first such location with a relative path as the location of
    /// the error.
    /// </summary>
    public class StackTraceUtility {
        // The lines of a trace as the class library writes them:
        //   at Mover.Update () [0x00012] in Scripts/Mover.cs:27
        //   at System.Int32.Parse (System.String s) [0x00019] in <12b418a7818c4ca0893feeaaf67f1e7f>:0
        //   at (wrapper managed-to-native) OrvelEngine.Transform.get_position(OrvelEngine.Transform)
        private const string CallPrefix = "at ";
        private const string OffsetOpener = "[0x";
        private const string OffsetCloser = "]";
        private const string FileSeparator = " in ";
        private const string NoFile = "<";
        private const string RethrowMark = "--- End of sta";
        private const string WrapperMark = "(wrapper ";

        private const string FileOpener = "(at ";
        private const string FileCloser = ")";

        // The frames through which the engine calls scripts by reflection.
        private const string EngineEntry = "OrvelEngine.SetupCoroutine";
        private const string ReflectionEntry = "System.Reflection.RuntimeMethodInfo";
        private const string Reflection = "System";
        // The frame through which it calls Update, FixedUpdate and LateUpdate.
        private const string UpdateEntry = "OrvelEngine.ScriptCalls";

        private static readonly string[] systemPrefixes = {
            "OrvelEngine.", "OrvelEditor.", "System.", "OrvelScript.Lang.", "Boo.Lang.", "Mono."
        };

        private static string projectFolder = "";

        /// <summary>Paths below this folder are shown without it.</summary>
        public static void SetProjectFolder(string folder) {
            projectFolder = folder.Length > 0 ? folder + "/" : "";
        }

        /// <summary>Returns the caller's stack trace.</summary>
        public static string ExtractStackTrace() =>
            ExtractFormattedStackTrace(new StackTrace(1, true)).ToString();

        /// <summary>
        /// Returns the exception's message and trace, followed by the calls that led to the report.
        /// </summary>
        public static string ExtractStringFromException(object exception) {
            var thrown = (Exception)exception;
            Exception cause = thrown.InnerException ?? thrown;
            string message = cause.Message ?? "";
            string trace = CombinedTrace(thrown);

            var text = new StringBuilder(trace.Length + message.Length + 100);
            text.Append(cause.GetType().Name);
            if (message.Trim().Length > 0) {
                text.Append(": ").Append(message);
                if (message.Contains("\n"))
                    text.Append('\n');
            }
            text.Append('\n');
            text.Append(PostprocessStacktrace(trace));
            text.Append(ExtractFormattedStackTrace(new StackTrace(1, true)));
            return text.ToString();
        }

        // An exception that was never thrown has no trace.
        private static string CombinedTrace(Exception thrown) {
            string combined = "";
            for (Exception e = thrown; e != null; e = e.InnerException)
                combined += combined.Length > 0 ? "\n" + e.StackTrace : e.StackTrace;
            return combined;
        }

        /// <summary>Whether the line is a call inside the engine or the class library.</summary>
        public static bool IsSystemStacktraceType(object name) {
            var line = (string)name;
            foreach (string prefix in systemPrefixes) {
                if (line.StartsWith(prefix, StringComparison.Ordinal))
                    return true;
            }
            return false;
        }

        public static StringBuilder ExtractFormattedStackTrace(StackTrace trace) {
            var line = new StringBuilder(255);
            var lines = new List<string>();
            for (int i = 0; i < trace.FrameCount; ++i) {
                StackFrame frame = trace.GetFrame(i);
                var method = frame.GetMethod();
                if (method == null || method.DeclaringType == null)
                    continue;
                line.Length = 0;
                if (!string.IsNullOrEmpty(method.DeclaringType.Namespace))
                    line.Append(method.DeclaringType.Namespace).Append('.');
                line.Append(method.DeclaringType.Name).Append(':').Append(method.Name).Append('(');
                string separator = "";
                foreach (var parameter in method.GetParameters()) {
                    line.Append(separator).Append(parameter.ParameterType.Name);
                    separator = ", ";
                }
                line.Append(')');

                string file = frame.GetFileName();
                if (file != null && !IsSystemStacktraceType(line.ToString())) {
                    if (file.StartsWith(projectFolder, StringComparison.Ordinal))
                        file = file.Substring(projectFolder.Length);
                    line.Append(' ').Append(FileOpener).Append(file).Append(':');
                    line.Append(frame.GetFileLineNumber()).Append(FileCloser);
                }
                lines.Add(line.ToString());
            }
            return PostprocessStacktrace(lines);
        }

        /// <summary>Converts a trace from the class library's format to the log's.</summary>
        public static StringBuilder PostprocessStacktrace(string text) {
            var lines = new List<string>();
            foreach (string piece in text.Split('\n')) {
                string line = piece.Trim();
                if (line.Length == 0 || line.StartsWith(RethrowMark, StringComparison.Ordinal) ||
                    line.Contains(WrapperMark) || line.Contains(EngineEntry))
                    continue;
                if (line.StartsWith(CallPrefix, StringComparison.Ordinal))
                    line = line.Substring(CallPrefix.Length);
                line = WithFileInLogForm(WithoutCodeOffset(line));
                lines.Add(line);
            }
            return PostprocessStacktrace(lines);
        }

        private static string WithoutCodeOffset(string line) {
            int start = line.IndexOf(OffsetOpener, StringComparison.Ordinal);
            int end = start < 0 ? -1 : line.IndexOf(OffsetCloser, start, StringComparison.Ordinal);
            return end < 0 ? line : line.Remove(start, end + OffsetCloser.Length - start);
        }

        // The engine's own calls, and those without a source, keep only their name, so that their location is not
        // taken for that of the error.
        private static string WithFileInLogForm(string line) {
            int separator = line.LastIndexOf(FileSeparator, StringComparison.Ordinal);
            if (separator < 0)
                return line;
            string call = line.Substring(0, separator).TrimEnd();
            string file = line.Substring(separator + FileSeparator.Length);
            if (file.StartsWith(NoFile, StringComparison.Ordinal) || IsSystemStacktraceType(line))
                return call;
            if (projectFolder.Length > 0)
                file = file.Replace(projectFolder, "");
            return call + " " + FileOpener + file + FileCloser;
        }

        /// <summary>
        /// Leaves out how the engine came to call the script, and all but the last of the calls that the
        /// engine and the class library make among themselves.
        /// </summary>
        public static StringBuilder PostprocessStacktrace(List<string> lines) {
            if (LastStartsWith(lines, EngineEntry)) {
                RemoveLast(lines);
                while (LastStartsWith(lines, Reflection))
                    RemoveLast(lines);
            } else if (LastStartsWith(lines, ReflectionEntry) || LastStartsWith(lines, UpdateEntry)) {
                RemoveLast(lines);
            }

            var text = new StringBuilder(lines.Count * 100);
            for (int i = 0; i < lines.Count; ++i) {
                bool runGoesOn = i + 1 < lines.Count && IsSystemStacktraceType(lines[i + 1]);
                if (!runGoesOn || !IsSystemStacktraceType(lines[i]))
                    text.Append(lines[i]).Append('\n');
            }
            return text;
        }

        private static bool LastStartsWith(List<string> lines, string start) =>
            lines.Count > 0 && lines[lines.Count - 1].StartsWith(start, StringComparison.Ordinal);
        private static void RemoveLast(List<string> lines) => lines.RemoveAt(lines.Count - 1);
    }
}
