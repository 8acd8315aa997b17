using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A view's state, valid only while OnSerializeNetworkView runs. Serialize writes a value or replaces it
    /// with the received one, and must be called in the same order on both sides. A change below maxDelta may
    /// not be sent. Another player can send any number: limit the length of a list before reading it.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class BitStream {
        private const float SmallestDelta = 0.00001f;

        private IntPtr nativePacker;

        public extern bool isReading { [MethodImpl(InternalCall)] get; }
        public extern bool isWriting { [MethodImpl(InternalCall)] get; }

        public void Serialize(ref bool value) {
            int number = value ? 1 : 0;
            Serializeb(ref number);
            value = number != 0;
        }
        /// <summary>Sends only the character's low byte.</summary>
        public void Serialize(ref char value) => Serializec(ref value);
        public void Serialize(ref short value) => Serializes(ref value);
        public void Serialize(ref int value) => Serializei(ref value);
        public void Serialize(ref float value) => Serialize(ref value, SmallestDelta);
        public void Serialize(ref float value, float maxDelta) => Serializef(ref value, maxDelta);
        public void Serialize(ref Quaternion value) => Serialize(ref value, SmallestDelta);
        public void Serialize(ref Quaternion value, float maxDelta) => Serializeq(ref value, maxDelta);
        public void Serialize(ref Vector3 value) => Serialize(ref value, SmallestDelta);
        public void Serialize(ref Vector3 value, float maxDelta) => Serializev(ref value, maxDelta);
        public void Serialize(ref NetworkPlayer value) {
            int index = value.Index;
            Serializei(ref index);
            value = new NetworkPlayer(index);
        }
        public void Serialize(ref NetworkViewID value) => Serializen(ref value);
        /// <summary>Sends at most the first 4095 bytes of the text's UTF-8 form.</summary>
        public void Serialize(ref string value) => INTERNAL_CALL_Serialize(this, ref value);

        private void Serializeb(ref int value) => INTERNAL_CALL_Serializeb(this, ref value);
        private void Serializec(ref char value) => INTERNAL_CALL_Serializec(this, ref value);
        private void Serializes(ref short value) => INTERNAL_CALL_Serializes(this, ref value);
        private void Serializei(ref int value) => INTERNAL_CALL_Serializei(this, ref value);
        private void Serializef(ref float value, float maxDelta) =>
            INTERNAL_CALL_Serializef(this, ref value, maxDelta);
        private void Serializeq(ref Quaternion value, float maxDelta) =>
            INTERNAL_CALL_Serializeq(this, ref value, maxDelta);
        private void Serializev(ref Vector3 value, float maxDelta) =>
            INTERNAL_CALL_Serializev(this, ref value, maxDelta);
        private void Serializen(ref NetworkViewID value) => INTERNAL_CALL_Serializen(this, ref value);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializeb(BitStream self, ref int value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializec(BitStream self, ref char value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializes(BitStream self, ref short value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializei(BitStream self, ref int value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializef(BitStream self, ref float value, float maxDelta);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializeq(BitStream self, ref Quaternion value,
                                                            float maxDelta);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializev(BitStream self, ref Vector3 value,
                                                            float maxDelta);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serializen(BitStream self, ref NetworkViewID value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Serialize(BitStream self, ref string value);
    }
}
