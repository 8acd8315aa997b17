using System;

namespace OrvelEngine {
    public struct Vector2 {
        public float x;
        public float y;

        public Vector2(float x, float y) {
            this.x = x;
            this.y = y;
        }

        public static Vector2 zero => new Vector2(0, 0);
        public static Vector2 axisX => new Vector2(1, 0);
        public static Vector2 axisY => new Vector2(0, 1);

        public float this[int index] {
            get {
                switch (index) {
                    case 0: return x;
                    case 1: return y;
                    default: throw NoSuchComponent();
                }
            }
            set {
                switch (index) {
                    case 0: x = value; break;
                    case 1: y = value; break;
                    default: throw NoSuchComponent();
                }
            }
        }

        private static Exception NoSuchComponent() =>
            new IndexOutOfRangeException("A Vector2 has the components 0 and 1.");

        public float length => Mathf.Sqrt(x * x + y * y);
        public float lengthSquared => x * x + y * y;
        public float LengthSquared() => lengthSquared;
        public static float LengthSquared(Vector2 v) => v.lengthSquared;
        public static float Distance(Vector2 a, Vector2 b) => (a - b).length;
        public static float Dot(Vector2 a, Vector2 b) => a.x * b.x + a.y * b.y;
        public static Vector2 MultiplyComponents(Vector2 a, Vector2 b) => new Vector2(a.x * b.x, a.y * b.y);

        public static Vector2 operator +(Vector2 a, Vector2 b) => new Vector2(a.x + b.x, a.y + b.y);
        public static Vector2 operator -(Vector2 a, Vector2 b) => new Vector2(a.x - b.x, a.y - b.y);
        public static Vector2 operator -(Vector2 v) => new Vector2(-v.x, -v.y);
        public static Vector2 operator *(Vector2 v, float d) => new Vector2(v.x * d, v.y * d);
        public static Vector2 operator *(float d, Vector2 v) => new Vector2(v.x * d, v.y * d);
        public static Vector2 operator /(Vector2 v, float d) => new Vector2(v.x / d, v.y / d);

        /// <summary>Compares approximately; Equals compares exactly. With a NaN both == and != are false.</summary>
        public static bool operator ==(Vector2 a, Vector2 b) =>
            LengthSquared(a - b) < Tolerance.SameSquaredDistance;
        public static bool operator !=(Vector2 a, Vector2 b) =>
            LengthSquared(a - b) >= Tolerance.SameSquaredDistance;

        public static implicit operator Vector2(Vector3 v) => new Vector2(v.x, v.y);
        public static implicit operator Vector3(Vector2 v) => new Vector3(v.x, v.y, 0);

        public override bool Equals(object other) =>
            other is Vector2 that && x.Equals(that.x) && y.Equals(that.y);
        public override int GetHashCode() => x.GetHashCode() ^ (y.GetHashCode() << 2);
        public override string ToString() => Text.Format("({0}, {1})", x, y);
    }
}
