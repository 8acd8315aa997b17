using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>Draws a ribbon through a list of points: two, and 1 metre wide, unless they are set.</summary>
    public class LineRenderer : Renderer {
        public void SetWidth(float start, float end) => INTERNAL_CALL_SetWidth(this, start, end);
        public void SetColors(Color start, Color end) => INTERNAL_CALL_SetColors(this, ref start, ref end);
        public void SetVertexCount(int count) => INTERNAL_CALL_SetVertexCount(this, count);
        public void SetPosition(int index, Vector3 position) =>
            INTERNAL_CALL_SetPosition(this, index, ref position);
        public extern bool useWorldSpace { [MethodImpl(InternalCall)] get; [MethodImpl(InternalCall)] set; }

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetWidth(LineRenderer self, float start, float end);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetColors(LineRenderer self, ref Color start, ref Color end);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetVertexCount(LineRenderer self, int count);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_SetPosition(LineRenderer self, int index,
                                                             ref Vector3 position);
    }
}
