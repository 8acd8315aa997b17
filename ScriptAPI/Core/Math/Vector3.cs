using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    public struct Vector3 {
        public float x;
        public float y;
        public float z;

        public Vector3(float x, float y, float z) {
            this.x = x;
            this.y = y;
            this.z = z;
        }
        public Vector3(float x, float y) : this(x, y, 0) {}

        public static Vector3 zero => new Vector3(0, 0, 0);
        public static Vector3 one => new Vector3(1, 1, 1);
        public static Vector3 axisX => new Vector3(1, 0, 0);
        public static Vector3 axisY => new Vector3(0, 1, 0);
        public static Vector3 axisZ => new Vector3(0, 0, 1);
        public static Vector3 unitZ => axisZ;
        public static Vector3 negativeAxisX => new Vector3(-1, 0, 0);
        public static Vector3 negativeAxisY => new Vector3(0, -1, 0);
        public static Vector3 negativeAxisZ => new Vector3(0, 0, -1);

        public float this[int index] {
            get {
                switch (index) {
                    case 0: return x;
                    case 1: return y;
                    case 2: return z;
                    default: throw NoSuchComponent();
                }
            }
            set {
                switch (index) {
                    case 0: x = value; break;
                    case 1: y = value; break;
                    case 2: z = value; break;
                    default: throw NoSuchComponent();
                }
            }
        }

        private static Exception NoSuchComponent() =>
            new IndexOutOfRangeException("A Vector3 has the components 0 to 2.");

        public float length => Mathf.Sqrt(lengthSquared);
        public float lengthSquared => x * x + y * y + z * z;
        public static float Length(Vector3 v) => v.length;
        public static float LengthSquared(Vector3 v) => v.lengthSquared;
        public static float Distance(Vector3 a, Vector3 b) => (a - b).length;

        /// <summary>The vector with length 1, or zero when it is too short to have a direction.</summary>
        public static Vector3 Normalize(Vector3 v) {
            float length = v.length;
            return length > Tolerance.NoLength ? v / length : zero;
        }
        public void NormalizeInPlace() { this = Normalize(this); }
        public Vector3 normalizedCopy => Normalize(this);

        public static float Dot(Vector3 a, Vector3 b) => a.x * b.x + a.y * b.y + a.z * b.z;
        public static Vector3 Cross(Vector3 a, Vector3 b) =>
            new Vector3(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);

        public static Vector3 MultiplyComponents(Vector3 a, Vector3 b) =>
            new Vector3(a.x * b.x, a.y * b.y, a.z * b.z);
        public void MultiplyComponentsInPlace(Vector3 s) { this = MultiplyComponents(this, s); }
        public static Vector3 Min(Vector3 a, Vector3 b) =>
            new Vector3(Mathf.Min(a.x, b.x), Mathf.Min(a.y, b.y), Mathf.Min(a.z, b.z));
        public static Vector3 Max(Vector3 a, Vector3 b) =>
            new Vector3(Mathf.Max(a.x, b.x), Mathf.Max(a.y, b.y), Mathf.Max(a.z, b.z));

        public static Vector3 Lerp(Vector3 from, Vector3 to, float t) {
            t = Mathf.ClampToUnit(t);
            return to * t + from * (1 - t);
        }

        /// <summary>Reflects a direction off a surface. The normal is expected to have length 1.</summary>
        public static Vector3 Reflect(Vector3 direction, Vector3 normal) =>
            -2 * Dot(normal, direction) * normal + direction;

        public static Vector3 Project(Vector3 vector, Vector3 onNormal) {
            float squared = Dot(onNormal, onNormal);
            return squared < float.Epsilon ? zero : onNormal * Dot(vector, onNormal) / squared;
        }

        /// <summary>Returns the part of the vector that is perpendicular to the direction.</summary>
        public static Vector3 RemoveProjection(Vector3 direction, Vector3 vector) =>
            vector - Project(vector, direction);

        /// <summary>The angle between two directions in degrees, 0 to 180.</summary>
        public static float Angle(Vector3 from, Vector3 to) =>
            AngleRadians(from, to) * Angles.DegreesPerRadian;
        public static float AngleRadians(Vector3 from, Vector3 to) =>
            Mathf.Acos(Mathf.Clamp(Dot(from.normalizedCopy, to.normalizedCopy), -1f, 1f));

        /// <summary>Interpolates direction and length separately; t is clamped to 0 to 1.</summary>
        public static Vector3 Slerp(Vector3 from, Vector3 to, float t) =>
            INTERNAL_CALL_Slerp(ref from, ref to, t);

        public static Vector3 RotateTowards(Vector3 current, Vector3 target, float maxRadiansDelta,
                                            float maxMagnitudeDelta) =>
            INTERNAL_CALL_RotateTowards(ref current, ref target, maxRadiansDelta, maxMagnitudeDelta);

        /// <summary>Makes the vectors orthonormal; the first keeps its direction.</summary>
        public static void OrthoNormalize(ref Vector3 normal, ref Vector3 tangent) =>
            Internal_OrthoNormalize2(ref normal, ref tangent);
        public static void OrthoNormalize(ref Vector3 normal, ref Vector3 tangent, ref Vector3 binormal) =>
            Internal_OrthoNormalize3(ref normal, ref tangent, ref binormal);

        public static Vector3 operator +(Vector3 a, Vector3 b) =>
            new Vector3(a.x + b.x, a.y + b.y, a.z + b.z);
        public static Vector3 operator -(Vector3 a, Vector3 b) =>
            new Vector3(a.x - b.x, a.y - b.y, a.z - b.z);
        public static Vector3 operator -(Vector3 v) => new Vector3(-v.x, -v.y, -v.z);
        public static Vector3 operator *(Vector3 v, float d) => new Vector3(v.x * d, v.y * d, v.z * d);
        public static Vector3 operator *(float d, Vector3 v) => new Vector3(v.x * d, v.y * d, v.z * d);
        public static Vector3 operator /(Vector3 v, float d) => new Vector3(v.x / d, v.y / d, v.z / d);

        /// <summary>Compares approximately; Equals compares exactly. With a NaN both == and != are false.</summary>
        public static bool operator ==(Vector3 a, Vector3 b) =>
            LengthSquared(a - b) < Tolerance.SameSquaredDistance;
        public static bool operator !=(Vector3 a, Vector3 b) =>
            LengthSquared(a - b) >= Tolerance.SameSquaredDistance;

        public override bool Equals(object other) =>
            other is Vector3 that && x.Equals(that.x) && y.Equals(that.y) && z.Equals(that.z);
        public override int GetHashCode() =>
            x.GetHashCode() ^ (y.GetHashCode() << 2) ^ (z.GetHashCode() >> 2);
        public override string ToString() => Text.Format("({0}, {1}, {2})", x, y, z);

        private static void Internal_OrthoNormalize2(ref Vector3 normal, ref Vector3 tangent) =>
            INTERNAL_CALL_Internal_OrthoNormalize2(ref normal, ref tangent);
        private static void Internal_OrthoNormalize3(ref Vector3 normal, ref Vector3 tangent,
                                                     ref Vector3 binormal) =>
            INTERNAL_CALL_Internal_OrthoNormalize3(ref normal, ref tangent, ref binormal);

        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_Slerp(ref Vector3 from, ref Vector3 to, float t);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_RotateTowards(
            ref Vector3 current, ref Vector3 target, float maxRadiansDelta, float maxMagnitudeDelta);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_OrthoNormalize2(
            ref Vector3 normal, ref Vector3 tangent);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_OrthoNormalize3(
            ref Vector3 normal, ref Vector3 tangent, ref Vector3 binormal);
    }
}
