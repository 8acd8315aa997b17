using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using OrvelEngine;

static class StackTraceTest {
    public static void TellsWhatAndWhere() {
        string text = "";
        try {
            ThrowFromScript("bad");
        } catch (Exception e) {
            text = StackTraceUtility.ExtractStringFromException(e);
        }
        string[] lines = text.Split('\n');
        Check.Equal("InvalidOperationException: bad", lines[0], "the first line");
        Check.True(
            lines[1].StartsWith(
                "StackTraceTest.ThrowFromScript (System.String message) (at Tests/Managed/StackTraceTest.cs:"),
            "the place is " + lines[1]);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void ThrowFromScript(string message) { throw new InvalidOperationException(message); }

    // The outer exception says only that a call by name failed.
    public static void TellsTheInnerException() {
        string text = "";
        try {
            SetupCoroutine.InvokeStatic(typeof(StackTraceTest), "ThrowFromScript", "two\nlines");
        } catch (Exception e) {
            text = StackTraceUtility.ExtractStringFromException(e);
        }
        Check.True(text.StartsWith("InvalidOperationException: two\nlines\n\n"), "the message with an empty line: " + text);
        Check.True(text.Contains("(at Tests/Managed/StackTraceTest.cs:"), "the place is there: " + text);
        Check.False(text.Contains("ScriptAPI/"), "a place in the engine passes for that of the error: " + text);
    }

    public static void AnExceptionNeedsNoTraceOrMessage() {
        Check.True(StackTraceUtility.ExtractStringFromException(new Exception(" ")).StartsWith("Exception\n"), "a blank message");
    }

    public static void RewritesTheClassLibrarysLines() {
        const string trace =
            "  at System.Number.ParseInt32 (System.String s) [0x0001c] in <12b418a7818c4ca0893feeaaf67f1e7f>:0 \n" +
            "  at System.Int32.Parse (System.String s) [0x00019] in <12b418a7818c4ca0893feeaaf67f1e7f>:0 \n" +
            "  at Mover.Read (System.String s) [0x00006] in /game/Data/Scripts/Mover.cs:3 \n" +
            "  at (wrapper managed-to-native) OrvelEngine.Transform.get_position(OrvelEngine.Transform)\n" +
            "  at OrvelEngine.Component.Find () [0x00006] in ScriptAPI/Core/Component.cs:9 \n" +
            "  at Mover+<Run>c__Iterator0.MoveNext () [0x00047] in /elsewhere/Mover.cs:5 \n" +
            "--- End of stack trace from previous location where exception was thrown ---\n";
        StackTraceUtility.SetProjectFolder("/game/Data");
        Check.Equal("System.Int32.Parse (System.String s)\n" +
                    "Mover.Read (System.String s) (at Scripts/Mover.cs:3)\n" +
                    "OrvelEngine.Component.Find ()\n" +
                    "Mover+<Run>c__Iterator0.MoveNext () (at /elsewhere/Mover.cs:5)\n",
                    StackTraceUtility.PostprocessStacktrace(trace).ToString(), "the trace");
        StackTraceUtility.SetProjectFolder("");
    }

    public static void LeavesOutTheEnginesOwnCalls() {
        var cases = new[] {
            new[] { "", "" },
            new[] { "A:F()|OrvelEngine.X:F()|System.Y:F()|System.Z:F()|B:F()", "A:F()|System.Z:F()|B:F()" },
            new[] { "A:F()|System.Reflection.M:F()|System.Type:F()|OrvelEngine.SetupCoroutine:InvokeMember()", "A:F()" },
            new[] { "A.Update ()|OrvelEngine.ScriptCalls.Run (System.Int32 first)", "A.Update ()" },
        };
        foreach (string[] c in cases) {
            var lines = new List<string>(c[0].Split(new[] { '|' }, StringSplitOptions.RemoveEmptyEntries));
            string text = StackTraceUtility.PostprocessStacktrace(lines).ToString();
            Check.Equal(c[1], text.TrimEnd('\n').Replace('\n', '|'), "the trace");
        }
    }

    public static void TracesTheCaller() {
        string first = StackTraceUtility.ExtractStackTrace().Split('\n')[0];
        Check.True(first.StartsWith("StackTraceTest:TracesTheCaller() (at Tests/Managed/StackTraceTest.cs:"), "the first line is " + first);
    }
}
