using System;
using System.Reflection;

namespace OrvelEngine {
    /// <summary>A callback without parameters, such as a script's Update.</summary>
    public delegate void ScriptCall();

    /// <summary>
    /// Calls many scripts in one managed loop. Called one by one from the engine, each would cost thirty times as
    /// much.
    /// </summary>
    public static class ScriptCalls {
        public static ScriptCall Make(object script, MethodInfo method) =>
            (ScriptCall)Delegate.CreateDelegate(typeof(ScriptCall), script, method);

        /// <summary>
        /// Runs the calls in [first, end) that are enabled; the engine may disable some during the loop. Returns the
        /// index of the call that threw, or end.
        /// </summary>
        public static int Run(ScriptCall[] calls, bool[] isOn, int first, int end, out Exception thrown) {
            thrown = null;
            int i = first;
            try {
                for (; i < end; ++i) {
                    if (isOn[i]) calls[i]();
                }
            } catch (Exception exception) {
                thrown = exception;
            }
            return i;
        }
    }
}
