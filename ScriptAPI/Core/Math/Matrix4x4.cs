using System;
using System.Runtime.CompilerServices;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// A transformation or projection of column vectors. Element mRC stands in row R and column C; the
    /// elements are stored column by column.
    /// </summary>
    public struct Matrix4x4 {
        public float m00, m10, m20, m30;
        public float m01, m11, m21, m31;
        public float m02, m12, m22, m32;
        public float m03, m13, m23, m33;

        public static Matrix4x4 zero => new Matrix4x4();
        public static Matrix4x4 identity => Scaling(Vector3.one);
        public static Matrix4x4 Scaling(Vector3 s) =>
            new Matrix4x4 { m00 = s.x, m11 = s.y, m22 = s.z, m33 = 1 };

        public float this[int row, int column] {
            get { return this[row + 4 * column]; }
            set { this[row + 4 * column] = value; }
        }

        public float this[int index] {
            get {
                switch (index) {
                    case 0: return m00;
                    case 1: return m10;
                    case 2: return m20;
                    case 3: return m30;
                    case 4: return m01;
                    case 5: return m11;
                    case 6: return m21;
                    case 7: return m31;
                    case 8: return m02;
                    case 9: return m12;
                    case 10: return m22;
                    case 11: return m32;
                    case 12: return m03;
                    case 13: return m13;
                    case 14: return m23;
                    case 15: return m33;
                    default: throw NoSuchElement();
                }
            }
            set {
                switch (index) {
                    case 0: m00 = value; break;
                    case 1: m10 = value; break;
                    case 2: m20 = value; break;
                    case 3: m30 = value; break;
                    case 4: m01 = value; break;
                    case 5: m11 = value; break;
                    case 6: m21 = value; break;
                    case 7: m31 = value; break;
                    case 8: m02 = value; break;
                    case 9: m12 = value; break;
                    case 10: m22 = value; break;
                    case 11: m32 = value; break;
                    case 12: m03 = value; break;
                    case 13: m13 = value; break;
                    case 14: m23 = value; break;
                    case 15: m33 = value; break;
                    default: throw NoSuchElement();
                }
            }
        }

        private static Exception NoSuchElement() =>
            new IndexOutOfRangeException("A Matrix4x4 has the elements 0 to 15.");

        public Vector4 GetRow(int i) => new Vector4(this[i, 0], this[i, 1], this[i, 2], this[i, 3]);
        public Vector4 GetColumn(int i) => new Vector4(this[0, i], this[1, i], this[2, i], this[3, i]);
        public void SetRow(int i, Vector4 v) {
            this[i, 0] = v.x;
            this[i, 1] = v.y;
            this[i, 2] = v.z;
            this[i, 3] = v.w;
        }
        public void SetColumn(int i, Vector4 v) {
            this[0, i] = v.x;
            this[1, i] = v.y;
            this[2, i] = v.z;
            this[3, i] = v.w;
        }

        /// <summary>Transforms a point, including the perspective division.</summary>
        public Vector3 TransformPoint(Vector3 p) {
            float w = m30 * p.x + m31 * p.y + m32 * p.z + m33;
            return TransformPointAffine(p) * (1 / w);
        }
        /// <summary>Transforms a point by an affine matrix, which is faster.</summary>
        public Vector3 TransformPointAffine(Vector3 p) =>
            new Vector3(m00 * p.x + m01 * p.y + m02 * p.z + m03,
                        m10 * p.x + m11 * p.y + m12 * p.z + m13,
                        m20 * p.x + m21 * p.y + m22 * p.z + m23);
        /// <summary>Rotates and scales a direction, without the translation.</summary>
        public Vector3 TransformDirection(Vector3 v) =>
            new Vector3(m00 * v.x + m01 * v.y + m02 * v.z,
                        m10 * v.x + m11 * v.y + m12 * v.z,
                        m20 * v.x + m21 * v.y + m22 * v.z);

        public static Vector4 operator *(Matrix4x4 m, Vector4 v) =>
            new Vector4(m.m00 * v.x + m.m01 * v.y + m.m02 * v.z + m.m03 * v.w,
                        m.m10 * v.x + m.m11 * v.y + m.m12 * v.z + m.m13 * v.w,
                        m.m20 * v.x + m.m21 * v.y + m.m22 * v.z + m.m23 * v.w,
                        m.m30 * v.x + m.m31 * v.y + m.m32 * v.z + m.m33 * v.w);

        /// <summary>Transforms by b first, then by a.</summary>
        public static Matrix4x4 operator *(Matrix4x4 a, Matrix4x4 b) {
            Matrix4x4 p;
            Multiply(ref a, b.m00, b.m10, b.m20, b.m30, out p.m00, out p.m10, out p.m20, out p.m30);
            Multiply(ref a, b.m01, b.m11, b.m21, b.m31, out p.m01, out p.m11, out p.m21, out p.m31);
            Multiply(ref a, b.m02, b.m12, b.m22, b.m32, out p.m02, out p.m12, out p.m22, out p.m32);
            Multiply(ref a, b.m03, b.m13, b.m23, b.m33, out p.m03, out p.m13, out p.m23, out p.m33);
            return p;
        }

        private static void Multiply(ref Matrix4x4 m, float x, float y, float z, float w, out float px,
                                     out float py, out float pz, out float pw) {
            px = m.m00 * x + m.m01 * y + m.m02 * z + m.m03 * w;
            py = m.m10 * x + m.m11 * y + m.m12 * z + m.m13 * w;
            pz = m.m20 * x + m.m21 * y + m.m22 * z + m.m23 * w;
            pw = m.m30 * x + m.m31 * y + m.m32 * z + m.m33 * w;
        }

        public static Matrix4x4 Inverse(Matrix4x4 m) => INTERNAL_CALL_Inverse(ref m);
        /// <summary>Zero when the matrix has no inverse.</summary>
        public Matrix4x4 inverse => Inverse(this);
        /// <summary>Returns false, with dest zero, if the matrix has no inverse.</summary>
        public static bool Invert(Matrix4x4 inMatrix, out Matrix4x4 dest) {
            dest = zero;
            return INTERNAL_CALL_Invert(ref inMatrix, ref dest);
        }
        public static Matrix4x4 Transpose(Matrix4x4 m) => INTERNAL_CALL_Transpose(ref m);
        public Matrix4x4 transposed => Transpose(this);
        public extern bool isIdentity { [MethodImpl(InternalCall)] get; }

        /// <summary>Scales, then rotates, then translates.</summary>
        public static Matrix4x4 TRS(Vector3 pos, Quaternion q, Vector3 s) =>
            INTERNAL_CALL_TRS(ref pos, ref q, ref s);
        public void SetTRS(Vector3 pos, Quaternion q, Vector3 s) { this = TRS(pos, q, s); }
        public static Matrix4x4 Ortho(float left, float right, float bottom, float top, float zNear,
                                      float zFar) =>
            INTERNAL_CALL_Ortho(left, right, bottom, top, zNear, zFar);
        /// <summary>fov is the full vertical field of view in degrees.</summary>
        public static Matrix4x4 Perspective(float fov, float aspect, float zNear, float zFar) =>
            INTERNAL_CALL_Perspective(fov, aspect, zNear, zFar);

        /// <summary>Lists the elements row by row.</summary>
        public override string ToString() =>
            Text.Format("({0}, {1}, {2}, {3})\n({4}, {5}, {6}, {7})\n" +
                        "({8}, {9}, {10}, {11})\n({12}, {13}, {14}, {15})",
                        m00, m01, m02, m03, m10, m11, m12, m13, m20, m21, m22, m23, m30, m31, m32, m33);

        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_Inverse(ref Matrix4x4 m);
        [MethodImpl(InternalCall)]
        private static extern bool INTERNAL_CALL_Invert(ref Matrix4x4 inMatrix, ref Matrix4x4 dest);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_Transpose(ref Matrix4x4 m);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_TRS(ref Vector3 pos, ref Quaternion q, ref Vector3 s);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_Ortho(float left, float right, float bottom, float top,
                                                            float zNear, float zFar);
        [MethodImpl(InternalCall)]
        private static extern Matrix4x4 INTERNAL_CALL_Perspective(
            float fov, float aspect, float zNear, float zFar);
    }
}
