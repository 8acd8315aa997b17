using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A named collection of assets within the game's data.</summary>
    public class AssetBundle : Object {
        public extern Object mainAsset { [MethodImpl(InternalCall)] get; }

        public Object Load(string name) => Load(name, typeof(Object));
        public Object Load(string name, Type type) => INTERNAL_CALL_Load(this, name, type);
        public Object[] LoadAll() => LoadAll(typeof(Object));
        public Object[] LoadAll(Type type) => INTERNAL_CALL_LoadAll(this, type);
        public void Preload(string name) => INTERNAL_CALL_Preload(this, name);

        /// <summary>
        /// Only logs an error: bundles that are part of the game's data cannot be unloaded.
        /// </summary>
        public void Unload(bool unloadAllLoadedObjects) => INTERNAL_CALL_Unload(this, unloadAllLoadedObjects);

        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Load(AssetBundle self, string name, Type type);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_LoadAll(AssetBundle self, Type type);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Preload(AssetBundle self, string name);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Unload(AssetBundle self, bool unloadAllLoadedObjects);
    }
}
