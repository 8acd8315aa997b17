using System;

namespace OrvelEngine {
    /// <summary>Components that the script needs on its game object; they are added with it.</summary>
    [AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
    public class RequiredComponents : Attribute {
        public Type type0;
        public Type type1;
        public Type type2;

        public RequiredComponents(Type type0) : this(type0, null, null) {}
        public RequiredComponents(Type type0, Type type1) : this(type0, type1, null) {}
        public RequiredComponents(Type type0, Type type1, Type type2) {
            this.type0 = type0;
            this.type1 = type1;
            this.type2 = type2;
        }
    }
}
