using System;

namespace Boo.Lang {

    /// Makes a static function a member of the class of its first argument, for members looked up at run time.
    [AttributeUsage(AttributeTargets.Method)]
    public sealed class ExtensionAttribute : Attribute {
        public readonly string memberName;

        public ExtensionAttribute(string memberName) {
            this.memberName = memberName;
        }
    }
}
