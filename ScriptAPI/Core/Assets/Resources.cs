using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Loads the assets that the project lists under "resources", by path.</summary>
    public class Resources {
        /// <summary>Returns null if there is no such asset.</summary>
        public static Object Load(string path) => Load(path, typeof(Object));
        public static Object Load(string path, Type type) => INTERNAL_CALL_Load(path, type);
        /// <summary>Gives each prefab twice, as GameObject and as Transform; name the type that you want.</summary>
        public static Object[] LoadAll(string path) => LoadAll(path, typeof(Object));
        public static Object[] LoadAll(string path, Type type) => INTERNAL_CALL_LoadAll(path, type);
        public static Object GetBuiltinResource(Type type, string path, HideFlags flags) =>
            INTERNAL_CALL_GetBuiltinResource(type, path, flags);
        public static Object LoadAssetAtPath(string path, Type type) =>
            INTERNAL_CALL_LoadAssetAtPath(path, type);

        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Load(string path, Type type);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_LoadAll(string path, Type type);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_GetBuiltinResource(
            Type type, string path, HideFlags flags);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_LoadAssetAtPath(string path, Type type);
    }
}
