#pragma once

// Included by the sources of this folder only.

#include <BulletCollision/CollisionShapes/btConvexHullShape.h>

#include <memory>
#include <span>
#include <vector>

#include "Runtime/Math/Plane.h"

namespace PhysicsKit {

// The sharp corners and the faces of a convex hull.
class Polyhedron {
 public:
    struct Face {
        btVector3 normal;
        // Into the outlines.
        size_t begin, count;
    };

    // The planes are those of the hull's triangles. Coplanar ones become one face.
    Polyhedron(std::span<const Vector3f> corners, std::span<const Plane> planes);

    // The middle of its bounds.
    const btVector3& GetCenter() const { return m_Center; }
    float GetReach(const btVector3& direction) const;
    // The face that looks most nearly in a direction. Null if there is none.
    const Face* FindFace(const btVector3& direction) const;
    std::span<const Face> GetFaces() const { return m_Faces; }
    // Counterclockwise, as seen from outside.
    std::span<const btVector3> GetOutline(const Face& face) const {
        return std::span(m_Outlines).subspan(face.begin, face.count);
    }

 private:
    void AddFace(const btVector3& normal, float tolerance);

    std::vector<btVector3> m_Corners;
    std::vector<Face> m_Faces;
    std::vector<btVector3> m_Outlines;
    btVector3 m_Center{0, 0, 0};
};

// A hull whose faces are known. Bullet's own corners lie inwards by the margin.
class HullShape final : public btConvexHullShape {
 public:
    HullShape(std::span<const Vector3f> innerCorners, float margin, std::shared_ptr<const Polyhedron> hull);
    const Polyhedron& GetPolyhedron() const { return *m_Polyhedron; }

 private:
    std::shared_ptr<const Polyhedron> m_Polyhedron;
};

// A corner, an edge or the outline of a face, which is counterclockwise as seen from outside.
struct Feature {
    std::vector<btVector3> points;
    // Zero unless it is a face.
    btVector3 normal;
};

// A convex shape at its place in the world: a box, hull or triangle, or else a point or line with a radius.
class Solid {
 public:
    Solid(const btConvexShape& shape, const btTransform& pose) : m_Shape(shape), m_Pose(pose) {}

    const btConvexShape& GetShape() const { return m_Shape; }
    const btTransform& GetPose() const { return m_Pose; }
    btVector3 GetCenter() const;
    float GetRadius() const;
    // How far it extends in a direction, from the origin of the world.
    float GetReach(const btVector3& direction) const;
    // What is foremost in a direction, without the radius.
    void FindFeature(const btVector3& direction, Feature& feature) const;
    void GetFaceNormals(std::vector<btVector3>& normals) const;
    // The three directions of a box's or triangle's edges. Returns false for others.
    bool GetEdges(btVector3 (&edges)[3]) const;

 private:
    const btConvexShape& m_Shape;
    const btTransform& m_Pose;
};

}  // namespace PhysicsKit
