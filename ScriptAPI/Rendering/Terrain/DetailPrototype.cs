using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>A kind of grass or small plant, made from a mesh or a texture.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class DetailPrototype {
        // The field order matches the native record.
        private GameObject m_ObjectPrototype;
        private Texture2D m_TexturePrototype;
        private Color m_ColorA = new Color32(67, 249, 42, 255);
        private Color m_ColorB = new Color32(205, 188, 26, 255);
        private float m_WidthMin = 1;
        private float m_WidthMax = 2;
        private float m_HeightMin = 1;
        private float m_HeightMax = 2;
        private float m_FactorA = 0.1f;
        private float m_FactorB = 0.1f;
        private float m_FactorC = 1;
        private int m_FlagA;
        private DetailRenderMode m_RenderMode = DetailRenderMode.GrassBillboard;
        private int m_FlagB;

        public GameObject objectPrototype {
            get { return m_ObjectPrototype; }
            set { m_ObjectPrototype = value; }
        }
        public Texture2D texturePrototype {
            get { return m_TexturePrototype; }
            set { m_TexturePrototype = value; }
        }
        /// <summary>
        /// A noise pattern varies the plants between colorA at full size and colorB at minimum size.
        /// </summary>
        public Color colorA { get { return m_ColorA; } set { m_ColorA = value; } }
        public Color colorB { get { return m_ColorB; } set { m_ColorB = value; } }
        public float widthMin { get { return m_WidthMin; } set { m_WidthMin = value; } }
        public float widthMax { get { return m_WidthMax; } set { m_WidthMax = value; } }
        public float heightMin { get { return m_HeightMin; } set { m_HeightMin = value; } }
        public float heightMax { get { return m_HeightMax; } set { m_HeightMax = value; } }
        /// <summary>The frequency of the noise pattern, per world unit.</summary>
        public float factorA { get { return m_FactorA; } set { m_FactorA = value; } }
        /// <summary>How far the tips move with the wind.</summary>
        public float factorB { get { return m_FactorB; } set { m_FactorB = value; } }
        /// <summary>How much the ground's lightmap darkens the plants, 0 to 1.</summary>
        public float factorC { get { return m_FactorC; } set { m_FactorC = value; } }
        /// <summary>Whether the plant is the object rather than the texture.</summary>
        public bool flagA { get { return m_FlagA != 0; } set { m_FlagA = value ? 1 : 0; } }
        public DetailRenderMode renderMode { get { return m_RenderMode; } set { m_RenderMode = value; } }
        /// <summary>Whether only the lightmap's brightness is used, and not its colour.</summary>
        public bool flagB { get { return m_FlagB != 0; } set { m_FlagB = value ? 1 : 0; } }
    }
}
