using System;
using System.Reflection;

namespace OrvelEngine {
    /// <summary>A callback that takes nothing, such as a script's Update.</summary>
    public delegate void ScriptCall();

    /// <summary>
    /// Calls many scripts one after another. From the engine each call would cost thirty times as much.
    /// </summary>
    public static class ScriptCalls {
        public static ScriptCall Make(object script, MethodInfo method) =>
            (ScriptCall)Delegate.CreateDelegate(typeof(ScriptCall), script, method);

        /// <summary>
        /// Runs the calls from first up to end, but for those that the engine has switched off, also meanwhile.
        /// Gives the place of the call that threw, or end.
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
