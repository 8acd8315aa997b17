#include "Runtime/Dynamics/Kit/CollisionMesh.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Math/AABB.h"

namespace PhysicsKit {

// Collision detection is at its best when solids overlap by less than their margins.
constexpr float kHullMargin = 0.02f;

CollisionMesh::CollisionMesh() = default;
CollisionMesh::~CollisionMesh() = default;

static bool AreFinite(std::span<const Vector3f> points) {
    return std::all_of(points.begin(), points.end(), [](const Vector3f& point) { return IsFinite(point); });
}

static AABB GetBounds(std::span<const Vector3f> points) {
    MinMaxAABB bounds;
    for (const Vector3f& point : points) bounds.Encapsulate(point);
    return bounds.ToAABB();
}

static VolumeMoments GetMomentsOfBox(const AABB& box) {
    return GetBoxMoments(box.m_Extent).TransformedBy({box.m_Center});
}

std::shared_ptr<CollisionMesh> CollisionMesh::FromTriangles(std::vector<Vector3f> points,
                                                            std::vector<uint32_t> triangles,
                                                            bool isMirrored) {
    const auto isMissing = [&](uint32_t index) { return index >= points.size(); };
    triangles.resize(triangles.size() / 3 * 3);
    if (triangles.empty() || std::any_of(triangles.begin(), triangles.end(), isMissing) || !AreFinite(points))
        return nullptr;

    std::shared_ptr<CollisionMesh> mesh(new CollisionMesh);
    mesh->m_Points = std::move(points);
    mesh->m_Triangles = std::move(triangles);
    mesh->m_IsMirrored = isMirrored;
    if (isMirrored) {
        for (size_t i = 0; i < mesh->m_Triangles.size(); i += 3)
            std::swap(mesh->m_Triangles[i + 1], mesh->m_Triangles[i + 2]);
    }
    mesh->BuildTree();
    return mesh;
}

void CollisionMesh::BuildTree() {
    const AABB bounds = GetBounds(m_Points);
    m_Moments = GetMomentsOfBox(bounds);
    m_Arrays = std::make_unique<btTriangleIndexVertexArray>(
        static_cast<int>(m_Triangles.size() / 3), reinterpret_cast<int*>(m_Triangles.data()),
        static_cast<int>(3 * sizeof(uint32_t)), static_cast<int>(m_Points.size()), &m_Points[0].x,
        static_cast<int>(sizeof(Vector3f)));
    m_Arrays->setPremadeAabb(ToBullet(bounds.GetMin()), ToBullet(bounds.GetMax()));
    m_Tree = std::make_unique<btBvhTriangleMeshShape>(m_Arrays.get(), true);
}

// Three corners for each triangle; the faces of a hull may have more.
static std::vector<Vector3f> CutIntoTriangles(const btConvexHullComputer& hull) {
    std::vector<Vector3f> corners;
    const auto getCorner = [&](int vertex) { return FromBullet(hull.vertices[vertex]); };
    for (int face = 0; face < hull.faces.size(); ++face) {
        const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[face]];
        const btConvexHullComputer::Edge* edge = first->getNextEdgeOfFace();
        for (; edge->getTargetVertex() != first->getSourceVertex(); edge = edge->getNextEdgeOfFace()) {
            corners.insert(corners.end(),
                           {getCorner(first->getSourceVertex()), getCorner(edge->getSourceVertex()),
                            getCorner(edge->getTargetVertex())});
        }
    }
    return corners;
}

static std::vector<Plane> GetPlanes(std::span<const Vector3f> corners, const Vector3f& inside) {
    std::vector<Plane> planes;
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vector3f across = Vector3f::Cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]);
        const Vector3f normal = NormalizeVector3fSafe(across);
        const bool isInwards = Dot(normal, inside - corners[i]) > 0;
        const Vector3f outwards = isInwards ? -normal : normal;
        if (normal != Vector3f::zero) planes.push_back({outwards, -Dot(outwards, corners[i])});
    }
    return planes;
}

std::shared_ptr<CollisionMesh> CollisionMesh::FromHull(std::span<const Vector3f> points) {
    if (points.size() < 3 || !AreFinite(points)) return nullptr;
    const auto compute = [&](btConvexHullComputer& hull, float margin) {
        return hull.compute(&points[0].x, sizeof(Vector3f), static_cast<int>(points.size()), margin, 0.5f);
    };
    btConvexHullComputer hull, drawnIn;
    compute(hull, 0);
    if (hull.vertices.size() < 3) return nullptr;
    const float margin = compute(drawnIn, kHullMargin);

    std::shared_ptr<CollisionMesh> mesh(new CollisionMesh);
    const std::vector<Vector3f> corners = CutIntoTriangles(hull);
    mesh->m_Moments = GetPolyhedronMoments(corners);
    mesh->m_HullPlanes = GetPlanes(corners, mesh->m_Moments.center);
    const bool isFlat = !(mesh->m_Moments.volume > 0);
    mesh->m_HullMargin = isFlat ? 0 : std::max(margin, 0.0f);
    const btConvexHullComputer& used = mesh->m_HullMargin > 0 ? drawnIn : hull;
    for (int i = 0; i < used.vertices.size(); ++i) mesh->m_Points.push_back(FromBullet(used.vertices[i]));
    if (isFlat) mesh->m_Moments = GetMomentsOfBox(GetBounds(mesh->m_Points));
    return mesh;
}

void CollisionMesh::GetBarycentric(uint32_t triangle, const Vector3f& point, float& u, float& v) const {
    u = v = 0;
    if (triangle >= m_Triangles.size() / 3) return;
    const auto getCorner = [&](size_t corner) { return m_Points[m_Triangles[triangle * 3 + corner]]; };
    const Vector3f origin = getCorner(0);
    const Vector3f first = getCorner(1) - origin, second = getCorner(2) - origin;
    const Vector3f normal = Vector3f::Cross(first, second);
    const float squaredArea = SqrMagnitude(normal);
    if (!(squaredArea > 0)) return;
    u = Dot(Vector3f::Cross(point - origin, second), normal) / squaredArea;
    v = Dot(Vector3f::Cross(first, point - origin), normal) / squaredArea;
    if (m_IsMirrored) std::swap(u, v);
}

std::unique_ptr<btCollisionShape> CollisionMesh::MakeShape(bool isSmooth) const {
    if (IsConvex()) {
        auto shape = std::make_unique<btConvexHullShape>(&m_Points[0].x, static_cast<int>(m_Points.size()),
                                                         static_cast<int>(sizeof(Vector3f)));
        shape->setMargin(m_HullMargin);
        return shape;
    }
    auto shape = std::make_unique<btBvhTriangleMeshShape>(m_Arrays.get(), true, false);
    shape->setOptimizedBvh(m_Tree->getOptimizedBvh());
    if (isSmooth) {
        if (!m_EdgeInfo) {
            m_EdgeInfo = std::make_unique<btTriangleInfoMap>();
            btGenerateInternalEdgeInfo(m_Tree.get(), m_EdgeInfo.get());
        }
        shape->setTriangleInfoMap(m_EdgeInfo.get());
    }
    return shape;
}

}  // namespace PhysicsKit
