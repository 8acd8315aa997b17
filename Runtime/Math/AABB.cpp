#include "Runtime/Math/AABB.h"

#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Quaternion.h"

bool AABB::IsInside(const Vector3f& p) const {
    const Vector3f min = GetMin(), max = GetMax();
    return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y && min.z <= p.z && p.z <= max.z;
}

bool AABB::IsContainedIn(const AABB& outer) const {
    return outer.IsInside(GetMin()) && outer.IsInside(GetMax());
}

float AABB::SqrDistance(const Vector3f& p, const AABB& box) {
    const Vector3f d = p - box.m_Center;
    float sum = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const float extent = box.m_Extent[axis];
        float beyond = 0;
        if (d[axis] < -extent) beyond = d[axis] + extent;
        if (d[axis] > extent) beyond = d[axis] - extent;
        sum += beyond * beyond;
    }
    return sum;
}

void AABB::SqrDistanceAndClosestPoint(const Vector3f& p, const AABB& box, Vector3f& closest,
                                      float& sqrDistance) {
    sqrDistance = SqrDistance(p, box);
    const Vector3f clamped = Vector3f::Max(-box.m_Extent, Vector3f::Min(box.m_Extent, p - box.m_Center));
    closest = sqrDistance == 0 ? p : box.m_Center + clamped;
}

void AABB::GetVertices(Vector3f corners[8]) const {
    const Vector3f min = GetMin(), max = GetMax();
    for (int i = 0; i < 8; ++i)
        corners[i] = {i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z};
}

Vector3f TransformExtent3x3(const Vector3f& extent, const Matrix3x3f& m) {
    Vector3f result;
    for (int row = 0; row < 3; ++row)
        result[row] = std::abs(m.Get(row, 0) * extent.x) + std::abs(m.Get(row, 1) * extent.y) +
                      std::abs(m.Get(row, 2) * extent.z);
    return result;
}

Vector3f TransformExtent4x4(const Vector3f& extent, const Matrix4x4f& m) {
    return TransformExtent3x3(extent, Matrix3x3f::FromMatrix4x4(m));
}

void TransformAABB(const AABB& box, const Quaternionf& rotation, const Vector3f& position, AABB& out) {
    Matrix3x3f m;
    QuaternionToMatrix3x3(rotation, m);
    out = {m.MultiplyVector3(box.m_Center) + position, TransformExtent3x3(box.m_Extent, m)};
}

void InverseTransformAABB(const AABB& box, const Quaternionf& rotation, const Vector3f& position, AABB& out) {
    Matrix3x3f m;
    QuaternionToMatrix3x3(QuaternionInverse(rotation), m);
    out = {m.MultiplyVector3(box.m_Center - position), TransformExtent3x3(box.m_Extent, m)};
}

void TransformAABBByMatrix(const AABB& box, const Matrix4x4f& m, TransformType transformType, AABB& out) {
    if (!(transformType & (kUniformScale | kNonUniformScale))) {
        out = {m.MultiplyPoint3(box.m_Center), TransformExtent4x4(box.m_Extent, m)};
        return;
    }
    Vector3f corners[8];
    box.GetVertices(corners);
    MinMaxAABB bounds;
    for (const Vector3f& corner : corners) bounds.Encapsulate(m.MultiplyPoint3(corner));
    out = bounds.ToAABB();
}
