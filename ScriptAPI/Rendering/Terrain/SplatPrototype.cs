using System.Runtime.InteropServices;

namespace OrvelEngine {
    /// <summary>A ground texture and the size of one tile of it in the world.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public class SplatPrototype {
        // The field order matches the native record.
        private Texture2D m_Texture;
        private Vector2 m_TileSize = new Vector2(15, 15);

        public Texture2D texture { get { return m_Texture; } set { m_Texture = value; } }
        public Vector2 tileSize { get { return m_TileSize; } set { m_TileSize = value; } }
    }
}
