using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A part of a game object. Most members act on the game object that it is attached to.</summary>
    public class Component : Object {
        public extern GameObject gameObject { [MethodImpl(InternalCall)] get; }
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
        public Component GetComponent(string type) => gameObject.GetComponent(type);
        public Component[] GetComponents(Type type) => INTERNAL_CALL_GetComponents(this, type);
        public Component FindComponentInHierarchy(Type type) => gameObject.FindComponentInHierarchy(type);
        public Component[] FindComponentsInHierarchy(Type type) => FindComponentsInHierarchy(type, false);
        public Component[] FindComponentsInHierarchy(Type type, bool includeInactive) =>
            gameObject.FindComponentsInHierarchy(type, includeInactive);
        public bool CompareTag(string tag) => INTERNAL_CALL_CompareTag(this, tag);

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

        [MethodImpl(InternalCall)]
        private static extern Component INTERNAL_CALL_GetComponent(Component self, Type type);
        [MethodImpl(InternalCall)]
        private static extern Component[] INTERNAL_CALL_GetComponents(Component self, Type type);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_CompareTag(Component self, string tag);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SendMessage(Component self, string methodName, object value,
                                                             SendMessageOptions options);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SendMessageUpwards(
            Component self, string methodName, object value, SendMessageOptions options);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_BroadcastMessage(
            Component self, string methodName, object value, SendMessageOptions options);
    }
}
