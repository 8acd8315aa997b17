#pragma once

#include "Runtime/Math/Vector3.h"

struct Matrix4x4f;

// Column-major: the element of row r and column c is m_Data[r + 3 * c]. Vectors are columns: v' = M * v.
struct Matrix3x3f {
    float m_Data[9] = {};

    static const Matrix3x3f identity;

    constexpr float Get(int row, int column) const { return m_Data[row + 3 * column]; }
    constexpr float& Get(int row, int column) { return m_Data[row + 3 * column]; }
    constexpr bool operator==(const Matrix3x3f&) const = default;

    // The upper left part: rotation and scale without the translation.
    static Matrix3x3f FromMatrix4x4(const Matrix4x4f& m);

    void SetIdentity();
    void SetScale(const Vector3f& scale);
    // The axes become the columns, or the rows.
    void SetBasis(const Vector3f& x, const Vector3f& y, const Vector3f& z);
    void SetBasisTransposed(const Vector3f& x, const Vector3f& y, const Vector3f& z);
    void SetAxisAngle(const Vector3f& unitAxis, float radians);
    // The shortest rotation that takes one unit vector onto another.
    void SetFromToRotation(const Vector3f& unitFrom, const Vector3f& unitTo);

    // this = this * other.
    void MultiplyAssign(const Matrix3x3f& other);
    constexpr Vector3f MultiplyVector3(const Vector3f& v) const {
        return {m_Data[0] * v.x + m_Data[3] * v.y + m_Data[6] * v.z,
                m_Data[1] * v.x + m_Data[4] * v.y + m_Data[7] * v.z,
                m_Data[2] * v.x + m_Data[5] * v.y + m_Data[8] * v.z};
    }

    void Transpose();
    // Returns false, and sets all elements to 0, if the matrix is singular.
    bool Invert();
    // Makes this the matrix that transforms the normals of a surface transformed by the old one.
    bool InvertTranspose();
};

inline constexpr Matrix3x3f Matrix3x3f::identity{{1, 0, 0, 0, 1, 0, 0, 0, 1}};
