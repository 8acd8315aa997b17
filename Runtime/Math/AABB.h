#pragma once

#include "Runtime/Math/TransformType.h"
#include "Runtime/Math/Vector3.h"

struct Matrix3x3f;
struct Matrix4x4f;
struct Quaternionf;

// An axis-aligned box, as centre and half size.
struct AABB {
    Vector3f m_Center;
    Vector3f m_Extent;

    constexpr Vector3f GetMin() const { return m_Center - m_Extent; }
    constexpr Vector3f GetMax() const { return m_Center + m_Extent; }
    constexpr bool operator==(const AABB&) const = default;

    // The faces belong to the box.
    bool IsInside(const Vector3f& p) const;
    bool IsContainedIn(const AABB& outer) const;

    // 0 inside the box.
    static float SqrDistance(const Vector3f& p, const AABB& box);
    // The closest point of a point inside is the point itself.
    static void SqrDistanceAndClosestPoint(const Vector3f& p, const AABB& box, Vector3f& closest,
                                           float& sqrDistance);

    // Bits 0, 1 and 2 of a corner's index choose the greater x, y and z.
    void GetVertices(Vector3f corners[8]) const;
};

// An axis-aligned box, as minimum and maximum corner; empty until it encapsulates a point.
struct MinMaxAABB {
    Vector3f min = Vector3f::infinityVec;
    Vector3f max = -Vector3f::infinityVec;

    constexpr void Encapsulate(const Vector3f& p) {
        min = Vector3f::Min(min, p);
        max = Vector3f::Max(max, p);
    }
    constexpr AABB ToAABB() const { return {(max + min) * 0.5f, (max - min) * 0.5f}; }
};

// The half size of the tight axis-aligned box around a rotated box.
Vector3f TransformExtent3x3(const Vector3f& extent, const Matrix3x3f& m);
Vector3f TransformExtent4x4(const Vector3f& extent, const Matrix4x4f& m);

// Bounds the box after the rotation and translation, or after their inverse.
void TransformAABB(const AABB& box, const Quaternionf& rotation, const Vector3f& position, AABB& out);
void InverseTransformAABB(const AABB& box, const Quaternionf& rotation, const Vector3f& position, AABB& out);
// The type describes the matrix.
void TransformAABBByMatrix(const AABB& box, const Matrix4x4f& m, TransformType transformType, AABB& out);
