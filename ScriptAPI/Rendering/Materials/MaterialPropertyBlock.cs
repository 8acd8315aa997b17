using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Property values that override those of the material in Graphics.DrawMesh.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class MaterialPropertyBlock {
        private IntPtr nativeBlock;

        public MaterialPropertyBlock() { InitBlock(); }
        ~MaterialPropertyBlock() { DestroyBlock(); }

        public void AddFloat(string name, float value) => AddFloat(Shader.PropertyToID(name), value);
        public void AddFloat(int nameID, float value) => INTERNAL_CALL_AddFloat(this, nameID, value);
        public void AddVector(string name, Vector4 value) => AddVector(Shader.PropertyToID(name), value);
        public void AddVector(int nameID, Vector4 value) => INTERNAL_CALL_AddVector(this, nameID, ref value);
        public void AddColor(string name, Color value) => AddColor(Shader.PropertyToID(name), value);
        public void AddColor(int nameID, Color value) => INTERNAL_CALL_AddColor(this, nameID, ref value);
        public void AddMatrix(string name, Matrix4x4 value) => AddMatrix(Shader.PropertyToID(name), value);
        public void AddMatrix(int nameID, Matrix4x4 value) =>
            INTERNAL_CALL_AddMatrix(this, nameID, ref value);
        public void Clear() => INTERNAL_CALL_Clear(this);

        private void InitBlock() => INTERNAL_CALL_InitBlock(this);
        private void DestroyBlock() => INTERNAL_CALL_DestroyBlock(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddFloat(MaterialPropertyBlock self, int nameID,
                                                          float value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddVector(MaterialPropertyBlock self, int nameID,
                                                           ref Vector4 value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddColor(MaterialPropertyBlock self, int nameID,
                                                          ref Color value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_AddMatrix(MaterialPropertyBlock self, int nameID,
                                                           ref Matrix4x4 value);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Clear(MaterialPropertyBlock self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_InitBlock(MaterialPropertyBlock self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyBlock(MaterialPropertyBlock self);
    }
}
