namespace OrvelEngine {
    /// <summary>An axis-aligned rectangle, given by its minimum corner and its size.</summary>
    public struct Rect {
        // The engine relies on the order of these four fields.
        private float m_X;
        private float m_Y;
        private float m_Width;
        private float m_Height;

        public Rect(float x, float y, float width, float height) {
            m_X = x;
            m_Y = y;
            m_Width = width;
            m_Height = height;
        }
        public void Set(float x, float y, float width, float height) { this = new Rect(x, y, width, height); }
        public static Rect FromMinMax(float minX, float minY, float maxX, float maxY) =>
            new Rect(minX, minY, maxX - minX, maxY - minY);

        public float x { get { return m_X; } set { m_X = value; } }
        public float y { get { return m_Y; } set { m_Y = value; } }
        public float width { get { return m_Width; } set { m_Width = value; } }
        public float height { get { return m_Height; } set { m_Height = value; } }

        public float left => x;
        public float top => y;
        public float right => x + width;
        public float bottom => y + height;

        /// <summary>Setting an edge leaves the opposite one where it is.</summary>
        public float minX {
            get { return x; }
            set {
                width = width + x - value;
                x = value;
            }
        }
        public float minY {
            get { return y; }
            set {
                height = height + y - value;
                y = value;
            }
        }
        public float maxX { get { return width + x; } set { width = value - x; } }
        public float maxY { get { return height + y; } set { height = value - y; } }

        /// <summary>The edges at x and y belong to the rectangle, the opposite ones do not.</summary>
        public bool Contains(Vector2 point) =>
            point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
        public bool Contains(Vector3 point) => Contains(new Vector2(point.x, point.y));

        public static bool operator ==(Rect a, Rect b) =>
            a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
        public static bool operator !=(Rect a, Rect b) => !(a == b);

        public override bool Equals(object other) =>
            other is Rect that && x.Equals(that.x) && y.Equals(that.y) && width.Equals(that.width) &&
            height.Equals(that.height);
        public override int GetHashCode() =>
            x.GetHashCode() ^ (width.GetHashCode() << 2) ^ (y.GetHashCode() >> 2) ^
            (height.GetHashCode() >> 1);
        public override string ToString() =>
            Text.Format("(x:{0}, y:{1}, width:{2}, height:{3})", x, y, width, height);
    }
}
