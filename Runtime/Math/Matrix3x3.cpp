#include "Runtime/Math/Matrix3x3.h"

#include <utility>

#include "Runtime/Math/Matrix4x4.h"

Matrix3x3f Matrix3x3f::FromMatrix4x4(const Matrix4x4f& m) {
    Matrix3x3f result;
    result.SetBasis(m.GetAxis(0), m.GetAxis(1), m.GetAxis(2));
    return result;
}

void Matrix3x3f::SetIdentity() {
    *this = identity;
}

void Matrix3x3f::SetScale(const Vector3f& scale) {
    *this = {{scale.x, 0, 0, 0, scale.y, 0, 0, 0, scale.z}};
}

void Matrix3x3f::SetBasis(const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    *this = {{x.x, x.y, x.z, y.x, y.y, y.z, z.x, z.y, z.z}};
}

void Matrix3x3f::SetBasisTransposed(const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    *this = {{x.x, y.x, z.x, x.y, y.y, z.y, x.z, y.z, z.z}};
}

void Matrix3x3f::SetAxisAngle(const Vector3f& unitAxis, float radians) {
    const auto [x, y, z] = unitAxis;
    const float c = std::cos(radians), s = std::sin(radians), t = 1 - c;
    *this = {{c + x * x * t, x * y * t + z * s, x * z * t - y * s,  //
              x * y * t - z * s, c + y * y * t, y * z * t + x * s,  //
              x * z * t + y * s, y * z * t - x * s, c + z * z * t}};
}

// After Möller and Hughes, "Efficiently building a matrix to rotate one vector to another".
void Matrix3x3f::SetFromToRotation(const Vector3f& from, const Vector3f& to) {
    constexpr double kParallel = 0.999999;
    const Vector3f v = Vector3f::Cross(from, to);
    const float e = Dot(from, to);
    if (e > kParallel) {
        SetIdentity();
        return;
    }
    if (e < -kParallel) {
        // Any axis perpendicular to `from` serves for a rotation of 180 degrees.
        Vector3f left = {0, from.z, -from.y};
        if (SqrMagnitude(left) < 0.000001) left = {-from.z, 0, from.x};
        left = NormalizeVector3f(left);
        const Vector3f up = Vector3f::Cross(left, from);
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                Get(row, column) = up[row] * up[column] - from[row] * from[column] - left[row] * left[column];
        return;
    }
    const float h = static_cast<float>((1.0 - e) / SqrMagnitude(v));
    *this = {{e + h * v.x * v.x, h * v.x * v.y + v.z, h * v.x * v.z - v.y,  //
              h * v.x * v.y - v.z, e + h * v.y * v.y, h * v.y * v.z + v.x,  //
              h * v.x * v.z + v.y, h * v.y * v.z - v.x, e + h * v.z * v.z}};
}

void Matrix3x3f::MultiplyAssign(const Matrix3x3f& other) {
    const auto column = [&other](int c) {
        return Vector3f{other.Get(0, c), other.Get(1, c), other.Get(2, c)};
    };
    Matrix3x3f product;
    product.SetBasis(MultiplyVector3(column(0)), MultiplyVector3(column(1)), MultiplyVector3(column(2)));
    *this = product;
}

void Matrix3x3f::Transpose() {
    std::swap(Get(0, 1), Get(1, 0));
    std::swap(Get(0, 2), Get(2, 0));
    std::swap(Get(1, 2), Get(2, 1));
}

bool Matrix3x3f::Invert() {
    Matrix4x4f m = Matrix4x4f::FromMatrix3x3(*this);
    const bool hasInverse = InvertMatrix4x4(m, m);
    *this = FromMatrix4x4(m);
    return hasInverse;
}

bool Matrix3x3f::InvertTranspose() {
    const bool hasInverse = Invert();
    Transpose();
    return hasInverse;
}
