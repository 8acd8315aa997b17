#include <algorithm>

#include "Runtime/Export/Bind.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Intersection.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Noise.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Ray.h"
#include "Runtime/Utilities/Report.h"

static float ClampInterpolation(float t) {
    return std::clamp(t, 0.0f, 1.0f);
}

static float DegreesToRadians(float degrees) {
    return degrees / 360 * 2 * kPI;
}

// Ties go to the larger one; 0 and below give 0.
static int32_t ClosestPowerOfTwo(int32_t value) {
    const uint32_t number = static_cast<uint32_t>(value);
    uint32_t below = number - 1;
    for (int shift = 16; shift > 0; shift /= 2) below |= below >> shift;
    const uint32_t next = below + 1;
    const uint32_t lower = next >> 1;
    return static_cast<int32_t>(number - lower < next - number ? lower : next);
}

static Quaternionf LookRotation(const Vector3f& forward, const Vector3f& up) {
    Quaternionf rotation;
    if (LookRotationToQuaternion(forward, up, rotation)) return rotation;
    if (!(Magnitude(forward) > Vector3f::epsilon)) ReportError("Look rotation viewing vector is zero");
    return QuaternionFromToRotationSafe(Vector3f::zAxis, forward);
}

static Matrix4x4f Inverse(const Matrix4x4f& m) {
    Matrix4x4f inverse;
    InvertMatrix4x4(m, inverse);
    return inverse;
}

static Matrix4x4f Transpose(Matrix4x4f m) {
    m.Transpose();
    return m;
}

static Matrix4x4f TRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale) {
    Matrix4x4f m;
    m.SetTRS(position, rotation, scale);
    return m;
}

static Matrix4x4f Ortho(float left, float right, float bottom, float top, float zNear, float zFar) {
    Matrix4x4f m;
    m.SetOrtho(left, right, bottom, top, zNear, zFar);
    return m;
}

static Matrix4x4f Perspective(float fieldOfView, float aspect, float zNear, float zFar) {
    Matrix4x4f m;
    m.SetPerspective(fieldOfView, aspect, zNear, zFar);
    return m;
}

static const InternalCalls s_VectorCalls([] {
    Bind<"OrvelEngine.Vector3::INTERNAL_CALL_Slerp", [](const Vector3f& from, const Vector3f& to, float t) {
        return Vector3f::Slerp(from, to, ClampInterpolation(t));
    }>();
    Bind<"OrvelEngine.Vector3::INTERNAL_CALL_RotateTowards", &RotateTowards>();
    Bind<"OrvelEngine.Vector3::INTERNAL_CALL_Internal_OrthoNormalize2",
         [](Vector3f& normal, Vector3f& tangent) { OrthoNormalize(normal, tangent); }>();
    Bind<"OrvelEngine.Vector3::INTERNAL_CALL_Internal_OrthoNormalize3",
         [](Vector3f& normal, Vector3f& tangent, Vector3f& binormal) {
             OrthoNormalize(normal, tangent, binormal);
         }>();
});

static const InternalCalls s_QuaternionCalls([] {
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_AngleAxis", [](float degrees, const Vector3f& axis) {
        return AxisAngleToQuaternionSafe(axis, DegreesToRadians(degrees));
    }>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_AxisAngle", &AxisAngleToQuaternionSafe>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_FromToRotation", &QuaternionFromToRotationSafe>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_LookRotation", &LookRotation>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Slerp",
         [](const Quaternionf& from, const Quaternionf& to, float t) {
             return Quaternionf::Slerp(from, to, ClampInterpolation(t));
         }>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Lerp",
         [](const Quaternionf& from, const Quaternionf& to, float t) {
             return QuaternionLerp(from, to, ClampInterpolation(t));
         }>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Inverse", &QuaternionInverse>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Internal_FromEulerRad", &EulerToQuaternion>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Internal_ToEulerRad",
         [](const Quaternionf& q) { return QuaternionToEuler(QuaternionNormalize(q)); }>();
    Bind<"OrvelEngine.Quaternion::INTERNAL_CALL_Internal_ToAxisAngleRad",
         [](const Quaternionf& q, Vector3f& axis, float& angle) {
             QuaternionToAxisAngle(QuaternionNormalize(q), axis, angle);
         }>();
});

static const InternalCalls s_MatrixCalls([] {
    // A property of a structure: the matrix that it is read on comes by reference.
    Bind<"OrvelEngine.Matrix4x4::get_isIdentity", [](Matrix4x4f& m) { return m.IsIdentity(1e-5f); }>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_Invert", &InvertMatrix4x4>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_Inverse", &Inverse>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_Transpose", &Transpose>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_TRS", &TRS>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_Ortho", &Ortho>();
    Bind<"OrvelEngine.Matrix4x4::INTERNAL_CALL_Perspective", &Perspective>();
});

static const InternalCalls s_OtherMathCalls([] {
    Bind<"OrvelEngine.Bounds::INTERNAL_CALL_Internal_Contains", &AABB::IsInside>();
    Bind<"OrvelEngine.Bounds::INTERNAL_CALL_Internal_SqrDistance",
         [](const AABB& box, const Vector3f& point) { return AABB::SqrDistance(point, box); }>();
    Bind<"OrvelEngine.Bounds::INTERNAL_CALL_Internal_IntersectRay",
         [](const Ray& ray, const AABB& box, float& distance) {
             return IntersectRayAABB(ray, box, distance);
         }>();
    Bind<"OrvelEngine.Mathf::INTERNAL_CALL_ClosestPowerOfTwo", &ClosestPowerOfTwo>();
    Bind<"OrvelEngine.Mathf::INTERNAL_CALL_PerlinNoise", &PerlinNoiseNormalized>();
});
