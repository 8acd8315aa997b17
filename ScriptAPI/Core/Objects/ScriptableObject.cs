using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>The base of script classes whose objects are assets instead of components.</summary>
    public class ScriptableObject : Object {
        [MethodImpl(InternalCall)]
        public extern ScriptableObject();

        public static ScriptableObject CreateInstance(string className) =>
            INTERNAL_CALL_CreateInstance(className);
        public void SetDirty() => INTERNAL_CALL_SetDirty(this);

        [MethodImpl(InternalCall)]
        private static extern ScriptableObject INTERNAL_CALL_CreateInstance(string className);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetDirty(ScriptableObject self);
    }
}
