using System;
using System.Collections;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>An object in the scene: a name, a transform and the components attached to it.</summary>
    public class GameObject : Object {
        public GameObject() : this(null) {}
        public GameObject(string name) { Internal_CreateGameObject(this, name); }
        public GameObject(string name, params Type[] components) : this(name) {
            foreach (Type component in components)
                AddComponent(component);
        }

        public static GameObject CreatePrimitive(PrimitiveType type) => INTERNAL_CALL_CreatePrimitive(type);

        public GameObject gameObject => this;
        public extern bool isStatic { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern int layer { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        /// <summary>
        /// Switching an object off releases its animation states, so set them up in OnEnable. Its Invoke calls and
        /// coroutines go on. SendMessage does not reach it, and a trigger that it was in gets no OnTriggerExit.
        /// </summary>
        public extern bool active { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }
        public extern string tag { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        public extern Transform transform { [MethodImpl(InternalCall)] get; }
        public extern Rigidbody rigidbody { [MethodImpl(InternalCall)] get; }
        public extern Camera camera { [MethodImpl(InternalCall)] get; }
        public extern Light light { [MethodImpl(InternalCall)] get; }
        public extern Animation animation { [MethodImpl(InternalCall)] get; }
        public extern ConstantForce constantForce { [MethodImpl(InternalCall)] get; }
        public extern Renderer renderer { [MethodImpl(InternalCall)] get; }
        public extern AudioSource audio { [MethodImpl(InternalCall)] get; }
        public extern GUIText guiText { [MethodImpl(InternalCall)] get; }
        public extern NetworkView networkView { [MethodImpl(InternalCall)] get; }
        public extern GUIElement guiElement { [MethodImpl(InternalCall)] get; }
        public extern GUITexture guiTexture { [MethodImpl(InternalCall)] get; }
        public extern Collider collider { [MethodImpl(InternalCall)] get; }
        public extern HingeJoint hingeJoint { [MethodImpl(InternalCall)] get; }
        public extern ParticleEmitter particleEmitter { [MethodImpl(InternalCall)] get; }

        public Component GetComponent(Type type) => INTERNAL_CALL_GetComponent(this, type);
        public Component GetComponent(string type) => GetComponentByName(type);
        public Component GetComponentByName(string type) => INTERNAL_CALL_GetComponentByName(this, type);
        public Component[] GetComponents(Type type) => INTERNAL_CALL_GetComponents(this, type);

        /// <summary>
        /// Also adds components that have no class here, such as the MeshRenderer that every mesh made by a script
        /// needs.
        /// </summary>
        public Component AddComponent(string className) => INTERNAL_CALL_AddComponent(this, className);
        public Component AddComponent(Type componentType) => AddComponent(componentType.ToString());

        /// <summary>
        /// Returns the first component of the type on this object or its descendants. Inactive objects are skipped,
        /// but not their children.
        /// </summary>
        public Component FindComponentInHierarchy(Type type) {
            if (active) {
                Component own = GetComponent(type);
                if (own)
                    return own;
            }
            Transform place = transform;
            if (place) {
                foreach (Transform child in place) {
                    Component found = child.gameObject.FindComponentInHierarchy(type);
                    if (found)
                        return found;
                }
            }
            return null;
        }

        public Component[] FindComponentsInHierarchy(Type type) => FindComponentsInHierarchy(type, false);
        public Component[] FindComponentsInHierarchy(Type type, bool includeInactive) {
            var found = new ArrayList();
            CollectComponentsInHierarchy(type, found, includeInactive);
            return (Component[])found.ToArray(typeof(Component));
        }

        public void CollectComponentsInHierarchy(Type type, ArrayList list, bool includeInactive) {
            if (includeInactive || active)
                list.AddRange(GetComponents(type));
            Transform place = transform;
            if (place) {
                foreach (Transform child in place)
                    child.gameObject.CollectComponentsInHierarchy(type, list, includeInactive);
            }
        }

        /// <summary>Activates or deactivates this object and its descendants, the deepest first.</summary>
        public void SetActiveWithChildren(bool state) {
            foreach (Transform child in transform)
                child.gameObject.SetActiveWithChildren(state);
            active = state;
        }

        public bool CompareTag(string tag) => INTERNAL_CALL_CompareTag(this, tag);
        public static GameObject Find(string name) => INTERNAL_CALL_Find(name);
        public static GameObject FindWithTag(string tag) => FindGameObjectWithTag(tag);
        public static GameObject FindGameObjectWithTag(string tag) =>
            INTERNAL_CALL_FindGameObjectWithTag(tag);
        public static GameObject[] FindGameObjectsWithTag(string tag) =>
            INTERNAL_CALL_FindGameObjectsWithTag(tag);

        public void SendMessage(string methodName) =>
            SendMessage(methodName, null, SendMessageOptions.Default);
        public void SendMessage(string methodName, object value) =>
            SendMessage(methodName, value, SendMessageOptions.Default);
        public void SendMessage(string methodName, SendMessageOptions options) =>
            SendMessage(methodName, null, options);
        public void SendMessage(string methodName, object value, SendMessageOptions options) =>
            INTERNAL_CALL_SendMessage(this, methodName, value, options);

        public void SendMessageUpwards(string methodName) =>
            SendMessageUpwards(methodName, null, SendMessageOptions.Default);
        public void SendMessageUpwards(string methodName, object value) =>
            SendMessageUpwards(methodName, value, SendMessageOptions.Default);
        public void SendMessageUpwards(string methodName, SendMessageOptions options) =>
            SendMessageUpwards(methodName, null, options);
        public void SendMessageUpwards(string methodName, object value, SendMessageOptions options) =>
            INTERNAL_CALL_SendMessageUpwards(this, methodName, value, options);

        public void BroadcastMessage(string methodName) =>
            BroadcastMessage(methodName, null, SendMessageOptions.Default);
        public void BroadcastMessage(string methodName, object value) =>
            BroadcastMessage(methodName, value, SendMessageOptions.Default);
        public void BroadcastMessage(string methodName, SendMessageOptions options) =>
            BroadcastMessage(methodName, null, options);
        public void BroadcastMessage(string methodName, object value, SendMessageOptions options) =>
            INTERNAL_CALL_BroadcastMessage(this, methodName, value, options);

        public void SampleAnimation(AnimationClip clip, float time) =>
            INTERNAL_CALL_SampleAnimation(this, clip, time);
        public void PlayAnimation(AnimationClip animation) => INTERNAL_CALL_PlayAnimation(this, animation);
        public void StopAnimation() => INTERNAL_CALL_StopAnimation(this);

        private static void Internal_CreateGameObject(GameObject wrapper, string name) =>
            INTERNAL_CALL_Internal_CreateGameObject(wrapper, name);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CreateGameObject(GameObject wrapper, string name);
        [MethodImpl(InternalCall)]
        private static extern GameObject INTERNAL_CALL_CreatePrimitive(PrimitiveType type);
        [MethodImpl(InternalCall)]
        private static extern Component INTERNAL_CALL_GetComponent(GameObject self, Type type);
        [MethodImpl(InternalCall)]
        private static extern Component INTERNAL_CALL_GetComponentByName(GameObject self, string type);
        [MethodImpl(InternalCall)]
        private static extern Component[] INTERNAL_CALL_GetComponents(GameObject self, Type type);
        [MethodImpl(InternalCall)]
        private static extern Component INTERNAL_CALL_AddComponent(GameObject self, string className);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CompareTag(GameObject self, string tag);
        [MethodImpl(InternalCall)]
        private static extern GameObject INTERNAL_CALL_Find(string name);
        [MethodImpl(InternalCall)]
        private static extern GameObject INTERNAL_CALL_FindGameObjectWithTag(string tag);
        [MethodImpl(InternalCall)]
        private static extern GameObject[] INTERNAL_CALL_FindGameObjectsWithTag(string tag);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SendMessage(GameObject self, string methodName, object value,
                                                             SendMessageOptions options);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SendMessageUpwards(
            GameObject self, string methodName, object value, SendMessageOptions options);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_BroadcastMessage(
            GameObject self, string methodName, object value, SendMessageOptions options);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SampleAnimation(GameObject self, AnimationClip clip,
                                                                 float time);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_PlayAnimation(GameObject self, AnimationClip animation);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_StopAnimation(GameObject self);
    }
}
