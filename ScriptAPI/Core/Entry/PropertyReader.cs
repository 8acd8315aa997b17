using System;
using System.Reflection;
using System.Runtime.ExceptionServices;

namespace OrvelEngine {
    /// <summary>PropertyInfo.GetValue reads virtual properties through here.</summary>
    internal static class PropertyReader {
        internal static object Read(Delegate getter, object target) {
            try {
                return getter.Method.Invoke(target, null);
            } catch (TargetInvocationException exception) {
                // GetValue wraps what the getter has thrown itself.
                ExceptionDispatchInfo.Capture(exception.InnerException).Throw();
                throw;
            }
        }
    }
}
