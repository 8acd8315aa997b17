using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>A kind of tree. The bend factor scales how far it sways in the wind.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class TreePrototype {
        // The field order matches the native record.
        private GameObject m_Prefab;
        private float m_BendFactor;

        public GameObject prefab { get { return m_Prefab; } set { m_Prefab = value; } }
        public float bendFactor { get { return m_BendFactor; } set { m_BendFactor = value; } }
    }
}
