namespace OrvelEngine {
    public struct Resolution {
        // The engine accesses these fields by offset: keep their order.
        private int m_Width;
        private int m_Height;
        private int m_RefreshRate;

        public int width { get { return m_Width; } set { m_Width = value; } }
        public int height { get { return m_Height; } set { m_Height = value; } }
        public int refreshRate { get { return m_RefreshRate; } set { m_RefreshRate = value; } }
    }
}
