#include "Runtime/Dynamics/Kit/VolumeMoments.h"

#include <LinearMath/btMatrix3x3.h>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Math/FloatConversion.h"

namespace PhysicsKit {

// matrix += factor * v * transposed(v)
static void AddSquare(Matrix3x3f& matrix, const Vector3f& v, float factor) {
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) matrix.Get(row, column) += factor * v[row] * v[column];
}

static Matrix3x3f MakeDiagonal(const Vector3f& diagonal) {
    Matrix3x3f matrix;
    matrix.SetScale(diagonal);
    return matrix;
}

void VolumeMoments::Add(const VolumeMoments& other) {
    const float sum = volume + other.volume;
    if (!(sum > 0)) return;
    const Vector3f sumCenter = (center * volume + other.center * other.volume) / sum;
    for (int i = 0; i < 9; ++i) spread.m_Data[i] += other.spread.m_Data[i];
    AddSquare(spread, center - sumCenter, volume);
    AddSquare(spread, other.center - sumCenter, other.volume);
    volume = sum;
    center = sumCenter;
}

VolumeMoments VolumeMoments::TransformedBy(const Pose& pose) const {
    Matrix3x3f rotation;
    QuaternionToMatrix3x3(pose.rotation, rotation);
    Matrix3x3f transposed = rotation;
    transposed.Transpose();
    Matrix3x3f turned = rotation;
    turned.MultiplyAssign(spread);
    turned.MultiplyAssign(transposed);
    return {volume, pose.TransformPoint(center), turned};
}

VolumeMoments GetBoxMoments(const Vector3f& halfExtents, const Vector3f& center) {
    const float volume = 8 * halfExtents.x * halfExtents.y * halfExtents.z;
    return {volume, center, MakeDiagonal(Scale(halfExtents, halfExtents) * (volume / 3))};
}

VolumeMoments GetCapsuleMoments(float radius, float height) {
    const float squaredRadius = radius * radius;
    const float cylinder = kPI * squaredRadius * height;
    const float caps = kPI * squaredRadius * radius * 4 / 3;
    const float across = squaredRadius * (cylinder / 4 + caps / 5);
    const float along = cylinder * height * height / 12 +
                        caps * (squaredRadius / 5 + height * height / 4 + height * radius * 3 / 8);
    return {cylinder + caps, {}, MakeDiagonal({across, along, across})};
}

VolumeMoments GetPolyhedronMoments(std::span<const Vector3f> corners) {
    // Sums the tetrahedra between one point and each triangle. A point on the surface keeps precision.
    const Vector3f origin = corners.empty() ? Vector3f() : corners[0];
    VolumeMoments moments;
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vector3f a = corners[i] - origin, b = corners[i + 1] - origin, c = corners[i + 2] - origin;
        const float sixVolumes = Dot(a, Vector3f::Cross(b, c));
        const Vector3f sum = a + b + c;
        moments.volume += sixVolumes / 6;
        moments.center += sum * (sixVolumes / 24);
        for (const Vector3f& corner : {a, b, c, sum}) AddSquare(moments.spread, corner, sixVolumes / 120);
    }
    if (moments.volume < 0) {
        moments.volume = -moments.volume;
        moments.center = -moments.center;
        for (float& element : moments.spread.m_Data) element = -element;
    }
    if (!(moments.volume > 0)) return {};
    moments.center /= moments.volume;
    AddSquare(moments.spread, moments.center, -moments.volume);
    moments.center += origin;
    return moments;
}

void GetPrincipalInertia(const VolumeMoments& moments, Quaternionf& axes, Vector3f& inertiaPerMass) {
    const float* m = moments.spread.m_Data;
    btMatrix3x3 spread(m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]);
    const btScalar size = spread[0][0] + spread[1][1] + spread[2][2];
    btMatrix3x3 rotation;
    constexpr float kRelativeTolerance = 0.00001f;
    constexpr int kMaxRotations = 20;
    spread.diagonalize(rotation, size * kRelativeTolerance, kMaxRotations);
    btQuaternion turn;
    rotation.getRotation(turn);
    axes = FromBullet(turn);
    // The spread along an axis adds to the inertia about the other two.
    inertiaPerMass =
        Vector3f{spread[1][1] + spread[2][2], spread[0][0] + spread[2][2], spread[0][0] + spread[1][1]} /
        moments.volume;
}

}  // namespace PhysicsKit
