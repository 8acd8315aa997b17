using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>A kind of tree. Its bend factor tells how much it sways.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class TreePrototype {
        // Read by the engine, by their place.
        private GameObject m_Prefab;
        private float m_BendFactor;

        public GameObject prefab { get { return m_Prefab; } set { m_Prefab = value; } }
        public float bendFactor { get { return m_BendFactor; } set { m_BendFactor = value; } }
    }
}
