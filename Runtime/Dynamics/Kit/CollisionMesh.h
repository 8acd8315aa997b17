#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/VolumeMoments.h"
#include "Runtime/Math/Plane.h"

class btBvhTriangleMeshShape;
class btCollisionShape;
class btTriangleIndexVertexArray;
struct btTriangleInfoMap;

namespace PhysicsKit {

class MemoryStream;

// A mesh made ready for collisions, which takes a while; any number of shapes share it.
class CollisionMesh {
 public:
    // Triangles are solid from both sides, but rays only hit the side from which their corners run clockwise.
    // `isMirrored` flips them, for points that were mirrored. Returns false without a triangle, with an index
    // out of range, or with a point that is not finite.
    static bool CookTriangles(std::span<const Vector3f> points, std::span<const uint32_t> triangles,
                              bool isMirrored, MemoryStream& stream);
    // Cooks the convex hull of the points. Returns false without three different finite points.
    static bool CookHull(std::span<const Vector3f> points, MemoryStream& stream);
    // Reads what one of the two has written. Returns null for an empty stream.
    static std::shared_ptr<const CollisionMesh> Create(MemoryStream& stream);
    ~CollisionMesh();

    bool IsConvex() const { return m_Triangles.empty(); }
    // Of the hull; of a box around triangles, which need not close around anything.
    const VolumeMoments& GetMoments() const { return m_Moments; }

    // The hull lies behind all of them.
    std::span<const Plane> GetHullPlanes() const { return m_HullPlanes; }

    // How near a point of a triangle is to its second and to its third corner.
    void GetBarycentric(uint32_t triangle, const Vector3f& point, float& u, float& v) const;

    // With `isSmooth`, what rolls over the edges between triangles does not stumble there.
    std::unique_ptr<btCollisionShape> MakeShape(bool isSmooth) const;
    // The convex hull of a triangle mesh, computed at the first call. Null if the points have none.
    const btCollisionShape* GetHullShape() const;

 private:
    CollisionMesh();
    void BuildTree();

    // Of the hull: its corners, drawn in by the margin that collision detection adds around them.
    std::vector<Vector3f> m_Points;
    float m_HullMargin = 0;
    std::vector<Plane> m_HullPlanes;

    std::vector<uint32_t> m_Triangles;
    bool m_IsMirrored = false;
    VolumeMoments m_Moments;

    std::unique_ptr<btTriangleIndexVertexArray> m_Arrays;
    // Owns the tree of triangles that the others use.
    std::unique_ptr<btBvhTriangleMeshShape> m_Tree;
    mutable std::unique_ptr<btTriangleInfoMap> m_EdgeInfo;
    mutable std::optional<std::unique_ptr<btCollisionShape>> m_HullShape;
};

}  // namespace PhysicsKit
