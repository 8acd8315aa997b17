#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/VolumeMoments.h"

class MemoryStream;
class btBvhTriangleMeshShape;
class btCollisionShape;
class btTriangleIndexVertexArray;

namespace PhysicsKit {

class Solid;

// A triangle mesh or convex hull prepared for collision detection. Preparing is slow, so shapes share it.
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
    // The moments of the hull or, since triangles need not enclose a volume, of their bounding box.
    const VolumeMoments& GetMoments() const { return m_Moments; }

    // Computes the weights of the triangle's second and third corner for a point on it.
    void GetBarycentric(uint32_t triangle, const Vector3f& point, float& u, float& v) const;

    std::unique_ptr<btCollisionShape> MakeShape() const;
    // The convex hull, which for triangles is computed at the first call. Null if the points have none.
    const Solid* GetHull() const;

 private:
    CollisionMesh();
    void BuildTree();

    // Empty for a hull.
    std::vector<Vector3f> m_Points;
    std::vector<uint32_t> m_Triangles;
    bool m_IsMirrored = false;
    VolumeMoments m_Moments;

    std::unique_ptr<btTriangleIndexVertexArray> m_Arrays;
    // Owns the tree of triangles that the others use.
    std::unique_ptr<btBvhTriangleMeshShape> m_Tree;
    mutable std::shared_ptr<const Solid> m_Hull;
};

}  // namespace PhysicsKit
