using System;

namespace OrvelEngine {
    /// <summary>Red, green, blue and alpha, 0 to 1 each; arithmetic may leave that range.</summary>
    public struct Color {
        public float r;
        public float g;
        public float b;
        public float a;

        public Color(float r, float g, float b, float a) {
            this.r = r;
            this.g = g;
            this.b = b;
            this.a = a;
        }
        public Color(float r, float g, float b) : this(r, g, b, 1) {}

        public static Color red => new Color(1, 0, 0);
        public static Color green => new Color(0, 1, 0);
        public static Color blue => new Color(0, 0, 1);
        public static Color white => new Color(1, 1, 1);
        public static Color black => new Color(0, 0, 0);
        /// <summary>A warm yellow, not the mixture of red and green.</summary>
        public static Color yellow => new Color(1, 235f / 255, 4f / 255);
        public static Color cyan => new Color(0, 1, 1);
        public static Color magenta => new Color(1, 0, 1);
        public static Color gray => new Color(0.5f, 0.5f, 0.5f);
        public static Color grey => gray;
        public static Color transparent => new Color(0, 0, 0, 0);

        public float this[int index] {
            get {
                switch (index) {
                    case 0: return r;
                    case 1: return g;
                    case 2: return b;
                    case 3: return a;
                    default: throw NoSuchChannel();
                }
            }
            set {
                switch (index) {
                    case 0: r = value; break;
                    case 1: g = value; break;
                    case 2: b = value; break;
                    case 3: a = value; break;
                    default: throw NoSuchChannel();
                }
            }
        }

        private static Exception NoSuchChannel() =>
            new IndexOutOfRangeException("A Color has the channels 0 to 3.");

        /// <summary>The perceived brightness; alpha is ignored.</summary>
        public float luminance => 0.299f * r + 0.587f * g + 0.114f * b;

        public static Color Lerp(Color a, Color b, float t) => a + (b - a) * Mathf.ClampToUnit(t);

        public static Color operator +(Color a, Color b) =>
            new Color(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a);
        public static Color operator -(Color a, Color b) =>
            new Color(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
        public static Color operator *(Color a, Color b) =>
            new Color(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a);
        public static Color operator *(Color c, float d) => new Color(c.r * d, c.g * d, c.b * d, c.a * d);
        public static Color operator *(float d, Color c) => new Color(c.r * d, c.g * d, c.b * d, c.a * d);
        public static Color operator /(Color c, float d) => new Color(c.r / d, c.g / d, c.b / d, c.a / d);

        public static implicit operator Vector4(Color c) => new Vector4(c.r, c.g, c.b, c.a);
        public static implicit operator Color(Vector4 v) => new Color(v.x, v.y, v.z, v.w);

        public override string ToString() => Text.Format("({0}, {1}, {2}, {3})", r, g, b, a);
    }
}
