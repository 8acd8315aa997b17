#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/CollisionShapes/btConvexInternalShape.h>

#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/ContactLengths.h"
#include "Runtime/Math/VectorSet.h"

namespace PhysicsKit {

// The cosine of the angle between normals that are those of one face.
constexpr float kSameNormalCosine = 0.9999f;

// A flat face or, with a normal of zero, an edge or a point.
struct Face {
    // From a corner to the next.
    btVector3 GetEdge(size_t i) const { return outline[(i + 1) % outline.size()] - outline[i]; }
    // How far inside the edges a point lies, negative outside.
    btScalar GetInset(const btVector3& point) const;
    bool HasOnIt(const btVector3& point) const;
    // Of a triangle.
    btVector3 GetNearestPoint(const btVector3& point) const;

    btVector3 normal{0, 0, 0};
    // Counterclockwise, as seen from outside.
    std::vector<btVector3> outline;
};

// Any convex shape: the hull of its faces, widened by a radius.
class Solid final : public btConvexInternalShape {
 public:
    static std::vector<Face> MakeBox(const Vector3f& halfExtents);
    // Takes three corners for each triangle of a closed surface. Those in one plane become one face.
    static std::vector<Face> MakeHull(std::span<const Vector3f> triangles);

    // The axis of a capsule along y, or the centre of a ball if the length is 0.
    static std::vector<Face> MakeLine(float length);

    explicit Solid(std::vector<Face> faces, float radius = 0);

    float GetRadius() const { return m_collisionMargin; }
    bool IsBall() const { return m_Corners.GetCount() == 1; }
    // The middle of the bounds.
    const btVector3& GetCenter() const { return m_Center; }
    std::span<const Face> GetFaces() const { return m_Faces; }
    // Parallel edges share one. Two kinds of solids have none here: those of so many edges that they have a
    // face for nearly every direction, and triangles, off whose edges things would slide.
    std::span<const btVector3> GetEdgeDirections() const { return m_EdgeDirections; }
    // How far the solid extends from the origin, and what is foremost in a direction.
    float GetExtent(const btVector3& direction) const {
        return m_Corners.GetRange(FromBullet(direction)).most + GetRadius();
    }
    btVector3 GetCorner(const btVector3& direction) const {
        return ToBullet(m_Corners[m_Corners.FindForemost(FromBullet(direction))]);
    }
    const Face& GetFace(const btVector3& direction) const {
        return m_Faces[m_Normals.FindForemost(FromBullet(direction))];
    }

    // Larger by the reach of contacts, without which Bullet would not look for them.
    void getAabb(const btTransform& pose, btVector3& min, btVector3& max) const override;
    btVector3 localGetSupportingVertexWithoutMargin(const btVector3& direction) const override {
        return GetCorner(direction);
    }
    void batchedUnitVectorGetSupportingVertexWithoutMargin(const btVector3* directions, btVector3* corners,
                                                           int count) const override;
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
    const char* getName() const override { return "Solid"; }

 private:
    void FindEdgeDirections();

    std::vector<Face> m_Faces;
    std::vector<btVector3> m_EdgeDirections;
    VectorSet m_Normals, m_Corners;
    btVector3 m_Center;
};

// How a solid moves and turns within a step.
struct Displacement {
    btVector3 AtPoint(const btVector3& point) const { return linear + angular.cross(point - center); }

    btVector3 linear{0, 0, 0}, angular{0, 0, 0};
    // What it turns about, at the present.
    btVector3 center{0, 0, 0};
};

// A solid at its place.
struct PlacedSolid {
    btVector3 GetCenter() const { return pose * solid.GetCenter(); }
    float GetExtent(const btVector3& direction) const {
        return direction.dot(pose.getOrigin()) + solid.GetExtent(direction * pose.getBasis());
    }
    btVector3 GetCorner(const btVector3& direction) const {
        return pose * solid.GetCorner(direction * pose.getBasis());
    }
    btVector3 GetFaceNormal(const btVector3& direction) const {
        return pose.getBasis() * solid.GetFace(direction * pose.getBasis()).normal;
    }
    void GetFace(const btVector3& direction, Face& face) const;

    // The solid after this share of the present step.
    PlacedSolid After(btScalar share) const;

    const Solid& solid;
    btTransform pose;
    // That of the present step.
    Displacement next = {};
};

}  // namespace PhysicsKit
