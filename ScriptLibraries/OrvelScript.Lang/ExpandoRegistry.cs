using System.Runtime.CompilerServices;

namespace OrvelScript.Lang {

    /// The added members of all objects. They are collected with their object, even if they refer back to it.
    public static class ExpandoRegistry {
        static readonly ConditionalWeakTable<object, Expando> expandos = new ConditionalWeakTable<object, Expando>();

        /// Null when the object has none.
        public static Expando Find(object target) {
            Expando found;
            expandos.TryGetValue(target, out found);
            return found;
        }

        public static Expando FindOrCreate(object target) {
            return expandos.GetValue(target, key => new Expando());
        }
    }
}
