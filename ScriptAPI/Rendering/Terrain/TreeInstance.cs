using System;

namespace OrvelEngine {
    /// <summary>
    /// One tree. Its position runs from 0 to 1 over the terrain's width, height and length. Trees sort by
    /// descending distance from the camera.
    /// </summary>
    public struct TreeInstance : IComparable {
        // The field order matches the native struct.
        private Vector3 m_Position;
        private float m_WidthScale;
        private float m_HeightScale;
        private Color32 m_Color;
        private Color32 m_LightmapColor;
        private int m_PrototypeIndex;
        private float m_SortDistance;

        public Vector3 position { get { return m_Position; } set { m_Position = value; } }
        public float widthScale { get { return m_WidthScale; } set { m_WidthScale = value; } }
        public float heightScale { get { return m_HeightScale; } set { m_HeightScale = value; } }
        public Color color { get { return m_Color; } set { m_Color = value; } }
        public Color lightmapColor { get { return m_LightmapColor; } set { m_LightmapColor = value; } }
        public int prototypeIndex { get { return m_PrototypeIndex; } set { m_PrototypeIndex = value; } }
        /// <summary>The squared distance to the camera, while trees are drawn.</summary>
        public float sortDistance { get { return m_SortDistance; } set { m_SortDistance = value; } }
        internal Vector3 Scale => new Vector3(m_WidthScale, m_HeightScale, m_WidthScale);

        public int CompareTo(object other) => sortDistance <= ((TreeInstance)other).sortDistance ? 1 : -1;
        public static TreeInstance Duplicate(TreeInstance instance) => instance;
    }
}
