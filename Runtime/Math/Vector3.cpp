#include "Runtime/Math/Vector3.h"

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Matrix3x3.h"

namespace {

Vector3f Rotate(const Vector3f& v, const Vector3f& unitAxis, float radians) {
    Matrix3x3f rotation;
    rotation.SetAxisAngle(unitAxis, radians);
    return rotation.MultiplyVector3(v);
}

Vector3f NormalizeOr(const Vector3f& v, const Vector3f& fallback) {
    const float length = Magnitude(v);
    return length > Vector3f::epsilon ? v / length : fallback;
}

}  // namespace

Vector3f NormalizeVector3fSafe(const Vector3f& v) {
    return NormalizeOr(v, Vector3f::zero);
}

Vector3f OrthoNormalVector(const Vector3f& n) {
    // Leaves out the axis that n may be nearest to, so that the length never comes close to 0.
    constexpr float kSqrtOfHalf = 0.70710677f;
    if (std::abs(n.z) > kSqrtOfHalf) {
        const float k = 1 / std::sqrt(n.y * n.y + n.z * n.z);
        return {0, -n.z * k, n.y * k};
    }
    const float k = 1 / std::sqrt(n.x * n.x + n.y * n.y);
    return {-n.y * k, n.x * k, 0};
}

void OrthoNormalize(Vector3f& a, Vector3f& b) {
    a = NormalizeOr(a, Vector3f::xAxis);
    b -= Dot(a, b) * a;
    const float length = Magnitude(b);
    b = length < Vector3f::epsilon ? OrthoNormalVector(a) : b / length;
}

void OrthoNormalize(Vector3f& a, Vector3f& b, Vector3f& c) {
    OrthoNormalize(a, b);
    c = c - Dot(b, c) * b - Dot(a, c) * a;
    c = NormalizeOr(c, Vector3f::Cross(a, b));
}

float ClampedMove(float from, float to, float maxDelta) {
    const float delta = to - from;
    return delta > 0 ? from + std::min(delta, maxDelta) : from - std::min(-delta, maxDelta);
}

Vector3f MoveTowards(const Vector3f& current, const Vector3f& target, float maxDelta) {
    const Vector3f delta = target - current;
    const float sqrDistance = SqrMagnitude(delta);
    if (sqrDistance <= maxDelta * maxDelta) return target;
    const float distance = std::sqrt(sqrDistance);
    return distance > Vector3f::epsilon ? current + delta / distance * maxDelta : current;
}

Vector3f RotateTowards(const Vector3f& current, const Vector3f& target, float maxRadiansDelta,
                       float maxMagnitudeDelta) {
    const float currentLength = Magnitude(current);
    const float targetLength = Magnitude(target);
    if (!(currentLength > Vector3f::epsilon && targetLength > Vector3f::epsilon))
        return MoveTowards(current, target, maxMagnitudeDelta);

    const Vector3f from = current / currentLength;
    const Vector3f to = target / targetLength;
    const float cosine = Dot(from, to);
    if (cosine > 1 - Vector3f::epsilon) return MoveTowards(current, target, maxMagnitudeDelta);

    Vector3f direction;
    if (cosine < -1 + Vector3f::epsilon) {
        direction = Rotate(from, OrthoNormalVector(from), std::min(kPI, maxRadiansDelta));
    } else {
        const Vector3f axis = NormalizeVector3f(Vector3f::Cross(from, to));
        direction = Rotate(from, axis, std::min(std::acos(cosine), maxRadiansDelta));
    }
    return direction * ClampedMove(currentLength, targetLength, maxMagnitudeDelta);
}

Vector3f Vector3f::Slerp(const Vector3f& a, const Vector3f& b, float t) {
    const float lengthA = Magnitude(a);
    const float lengthB = Magnitude(b);
    if (lengthA < epsilon || lengthB < epsilon) return Lerp(a, b, t);

    const float length = lengthA * (1 - t) + lengthB * t;
    const float cosine = Dot(a, b) / (lengthA * lengthB);
    const Vector3f from = a / lengthA;
    if (cosine > 0.99999f) return Lerp(a, b, t);
    if (cosine < -0.99999f) return Rotate(from, OrthoNormalVector(from), t * kPI) * length;
    return Rotate(from, NormalizeVector3f(Cross(a, b)), t * std::acos(cosine)) * length;
}
