using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>A set of layers: bit n stands for layer n.</summary>
    public struct LayerMask {
        private int m_Mask;

        public int value { get { return m_Mask; } set { m_Mask = value; } }

        public static implicit operator int(LayerMask mask) => mask.m_Mask;
        public static implicit operator LayerMask(int mask) => new LayerMask { m_Mask = mask };

        /// <summary>Returns an empty string for a layer without a name.</summary>
        public static string LayerToName(int layer) => INTERNAL_CALL_LayerToName(layer);
        /// <summary>Returns -1 if no layer has that name.</summary>
        public static int NameToLayer(string layerName) => INTERNAL_CALL_NameToLayer(layerName);

        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_LayerToName(int layer);
        [MethodImpl(InternalCall)]
        private static extern int INTERNAL_CALL_NameToLayer(string layerName);
    }
}
