using System;
using System.Collections;
using System.Reflection;

namespace OrvelEngine {
    /// <summary>
    /// The engine runs coroutines through here. It also calls a script's method through here when it cannot pass the
    /// argument directly: reflection converts it.
    /// </summary>
    public class SetupCoroutine {
        private const BindingFlags AnyMethod =
            BindingFlags.InvokeMethod | BindingFlags.Public | BindingFlags.NonPublic;

        public static object InvokeMember(object behaviour, string name, object variable) {
            const BindingFlags flags = AnyMethod | BindingFlags.Instance;
            Type type = behaviour.GetType();
            // A private method is found only in the class that declares it.
            while (type.GetMember(name, flags).Length == 0 && type.BaseType != null)
                type = type.BaseType;
            return type.InvokeMember(name, flags, null, behaviour, Arguments(variable));
        }

        public static object InvokeStatic(Type klass, string name, object variable) =>
            klass.InvokeMember(name, AnyMethod | BindingFlags.Static, null, null, Arguments(variable));

        /// <summary>
        /// Runs a coroutine up to its next yield, and returns false if there is none. One call from the engine costs
        /// less than two.
        /// </summary>
        internal static bool Step(IEnumerator routine, out object yielded) {
            bool hasYielded = routine.MoveNext();
            yielded = hasYielded ? routine.Current : null;
            return hasYielded;
        }

        private static object[] Arguments(object variable) => variable == null ? null : new[] { variable };
    }
}
