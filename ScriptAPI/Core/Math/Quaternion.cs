using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A rotation. Euler angles rotate about the fixed z axis first, then x, then y. Angles are in degrees unless a
    /// member says radians.
    /// </summary>
    public struct Quaternion {
        public float x;
        public float y;
        public float z;
        public float w;

        public Quaternion(float x, float y, float z, float w) {
            this.x = x;
            this.y = y;
            this.z = z;
            this.w = w;
        }

        public static Quaternion identity => new Quaternion(0, 0, 0, 1);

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
            new IndexOutOfRangeException("A Quaternion has the components 0 to 3.");

        public static float Dot(Quaternion a, Quaternion b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;

        /// <summary>The angle between two rotations, 0 to 180 degrees.</summary>
        public static float Angle(Quaternion a, Quaternion b) =>
            Mathf.Acos(Mathf.Min(Mathf.Abs(Dot(a, b)), 1f)) * 2 * Angles.DegreesPerRadian;

        /// <summary>The conjugate, which undoes a rotation of length 1.</summary>
        public static Quaternion Inverse(Quaternion q) => INTERNAL_CALL_Inverse(ref q);

        /// <summary>Interpolates along the shorter arc; t is clamped to 0 to 1.</summary>
        public static Quaternion Slerp(Quaternion from, Quaternion to, float t) =>
            INTERNAL_CALL_Slerp(ref from, ref to, t);
        public static Quaternion Lerp(Quaternion from, Quaternion to, float t) =>
            INTERNAL_CALL_Lerp(ref from, ref to, t);

        public static Quaternion AngleAxis(float angle, Vector3 axis) =>
            INTERNAL_CALL_AngleAxis(angle, ref axis);
        public void ToAngleAxis(out float angle, out Vector3 axis) {
            ToAxisAngleRadians(out axis, out angle);
            angle *= Angles.DegreesPerRadian;
        }

        /// <summary>As AngleAxis, with the angle in radians.</summary>
        public static Quaternion AxisAngle(Vector3 axis, float angle) =>
            INTERNAL_CALL_AxisAngle(ref axis, angle);
        public void SetAxisAngle(Vector3 axis, float angle) { this = AxisAngle(axis, angle); }
        public void ToAxisAngleRadians(out Vector3 axis, out float angle) =>
            Internal_ToAxisAngleRad(this, out axis, out angle);

        /// <summary>The shortest rotation that takes one direction onto the other.</summary>
        public static Quaternion FromToRotation(Vector3 from, Vector3 to) =>
            INTERNAL_CALL_FromToRotation(ref from, ref to);
        public void SetFromToRotation(Vector3 from, Vector3 to) { this = FromToRotation(from, to); }

        /// <summary>
        /// The rotation whose z axis points along forward and whose y axis leans towards up.
        /// </summary>
        public static Quaternion LookRotation(Vector3 forward) => LookRotation(forward, Vector3.axisY);
        public static Quaternion LookRotation(Vector3 forward, Vector3 up) =>
            INTERNAL_CALL_LookRotation(ref forward, ref up);
        public void SetLookRotation(Vector3 view) { this = LookRotation(view); }
        public void SetLookRotation(Vector3 view, Vector3 up) { this = LookRotation(view, up); }

        public static Quaternion Euler(float x, float y, float z) => Euler(new Vector3(x, y, z));
        public static Quaternion Euler(Vector3 degrees) =>
            Internal_FromEulerRad(degrees * Angles.RadiansPerDegree);
        public Vector3 eulerDegrees {
            get { return Internal_ToEulerRad(this) * Angles.DegreesPerRadian; }
            set { this = Euler(value); }
        }

        public static Quaternion EulerRadians(float x, float y, float z) =>
            EulerRadians(new Vector3(x, y, z));
        public static Quaternion EulerRadians(Vector3 radians) => Internal_FromEulerRad(radians);
        public static Quaternion FromEulerRadians(float x, float y, float z) => EulerRadians(x, y, z);
        public static Quaternion FromEulerRadians(Vector3 radians) => EulerRadians(radians);
        public void SetEulerRadians(float x, float y, float z) { this = EulerRadians(x, y, z); }
        public void SetEulerRadians(Vector3 radians) { this = EulerRadians(radians); }
        public void SetFromEulerRadians(float x, float y, float z) => SetEulerRadians(x, y, z);
        public void SetFromEulerRadians(Vector3 radians) => SetEulerRadians(radians);
        public Vector3 ToEulerRadians() => ToEulerRadians(this);
        public static Vector3 ToEulerRadians(Quaternion q) => Internal_ToEulerRad(q);
        public Vector3 GetEulerRadians() => ToEulerRadians(this);

        /// <summary>Rotates by b first, then by a.</summary>
        public static Quaternion operator *(Quaternion a, Quaternion b) =>
            new Quaternion(a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
                           a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                           a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x,
                           a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z);

        public static Vector3 operator *(Quaternion q, Vector3 p) {
            float x2 = q.x * 2, y2 = q.y * 2, z2 = q.z * 2;
            float xx = q.x * x2, yy = q.y * y2, zz = q.z * z2;
            float xy = q.x * y2, xz = q.x * z2, yz = q.y * z2;
            float wx = q.w * x2, wy = q.w * y2, wz = q.w * z2;
            return new Vector3((1 - (yy + zz)) * p.x + (xy - wz) * p.y + (xz + wy) * p.z,
                               (xy + wz) * p.x + (1 - (xx + zz)) * p.y + (yz - wx) * p.z,
                               (xz - wy) * p.x + (yz + wx) * p.y + (1 - (xx + yy)) * p.z);
        }

        // Rotations with a greater dot product are equal by ==.
        private const float SameDot = 0.999998987f;

        /// <summary>
        /// Compares approximately; Equals compares exactly. A quaternion and its negative are unequal, although they
        /// are the same rotation.
        /// </summary>
        public static bool operator ==(Quaternion a, Quaternion b) => Dot(a, b) > SameDot;
        public static bool operator !=(Quaternion a, Quaternion b) => Dot(a, b) <= SameDot;

        public override bool Equals(object other) =>
            other is Quaternion that && x.Equals(that.x) && y.Equals(that.y) && z.Equals(that.z) &&
            w.Equals(that.w);
        public override int GetHashCode() =>
            x.GetHashCode() ^ (y.GetHashCode() << 2) ^ (z.GetHashCode() >> 2) ^ (w.GetHashCode() >> 1);
        public override string ToString() => Text.Format("({0}, {1}, {2}, {3})", x, y, z, w);

        private static Quaternion Internal_FromEulerRad(Vector3 euler) =>
            INTERNAL_CALL_Internal_FromEulerRad(ref euler);
        private static Vector3 Internal_ToEulerRad(Quaternion q) => INTERNAL_CALL_Internal_ToEulerRad(ref q);
        private static void Internal_ToAxisAngleRad(Quaternion q, out Vector3 axis, out float angle) =>
            INTERNAL_CALL_Internal_ToAxisAngleRad(ref q, out axis, out angle);

        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_AngleAxis(float angle, ref Vector3 axis);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_AxisAngle(ref Vector3 axis, float angle);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_FromToRotation(ref Vector3 from, ref Vector3 to);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_LookRotation(ref Vector3 forward, ref Vector3 up);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_Slerp(ref Quaternion from, ref Quaternion to, float t);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_Lerp(ref Quaternion from, ref Quaternion to, float t);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_Inverse(ref Quaternion q);
        [MethodImpl(InternalCall)]
        private static extern Quaternion INTERNAL_CALL_Internal_FromEulerRad(ref Vector3 euler);
        [MethodImpl(InternalCall)]
        private static extern Vector3 INTERNAL_CALL_Internal_ToEulerRad(ref Quaternion q);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_Internal_ToAxisAngleRad(
            ref Quaternion q, out Vector3 axis, out float angle);
    }
}
