using System.Collections;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The base of every script. The engine finds a script's callbacks (Awake, Start, Update and the
    /// others) by their names. Times are seconds of game time.
    /// </summary>
    public class MonoBehaviour : Behaviour {
        [MethodImpl(InternalCall)]
        public extern MonoBehaviour();

        /// <summary>Whether OnGUI takes part in automatic layout.</summary>
        public extern bool useGUILayout { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        public void Invoke(string methodName, float time) => INTERNAL_CALL_Invoke(this, methodName, time);
        public void InvokeRepeating(string methodName, float time, float repeatRate) =>
            INTERNAL_CALL_InvokeRepeating(this, methodName, time, repeatRate);
        public void CancelInvoke() => Internal_CancelInvokeAll();
        public void CancelInvoke(string methodName) => INTERNAL_CALL_CancelInvoke(this, methodName);
        public bool IsInvoking() => Internal_IsInvokingAll();
        public bool IsInvoking(string methodName) => INTERNAL_CALL_IsInvoking(this, methodName);

        /// <summary>
        /// Runs the routine up to its first yield at once. Returns null if it finished without yielding.
        /// </summary>
        public Coroutine StartCoroutine(IEnumerator routine) => StartCoroutine_Auto(routine);
        public Coroutine StartCoroutine_Auto(IEnumerator routine) =>
            INTERNAL_CALL_StartCoroutine_Auto(this, routine);
        public Coroutine StartCoroutine(string methodName) => StartCoroutine(methodName, null);
        public Coroutine StartCoroutine(string methodName, object value) =>
            INTERNAL_CALL_StartCoroutine(this, methodName, value);

        /// <summary>
        /// Stops the coroutines that were started by this name, but not the one that calls it: end that by yield break.
        /// </summary>
        public void StopCoroutine(string methodName) => INTERNAL_CALL_StopCoroutine(this, methodName);
        /// <summary>Like StopCoroutine, it spares the coroutine that calls it.</summary>
        public void StopAllCoroutines() => INTERNAL_CALL_StopAllCoroutines(this);

        public static void LogMessage(object message) => Debug.Log(message);

        private void Internal_CancelInvokeAll() => INTERNAL_CALL_Internal_CancelInvokeAll(this);
        private bool Internal_IsInvokingAll() => INTERNAL_CALL_Internal_IsInvokingAll(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_CancelInvokeAll(MonoBehaviour self);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Internal_IsInvokingAll(MonoBehaviour self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Invoke(MonoBehaviour self, string methodName, float time);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_InvokeRepeating(MonoBehaviour self, string methodName,
                                                                 float time, float repeatRate);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_CancelInvoke(MonoBehaviour self, string methodName);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_IsInvoking(MonoBehaviour self, string methodName);
        [MethodImpl(InternalCall)]
        private static extern Coroutine INTERNAL_CALL_StartCoroutine_Auto(
            MonoBehaviour self, IEnumerator routine);
        [MethodImpl(InternalCall)]
        private static extern Coroutine INTERNAL_CALL_StartCoroutine(
            MonoBehaviour self, string methodName, object value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_StopCoroutine(MonoBehaviour self, string methodName);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_StopAllCoroutines(MonoBehaviour self);
    }
}
