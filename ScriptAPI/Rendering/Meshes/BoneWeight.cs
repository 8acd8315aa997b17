namespace OrvelEngine {
    /// <summary>The bones that move a vertex, and their weights.</summary>
    public struct BoneWeight {
        // The field order matches the native struct.
        private float m_Weight0;
        private float m_Weight1;
        private float m_Weight2;
        private float m_Weight3;
        private int m_BoneIndex0;
        private int m_BoneIndex1;
        private int m_BoneIndex2;
        private int m_BoneIndex3;

        public float weight0 { get { return m_Weight0; } set { m_Weight0 = value; } }
        public float weight1 { get { return m_Weight1; } set { m_Weight1 = value; } }
        public float weight2 { get { return m_Weight2; } set { m_Weight2 = value; } }
        public float weight3 { get { return m_Weight3; } set { m_Weight3 = value; } }
        public int boneIndex0 { get { return m_BoneIndex0; } set { m_BoneIndex0 = value; } }
        public int boneIndex1 { get { return m_BoneIndex1; } set { m_BoneIndex1 = value; } }
        public int boneIndex2 { get { return m_BoneIndex2; } set { m_BoneIndex2 = value; } }
        public int boneIndex3 { get { return m_BoneIndex3; } set { m_BoneIndex3 = value; } }
    }
}
