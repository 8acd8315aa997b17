using System;

namespace OrvelEngine {
    public struct Vector4 {
        public float x;
        public float y;
        public float z;
        public float w;

        public Vector4(float x, float y, float z, float w) {
            this.x = x;
            this.y = y;
            this.z = z;
            this.w = w;
        }
        public Vector4(float x, float y, float z) : this(x, y, z, 0) {}
        public Vector4(float x, float y) : this(x, y, 0, 0) {}

        public static Vector4 zero => new Vector4(0, 0, 0, 0);
        public static Vector4 one => new Vector4(1, 1, 1, 1);

        public float this[int index] {
            get {
                switch (index) {
                    case 0: return x;
                    case 1: return y;
                    case 2: return z;
                    case 3: return w;
                    default: throw NoSuchComponent();
                }
            }
            set {
                switch (index) {
                    case 0: x = value; break;
                    case 1: y = value; break;
                    case 2: z = value; break;
                    case 3: w = value; break;
                    default: throw NoSuchComponent();
                }
            }
        }

        private static Exception NoSuchComponent() =>
            new IndexOutOfRangeException("A Vector4 has the components 0 to 3.");

        public float length => Mathf.Sqrt(lengthSquared);
        public float lengthSquared => Dot(this, this);
        public float LengthSquared() => lengthSquared;
        public static float Length(Vector4 v) => v.length;
        public static float LengthSquared(Vector4 v) => v.lengthSquared;
        public static float Distance(Vector4 a, Vector4 b) => (a - b).length;

        /// <summary>The vector with length 1, or zero when it is too short to have a direction.</summary>
        public static Vector4 Normalize(Vector4 v) {
            float length = v.length;
            return length > Tolerance.NoLength ? v / length : zero;
        }
        public void NormalizeInPlace() { this = Normalize(this); }
        public Vector4 normalizedCopy => Normalize(this);

        public static float Dot(Vector4 a, Vector4 b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
        public static Vector4 MultiplyComponents(Vector4 a, Vector4 b) =>
            new Vector4(a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w);
        public void MultiplyComponentsInPlace(Vector4 s) { this = MultiplyComponents(this, s); }

        public static Vector4 Lerp(Vector4 from, Vector4 to, float t) {
            t = Mathf.ClampToUnit(t);
            return to * t + from * (1 - t);
        }

        /// <summary>The projection of a onto b; NaN when b is zero.</summary>
        public static Vector4 Project(Vector4 a, Vector4 b) => b * Dot(a, b) / Dot(b, b);

        public static Vector4 operator +(Vector4 a, Vector4 b) =>
            new Vector4(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w);
        public static Vector4 operator -(Vector4 a, Vector4 b) =>
            new Vector4(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w);
        public static Vector4 operator -(Vector4 v) => new Vector4(-v.x, -v.y, -v.z, -v.w);
        public static Vector4 operator *(Vector4 v, float d) =>
            new Vector4(v.x * d, v.y * d, v.z * d, v.w * d);
        public static Vector4 operator *(float d, Vector4 v) =>
            new Vector4(v.x * d, v.y * d, v.z * d, v.w * d);
        public static Vector4 operator /(Vector4 v, float d) =>
            new Vector4(v.x / d, v.y / d, v.z / d, v.w / d);

        /// <summary>Compares approximately; Equals compares exactly. With a NaN both == and != are false.</summary>
        public static bool operator ==(Vector4 a, Vector4 b) =>
            LengthSquared(a - b) < Tolerance.SameSquaredDistance;
        public static bool operator !=(Vector4 a, Vector4 b) =>
            LengthSquared(a - b) >= Tolerance.SameSquaredDistance;

        public static implicit operator Vector4(Vector3 v) => new Vector4(v.x, v.y, v.z, 0);
        public static implicit operator Vector3(Vector4 v) => new Vector3(v.x, v.y, v.z);

        public override bool Equals(object other) =>
            other is Vector4 that && x.Equals(that.x) && y.Equals(that.y) && z.Equals(that.z) &&
            w.Equals(that.w);
        public override int GetHashCode() =>
            x.GetHashCode() ^ (y.GetHashCode() << 2) ^ (z.GetHashCode() >> 2) ^ (w.GetHashCode() >> 1);
        public override string ToString() => Text.Format("({0}, {1}, {2}, {3})", x, y, z, w);
    }
}
