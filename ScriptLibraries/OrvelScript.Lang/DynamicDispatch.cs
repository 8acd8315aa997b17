using System;
using Boo.Lang.Runtime;

namespace OrvelScript.Lang {

    /// Member access on objects whose class is only known at run time. Setting an unknown member adds it to that
    /// object.
    public static class DynamicDispatch {

        static DynamicDispatch() {
            DynamicMembers.RegisterExtensions(typeof(Lengths));
        }

        /// Null when there is no such member.
        public static object GetProperty(object target, string name) {
            object value;
            if (DynamicMembers.TryGet(target, name, out value)) return value;
            Expando given = ExpandoRegistry.Find(target);
            return given == null ? null : given[name];
        }

        public static void SetProperty(object target, string name, object value) {
            if (!DynamicMembers.TrySet(target, name, value)) ExpandoRegistry.FindOrCreate(target)[name] = value;
        }

        public static object Invoke(object target, string name, params object[] arguments) {
            object result;
            if (DynamicMembers.TryInvoke(target, name, arguments, out result)) return result;
            Delegate function = GetProperty(target, name) as Delegate;
            if (function == null)
                throw new MissingMethodException("There is no function '" + name + "' in " + target.GetType() + ".");
            return DynamicMembers.Call(function, arguments);
        }
    }
}
