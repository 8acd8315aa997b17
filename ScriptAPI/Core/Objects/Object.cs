using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A script's reference to a native engine object. When that is destroyed, the reference compares equal to null.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class Object {
        // The engine accesses these two by offset: they come first in every wrapper.
        private int instanceID;
        private IntPtr nativeObject;

        public extern string name { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern HideFlags hideFlags { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        public int GetInstanceID() => instanceID;
        public override int GetHashCode() => instanceID;
        public override bool Equals(object other) => CompareBaseObjects(this, other as Object);

        public static bool operator ==(Object x, Object y) => CompareBaseObjects(x, y);
        public static bool operator !=(Object x, Object y) => !CompareBaseObjects(x, y);
        public static implicit operator bool(Object exists) => !CompareBaseObjects(exists, null);

        /// <summary>
        /// Clones a game object with its children, or an asset. For a component it clones the game object, and returns
        /// the clone's component. All parts of the clone are active, also those that the original has switched off. It
        /// has only what data files store: a body's velocity, centerOfMass, inertiaTensor and maxAngularVelocity, or a
        /// wheel's motorTorque, are those of a new one.
        /// </summary>
        public static Object Instantiate(Object source) => Internal_CloneSingle(source);
        public static Object Instantiate(Object source, Vector3 position, Quaternion rotation) =>
            Internal_InstantiateSingle(source, position, rotation);

        public static void Destroy(Object obj) => Destroy(obj, 0);
        public static void Destroy(Object obj, float t) => INTERNAL_CALL_Destroy(obj, t);
        public static void DestroyObject(Object obj) => DestroyObject(obj, 0);
        public static void DestroyObject(Object obj, float t) => INTERNAL_CALL_DestroyObject(obj, t);
        public static void DestroyImmediate(Object obj) => DestroyImmediate(obj, false);
        public static void DestroyImmediate(Object obj, bool flag) =>
            INTERNAL_CALL_DestroyImmediate(obj, flag);
        /// <summary>
        /// Keeps a game object when a level is loaded. It is inactive meanwhile: the level's Awake cannot find it, its
        /// Start can. Its children are kept with it, but not those that have left it by then.
        /// </summary>
        public static void DontDestroyOnLoad(Object target) => INTERNAL_CALL_DontDestroyOnLoad(target);

        public static Object FindObjectOfType(Type type) {
            Object[] found = FindObjectsOfType(type);
            return found != null && found.Length > 0 ? found[0] : null;
        }

        public static Object[] FindObjectsOfType(Type type) => INTERNAL_CALL_FindObjectsOfType(type);
        public static Object[] FindSceneObjectsOfType(Type type) =>
            INTERNAL_CALL_FindSceneObjectsOfType(type);
        public static Object[] FindObjectsOfTypeIncludingAssets(Type type) =>
            INTERNAL_CALL_FindObjectsOfTypeIncludingAssets(type);
        public static Object[] FindObjectsOfTypeAll(Type type) => INTERNAL_CALL_FindObjectsOfTypeAll(type);

        private static bool CompareBaseObjects(Object lhs, Object rhs) =>
            INTERNAL_CALL_CompareBaseObjects(lhs, rhs);
        private static Object Internal_CloneSingle(Object data) => INTERNAL_CALL_Internal_CloneSingle(data);
        private static Object Internal_InstantiateSingle(Object data, Vector3 pos, Quaternion rot) =>
            INTERNAL_CALL_Internal_InstantiateSingle(data, ref pos, ref rot);

        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CompareBaseObjects(Object lhs, Object rhs);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Internal_CloneSingle(Object data);
        [MethodImpl(InternalCall)]
        private static extern Object INTERNAL_CALL_Internal_InstantiateSingle(
            Object data, ref Vector3 pos, ref Quaternion rot);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Destroy(Object obj, float t);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyObject(Object obj, float t);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyImmediate(Object obj, bool flag);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DontDestroyOnLoad(Object target);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_FindObjectsOfType(Type type);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_FindSceneObjectsOfType(Type type);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_FindObjectsOfTypeIncludingAssets(Type type);
        [MethodImpl(InternalCall)]
        private static extern Object[] INTERNAL_CALL_FindObjectsOfTypeAll(Type type);
    }
}
