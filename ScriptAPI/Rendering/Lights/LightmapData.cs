using System.Runtime.InteropServices;

namespace OrvelEngine {
    [StructLayout(LayoutKind.Sequential)]
    public class LightmapData {
        // Read and filled by the engine.
        private Texture2D m_Lightmap;

        public Texture2D lightmap { get { return m_Lightmap; } set { m_Lightmap = value; } }
    }
}
