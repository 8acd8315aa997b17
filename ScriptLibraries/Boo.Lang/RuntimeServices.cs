using System;
using System.Collections;
using System.IO;
using System.Reflection;
using System.Text;

namespace Boo.Lang.Runtime {

    /// Run-time support for compiled scripts.
    public static class RuntimeServices {

        /// Enumerates a sequence, or the lines of a TextReader.
        public static IEnumerable GetEnumerable(object sequence) {
            if (sequence == null) throw new ArgumentNullException("sequence");
            IEnumerable enumerable = sequence as IEnumerable;
            if (enumerable != null) return enumerable;
            TextReader reader = sequence as TextReader;
            if (reader != null) return Lines(reader);
            throw new ArgumentException("Argument is not enumerable (" + sequence.GetType() + ").");
        }

        static IEnumerable Lines(TextReader reader) {
            for (string line = reader.ReadLine(); line != null; line = reader.ReadLine()) yield return line;
        }

        /// Null, false, zero and the empty string are false; anything else is true, unless its class converts to bool.
        public static bool ToBool(object value) {
            if (value == null) return false;
            if (value is bool) return (bool)value;
            string text = value as string;
            if (text != null) return text.Length != 0;
            if (value is char || value is Enum) return Convert.ToInt64(value) != 0;
            Type type = value.GetType();
            if (type.IsPrimitive) return Convert.ToDouble(value) != 0;
            MethodInfo conversion = FindConversionToBool(type);
            return conversion == null || (bool)conversion.Invoke(null, new object[] { value });
        }

        static MethodInfo FindConversionToBool(Type type) {
            const BindingFlags Conversions = BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy;
            foreach (MethodInfo method in type.GetMethods(Conversions))
                if (method.Name == "op_Implicit" && method.ReturnType == typeof(bool)) return method;
            return null;
        }

        /// Joins the elements' strings with the separator.
        public static string Join(IEnumerable sequence, string separator) {
            StringBuilder text = new StringBuilder();
            string before = "";
            foreach (object element in sequence) {
                text.Append(before).Append(element);
                before = separator;
            }
            return text.ToString();
        }
    }
}
