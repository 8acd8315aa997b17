#pragma once

#include <cstddef>

#include "Runtime/Math/Vector3.h"

struct Matrix3x3f;
struct Quaternionf;

// Column-major: the element of row r and column c is m_Data[r + 4 * c]. Points are columns: p' = M * p.
// Columns 0 to 2 hold the transformed axes, column 3 the translation.
struct Matrix4x4f {
    float m_Data[16] = {};

    static const Matrix4x4f identity;

    constexpr float Get(int row, int column) const { return m_Data[row + 4 * column]; }
    constexpr float& Get(int row, int column) { return m_Data[row + 4 * column]; }
    constexpr Vector3f GetAxis(int column) const { return {Get(0, column), Get(1, column), Get(2, column)}; }
    constexpr Vector3f GetPosition() const { return GetAxis(3); }
    constexpr bool operator==(const Matrix4x4f&) const = default;

    static Matrix4x4f FromMatrix3x3(const Matrix3x3f& m);

    void SetIdentity();
    void SetScale(const Vector3f& scale);
    // Makes this a pure translation.
    void SetTranslate(const Vector3f& translation);
    // Changes the translation and keeps the rest.
    void SetTranslation(const Vector3f& translation);
    // The axes become the rows, which inverts an orthonormal basis.
    void SetBasisTransposed(const Vector3f& x, const Vector3f& y, const Vector3f& z);
    void SetTR(const Vector3f& position, const Quaternionf& rotation);
    void SetTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale);
    // The inverse of SetTR with the same arguments.
    void SetTRInverse(const Vector3f& position, const Quaternionf& rotation);
    // Projections follow OpenGL: the eye looks down -Z and depth runs from -w to +w.
    void SetPerspective(float verticalFieldOfViewDegrees, float aspect, float zNear, float zFar);
    void SetOrtho(float left, float right, float bottom, float top, float zNear, float zFar);

    // this = this * other, this * scale and this * translation.
    void MultiplyAssign(const Matrix4x4f& other);
    void Scale(const Vector3f& scale);
    void Translate(const Vector3f& translation);
    void Transpose();

    // Omits the division by w, so the matrix must be affine.
    constexpr Vector3f MultiplyPoint3(const Vector3f& p) const {
        return {m_Data[0] * p.x + m_Data[4] * p.y + m_Data[8] * p.z + m_Data[12],
                m_Data[1] * p.x + m_Data[5] * p.y + m_Data[9] * p.z + m_Data[13],
                m_Data[2] * p.x + m_Data[6] * p.y + m_Data[10] * p.z + m_Data[14]};
    }
    constexpr Vector3f TransformPoint(const Vector3f& p) const { return MultiplyPoint3(p); }
    // Transforms a direction: the translation is omitted.
    constexpr Vector3f MultiplyVector3(const Vector3f& v) const {
        return {m_Data[0] * v.x + m_Data[4] * v.y + m_Data[8] * v.z,
                m_Data[1] * v.x + m_Data[5] * v.y + m_Data[9] * v.z,
                m_Data[2] * v.x + m_Data[6] * v.y + m_Data[10] * v.z};
    }
    // Divides by w. Returns false and zero for points in the plane of the eye.
    bool ProjectPoint(const Vector3f& p, Vector3f& out) const;

    bool IsIdentity(float epsilon) const;
};

inline constexpr Matrix4x4f Matrix4x4f::identity{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

// out = a * b; out may be a or b.
void MultiplyMatrices4x4(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out);
inline Matrix4x4f operator*(const Matrix4x4f& a, const Matrix4x4f& b) {
    Matrix4x4f product;
    MultiplyMatrices4x4(a, b, product);
    return product;
}
// The same for two affine matrices: their last row is taken to be (0, 0, 0, 1).
void MultiplyMatrices3x4(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out);

// Whole arrays of points, or of directions; in and out may be the same array.
void TransformPoints3x4(const Matrix4x4f& m, const Vector3f* in, Vector3f* out, size_t count);
void TransformPoints3x3(const Matrix4x4f& m, const Vector3f* in, Vector3f* out, size_t count);

// Both return false and all zeros if there is no inverse; in and out may be the same matrix.
bool InvertMatrix4x4(const Matrix4x4f& in, Matrix4x4f& out);
// For a last row of (0, 0, 0, 1). A determinant below about 3e-13 counts as singular.
bool InvertMatrix4x4Affine(const Matrix4x4f& in, Matrix4x4f& out);
