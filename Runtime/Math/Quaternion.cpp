#include "Runtime/Math/Quaternion.h"

#include "Runtime/Math/FiniteValues.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/RotationAxes.h"

Quaternionf QuaternionNormalize(const Quaternionf& q) {
    const float length = std::sqrt(Dot(q, q));
    const bool isTooLong = !IsFinite(length) && IsFinite(q);
    if (length < Vector3f::epsilon || isTooLong) return Quaternionf::identity;
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Quaternionf QuaternionNormalizeFast(const Quaternionf& q) {
    const float length = std::sqrt(Dot(q, q));
    return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Quaternionf QuaternionLerp(const Quaternionf& a, const Quaternionf& b, float t) {
    // q and -q are the same rotation; the nearer of the two gives the shorter arc.
    const Quaternionf nearest = Dot(a, b) < 0 ? -b : b;
    return QuaternionNormalizeFast(a + QuaternionScale(nearest - a, t));
}

Quaternionf Quaternionf::Slerp(const Quaternionf& a, const Quaternionf& b, float t) {
    float cosine = Dot(a, b);
    Quaternionf nearest = b;
    if (cosine < 0) {
        cosine = -cosine;
        nearest = -b;
    }
    // At small angles the sine loses its precision, and linear interpolation is as good.
    if (!(cosine < 0.95f)) return QuaternionLerp(a, nearest, t);

    const float angle = std::acos(cosine);
    const Quaternionf sum =
        QuaternionScale(nearest, std::sin(t * angle)) + QuaternionScale(a, std::sin((1 - t) * angle));
    const float sine = std::sin(angle);
    return {sum.x / sine, sum.y / sine, sum.z / sine, sum.w / sine};
}

Quaternionf QuaternionFromAxisAngle(const Vector3f& unitAxis, float angle) {
    const float sine = std::sin(angle * 0.5f);
    return {unitAxis.x * sine, unitAxis.y * sine, unitAxis.z * sine, std::cos(angle * 0.5f)};
}

Quaternionf AxisAngleToQuaternionSafe(const Vector3f& axis, float angle) {
    const float length = Magnitude(axis);
    return length > 0.000001f ? QuaternionFromAxisAngle(axis / length, angle) : Quaternionf::identity;
}

void QuaternionToAxisAngle(const Quaternionf& q, Vector3f& axis, float& angle) {
    // Rounding may leave w of a unit quaternion just beyond 1.
    angle = 2 * std::acos(std::clamp(q.w, -1.0f, 1.0f));
    const float sqrSine = 1 - q.w * q.w;
    // A rotation of 0 or 360 degrees has no defined axis.
    if (std::abs(angle) < 0.000001f || sqrSine <= 0) {
        axis = Vector3f::xAxis;
        return;
    }
    axis = Vector3f{q.x, q.y, q.z} / std::sqrt(sqrSine);
}

Vector3f QuaternionRotateVector(const Quaternionf& q, const Vector3f& v) {
    return RotationAxes(q).Combine(v);
}

template <class Matrix>
static void WriteRotation(const Quaternionf& q, Matrix& m) {
    const RotationAxes axes(q);
    m.Get(0, 0) = axes.x.x, m.Get(1, 0) = axes.x.y, m.Get(2, 0) = axes.x.z;
    m.Get(0, 1) = axes.y.x, m.Get(1, 1) = axes.y.y, m.Get(2, 1) = axes.y.z;
    m.Get(0, 2) = axes.z.x, m.Get(1, 2) = axes.z.y, m.Get(2, 2) = axes.z.z;
}

void QuaternionToMatrix3x3(const Quaternionf& q, Matrix3x3f& m) {
    WriteRotation(q, m);
}

void QuaternionToMatrix4x4(const Quaternionf& q, Matrix4x4f& m) {
    m = Matrix4x4f::identity;
    WriteRotation(q, m);
}

void MatrixToQuaternion(const Matrix3x3f& m, Quaternionf& q) {
    const float trace = m.Get(0, 0) + m.Get(1, 1) + m.Get(2, 2);
    if (trace > 0) {
        const float root = std::sqrt(trace + 1);
        const float s = 0.5f / root;
        q = QuaternionNormalizeFast({(m.Get(2, 1) - m.Get(1, 2)) * s, (m.Get(0, 2) - m.Get(2, 0)) * s,
                                     (m.Get(1, 0) - m.Get(0, 1)) * s, root * 0.5f});
        return;
    }
    // w would be too small to divide by: start from the greatest of x, y and z.
    int i = 0;
    if (m.Get(0, 0) < m.Get(1, 1)) i = 1;
    if (m.Get(2, 2) > m.Get(i, i)) i = 2;
    const int j = (i + 1) % 3;
    const int k = (j + 1) % 3;
    const float root = std::sqrt(m.Get(i, i) - m.Get(j, j) - m.Get(k, k) + 1);
    const float s = 0.5f / root;
    Vector3f v;
    v[i] = root * 0.5f;
    v[j] = (m.Get(j, i) + m.Get(i, j)) * s;
    v[k] = (m.Get(k, i) + m.Get(i, k)) * s;
    q = QuaternionNormalizeFast({v.x, v.y, v.z, (m.Get(k, j) - m.Get(j, k)) * s});
}

Quaternionf EulerToQuaternion(const Vector3f& euler) {
    const Quaternionf qx = QuaternionFromAxisAngle(Vector3f::xAxis, euler.x);
    const Quaternionf qy = QuaternionFromAxisAngle(Vector3f::yAxis, euler.y);
    const Quaternionf qz = QuaternionFromAxisAngle(Vector3f::zAxis, euler.z);
    return qy * qx * qz;
}

Vector3f QuaternionToEuler(const Quaternionf& q) {
    Matrix3x3f rotation;
    QuaternionToMatrix3x3(q, rotation);
    Vector3f euler;
    MatrixToEuler(rotation, euler);
    return euler;
}

bool MatrixToEuler(const Matrix3x3f& m, Vector3f& euler) {
    // The sine of about 87.4 degrees. Closer to the lock, a slight tilt would decide how a turn is shared
    // between Y and Z, and what lies flat could have any heading. In return, angles that are written back
    // lose a tilt of up to 2.6 degrees.
    constexpr float kLimit = 0.999f;
    const float sineX = -m.Get(1, 2);
    const bool isUnique = std::abs(sineX) < kLimit;
    // Near the lock the arcsine would be inexact, and a view that scripts turn by its angles would creep.
    if (isUnique) {
        const float cosineX = std::hypot(m.Get(1, 0), m.Get(1, 1));
        euler = {std::atan2(sineX, cosineX), std::atan2(m.Get(0, 2), m.Get(2, 2)),
                 std::atan2(m.Get(1, 0), m.Get(1, 1))};
    } else {
        // Y gets the whole turn, which no tilt changes. X ends at 90 degrees: the cosine of what leans over
        // further is negative.
        const float cosineX = std::max(m.Get(1, 1), 0.0f);
        const float side = sineX > 0 ? 1.0f : -1.0f;
        euler = {std::atan2(sineX, cosineX),
                 std::atan2(side * m.Get(0, 1) - m.Get(2, 0), m.Get(0, 0) + side * m.Get(2, 1)), 0};
    }
    MakePositive(euler);
    return isUnique;
}

void MakePositive(Vector3f& euler) {
    constexpr float kTurn = 2 * kPI;
    constexpr float kTolerance = 0.0001f;
    for (int axis = 0; axis < 3; ++axis) {
        if (euler[axis] < -kTolerance) {
            euler[axis] += kTurn;
        } else if (euler[axis] > kTurn - kTolerance) {
            euler[axis] -= kTurn;
        }
    }
}

Quaternionf QuaternionFromToRotation(const Vector3f& unitFrom, const Vector3f& unitTo) {
    Matrix3x3f rotation;
    rotation.SetFromToRotation(unitFrom, unitTo);
    Quaternionf q;
    MatrixToQuaternion(rotation, q);
    return q;
}

Quaternionf QuaternionFromToRotationSafe(const Vector3f& from, const Vector3f& to) {
    const float fromLength = Magnitude(from);
    const float toLength = Magnitude(to);
    if (fromLength < Vector3f::epsilon || toLength < Vector3f::epsilon) return Quaternionf::identity;
    return QuaternionFromToRotation(from / fromLength, to / toLength);
}

bool LookRotationToMatrix(const Vector3f& forward, const Vector3f& up, Matrix3x3f& m) {
    const float forwardLength = Magnitude(forward);
    if (forwardLength < Vector3f::epsilon) return false;
    const Vector3f z = forward / forwardLength;

    const Vector3f right = Vector3f::Cross(up, z);
    const float rightLength = Magnitude(right);
    if (rightLength < Vector3f::epsilon) return false;
    const Vector3f x = right / rightLength;

    const Vector3f y = Vector3f::Cross(z, x);
    if (!(std::abs(SqrMagnitude(y) - 1) < 0.000001f)) return false;
    m.SetBasis(x, y, z);
    return true;
}

bool LookRotationToQuaternion(const Vector3f& forward, const Vector3f& up, Quaternionf& q) {
    Matrix3x3f rotation;
    if (!LookRotationToMatrix(forward, up, rotation)) return false;
    MatrixToQuaternion(rotation, q);
    return true;
}
