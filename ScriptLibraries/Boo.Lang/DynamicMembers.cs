using System;
using System.Collections.Generic;
using System.Reflection;
using System.Runtime.ExceptionServices;

namespace Boo.Lang.Runtime {

    /// Looks members up by name at run time: those of the object's class, then extensions. The functions return false
    /// if there is no such member, and throw if the member cannot be used that way or fails.
    public static class DynamicMembers {
        const BindingFlags Reachable =
            BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy;
        const MemberTypes Values = MemberTypes.Field | MemberTypes.Property;

        static readonly Dictionary<string, List<MethodInfo>> extensions = new Dictionary<string, List<MethodInfo>>();

        /// Adds the functions of a class that are marked as extensions.
        public static void RegisterExtensions(Type type) {
            foreach (MethodInfo function in type.GetMethods(BindingFlags.Public | BindingFlags.Static)) {
                foreach (ExtensionAttribute mark in function.GetCustomAttributes(typeof(ExtensionAttribute), false)) {
                    List<MethodInfo> ofThisName;
                    if (!extensions.TryGetValue(mark.memberName, out ofThisName))
                        extensions[mark.memberName] = ofThisName = new List<MethodInfo>();
                    ofThisName.Add(function);
                }
            }
        }

        public static bool TryGet(object target, string name, out object value) {
            return TryAccess(target, name, Values, BindingFlags.GetField | BindingFlags.GetProperty, new object[0],
                             out value) ||
                   TryExtension(target, name, new object[0], out value);
        }

        public static bool TrySet(object target, string name, object value) {
            object ignored;
            return TryAccess(target, name, Values, BindingFlags.SetField | BindingFlags.SetProperty,
                             new object[] { value }, out ignored);
        }

        public static bool TryInvoke(object target, string name, object[] arguments, out object result) {
            return TryAccess(target, name, MemberTypes.Method, BindingFlags.InvokeMethod, arguments, out result) ||
                   TryExtension(target, name, arguments, out result);
        }

        /// Calls a delegate whose type is only known at run time.
        public static object Call(Delegate function, object[] arguments) {
            try {
                return function.DynamicInvoke(arguments);
            } catch (TargetInvocationException e) {
                throw Unwrapped(e);
            }
        }

        static bool TryAccess(object target, string name, MemberTypes kinds, BindingFlags access, object[] arguments,
                              out object result) {
            Type type = target.GetType();
            result = null;
            try {
                result = type.InvokeMember(name, access | Reachable, null, target, arguments);
                return true;
            } catch (MissingMemberException) when (type.GetMember(name, kinds, Reachable).Length == 0) {
                return false;
            } catch (TargetInvocationException e) {
                throw Unwrapped(e);
            }
        }

        static bool TryExtension(object target, string name, object[] arguments, out object result) {
            result = null;
            List<MethodInfo> ofThisName;
            if (!extensions.TryGetValue(name, out ofThisName)) return false;
            foreach (MethodInfo function in ofThisName) {
                ParameterInfo[] parameters = function.GetParameters();
                if (parameters.Length != arguments.Length + 1 || !parameters[0].ParameterType.IsInstanceOfType(target))
                    continue;
                object[] all = new object[parameters.Length];
                all[0] = target;
                arguments.CopyTo(all, 1);
                try {
                    result = function.Invoke(null, all);
                } catch (TargetInvocationException e) {
                    throw Unwrapped(e);
                }
                return true;
            }
            return false;
        }

        // Rethrows the member's own exception with its original stack trace.
        static Exception Unwrapped(TargetInvocationException wrapper) {
            ExceptionDispatchInfo.Capture(wrapper.InnerException).Throw();
            return wrapper;
        }
    }
}
