using System;
using System.Collections.Generic;

namespace OrvelEngine {
    /// <summary>Reads the attributes of a script class and its bases for the engine.</summary>
    public class AttributeHelperEngine {
        /// <summary>Returns null if nothing is required. Entries may be null.</summary>
        public static Type[] GetRequiredComponents(Type klass) {
            List<Type> required = null;
            for (Type c = klass; c != null && c != typeof(MonoBehaviour); c = c.BaseType) {
                object[] attributes = c.GetCustomAttributes(typeof(RequiredComponents), false);
                // By far the most common case: nothing to gather.
                if (required == null && attributes.Length == 1 && c.BaseType == typeof(MonoBehaviour)) {
                    var only = (RequiredComponents)attributes[0];
                    return new[] { only.type0, only.type1, only.type2 };
                }
                foreach (RequiredComponents attribute in attributes) {
                    if (required == null)
                        required = new List<Type>();
                    foreach (Type type in new[] { attribute.type0, attribute.type1, attribute.type2 }) {
                        if (type != null)
                            required.Add(type);
                    }
                }
            }
            return required == null ? null : required.ToArray();
        }

        public static bool CheckIsEditorScript(Type klass) {
            for (Type c = klass; c != null && c != typeof(MonoBehaviour); c = c.BaseType) {
                if (c.IsDefined(typeof(RunsInEditor), false))
                    return true;
            }
            return false;
        }
    }
}
