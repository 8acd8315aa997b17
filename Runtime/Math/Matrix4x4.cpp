#include "Runtime/Math/Matrix4x4.h"

#include <utility>

#include "Runtime/Math/AffineColumns.h"
#include "Runtime/Math/Float4.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Quaternion.h"

Matrix4x4f Matrix4x4f::FromMatrix3x3(const Matrix3x3f& m) {
    return {{m.Get(0, 0), m.Get(1, 0), m.Get(2, 0), 0,  //
             m.Get(0, 1), m.Get(1, 1), m.Get(2, 1), 0,  //
             m.Get(0, 2), m.Get(1, 2), m.Get(2, 2), 0,  //
             0, 0, 0, 1}};
}

void Matrix4x4f::SetIdentity() {
    *this = identity;
}

void Matrix4x4f::SetScale(const Vector3f& scale) {
    *this = {{scale.x, 0, 0, 0, 0, scale.y, 0, 0, 0, 0, scale.z, 0, 0, 0, 0, 1}};
}

void Matrix4x4f::SetTranslate(const Vector3f& translation) {
    SetIdentity();
    SetTranslation(translation);
}

void Matrix4x4f::SetTranslation(const Vector3f& translation) {
    Get(0, 3) = translation.x;
    Get(1, 3) = translation.y;
    Get(2, 3) = translation.z;
}

void Matrix4x4f::SetBasisTransposed(const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    *this = {{x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, 0, 0, 0, 1}};
}

void Matrix4x4f::SetTR(const Vector3f& position, const Quaternionf& rotation) {
    QuaternionToMatrix4x4(rotation, *this);
    SetTranslation(position);
}

void Matrix4x4f::SetTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale) {
    Matrix3x3f r;
    QuaternionToMatrix3x3(rotation, r);
    *this = {{r.m_Data[0] * scale.x, r.m_Data[1] * scale.x, r.m_Data[2] * scale.x, 0,  //
              r.m_Data[3] * scale.y, r.m_Data[4] * scale.y, r.m_Data[5] * scale.y, 0,  //
              r.m_Data[6] * scale.z, r.m_Data[7] * scale.z, r.m_Data[8] * scale.z, 0,  //
              position.x, position.y, position.z, 1}};
}

void Matrix4x4f::SetTRInverse(const Vector3f& position, const Quaternionf& rotation) {
    QuaternionToMatrix4x4(QuaternionInverse(rotation), *this);
    Translate(-position);
}

void Matrix4x4f::SetPerspective(float verticalFieldOfViewDegrees, float aspect, float zNear, float zFar) {
    const float halfAngle = verticalFieldOfViewDegrees * 0.5f / 360 * 2 * kPI;
    const float cotangent = std::cos(halfAngle) / std::sin(halfAngle);
    *this = {};
    Get(0, 0) = cotangent / aspect;
    Get(1, 1) = cotangent;
    Get(2, 2) = (zFar + zNear) / (zNear - zFar);
    Get(2, 3) = 2 * zNear * zFar / (zNear - zFar);
    Get(3, 2) = -1;
}

void Matrix4x4f::SetOrtho(float left, float right, float bottom, float top, float zNear, float zFar) {
    SetIdentity();
    Get(0, 0) = 2 / (right - left);
    Get(0, 3) = -(right + left) / (right - left);
    Get(1, 1) = 2 / (top - bottom);
    Get(1, 3) = -(top + bottom) / (top - bottom);
    Get(2, 2) = -2 / (zFar - zNear);
    Get(2, 3) = -(zFar + zNear) / (zFar - zNear);
}

void Matrix4x4f::MultiplyAssign(const Matrix4x4f& other) {
    MultiplyMatrices4x4(*this, other, *this);
}

void Matrix4x4f::Scale(const Vector3f& scale) {
    for (int row = 0; row < 4; ++row) {
        Get(row, 0) *= scale.x;
        Get(row, 1) *= scale.y;
        Get(row, 2) *= scale.z;
    }
}

void Matrix4x4f::Translate(const Vector3f& translation) {
    for (int row = 0; row < 4; ++row)
        Get(row, 3) +=
            Get(row, 0) * translation.x + Get(row, 1) * translation.y + Get(row, 2) * translation.z;
}

void Matrix4x4f::Transpose() {
    for (int row = 0; row < 4; ++row)
        for (int column = row + 1; column < 4; ++column) std::swap(Get(row, column), Get(column, row));
}

bool Matrix4x4f::ProjectPoint(const Vector3f& p, Vector3f& out) const {
    const float w = Get(3, 0) * p.x + Get(3, 1) * p.y + Get(3, 2) * p.z + Get(3, 3);
    if (!(std::abs(w) > 0.0000001f)) {
        out = Vector3f::zero;
        return false;
    }
    out = MultiplyPoint3(p) / w;
    return true;
}

bool Matrix4x4f::IsIdentity(float epsilon) const {
    for (int i = 0; i < 16; ++i)
        if (!(std::abs(m_Data[i] - identity.m_Data[i]) < epsilon)) return false;
    return true;
}

// Each column of the product blends the columns of a. Those are read before the first result is written, and
// a column of b before the same column of out: out may be either.
void MultiplyMatrices4x4(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out) {
    const Float4 a0 = LoadFloat4(a.m_Data), a1 = LoadFloat4(a.m_Data + 4);
    const Float4 a2 = LoadFloat4(a.m_Data + 8), a3 = LoadFloat4(a.m_Data + 12);
    for (int i = 0; i < 16; i += 4) {
        const float* column = b.m_Data + i;
        StoreFloat4(out.m_Data + i, a0 * column[0] + a1 * column[1] + a2 * column[2] + a3 * column[3]);
    }
}

void MultiplyMatrices3x4(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out) {
    AffineColumns(a).MultiplyAffine(b.GetAxis(0), b.GetAxis(1), b.GetAxis(2), b.GetPosition(), out);
}

void TransformPoints3x4(const Matrix4x4f& m, const Vector3f* in, Vector3f* out, size_t count) {
    const Float4 c0 = LoadFloat4(m.m_Data), c1 = LoadFloat4(m.m_Data + 4);
    const Float4 c2 = LoadFloat4(m.m_Data + 8), c3 = LoadFloat4(m.m_Data + 12);
    for (size_t i = 0; i < count; ++i) StoreFloat3(&out[i], c0 * in[i].x + c1 * in[i].y + c2 * in[i].z + c3);
}

void TransformPoints3x3(const Matrix4x4f& m, const Vector3f* in, Vector3f* out, size_t count) {
    const Float4 c0 = LoadFloat4(m.m_Data), c1 = LoadFloat4(m.m_Data + 4), c2 = LoadFloat4(m.m_Data + 8);
    for (size_t i = 0; i < count; ++i) StoreFloat3(&out[i], c0 * in[i].x + c1 * in[i].y + c2 * in[i].z);
}
