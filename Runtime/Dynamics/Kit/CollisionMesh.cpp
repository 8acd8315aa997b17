#include "Runtime/Dynamics/Kit/CollisionMesh.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btConvexHullShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/MemoryStream.h"
#include "Runtime/Dynamics/Kit/NearTriangles.h"
#include "Runtime/Dynamics/Kit/Solid.h"
#include "Runtime/Math/AABB.h"

namespace PhysicsKit {

// In metres. Collision detection is fastest and most exact while solids overlap by less than their margins.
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

// ---- Cooking

// The first byte of a cooked mesh. Cooked data never leaves the process.
enum CookedKind : uint8_t { kCookedNothing = 0, kCookedTriangles, kCookedHull };

template <class T>
static void StoreArray(MemoryStream& stream, std::span<const T> values) {
    stream.StoreDword(static_cast<uint32_t>(values.size()))
        .StoreBuffer(values.data(), static_cast<uint32_t>(values.size_bytes()));
}

template <class T>
static void ReadArray(MemoryStream& stream, std::vector<T>& values) {
    values.resize(stream.ReadDword());
    stream.ReadBuffer(values.data(), static_cast<uint32_t>(values.size() * sizeof(T)));
}

bool CollisionMesh::CookTriangles(std::span<const Vector3f> points, std::span<const uint32_t> triangles,
                                  bool isMirrored, MemoryStream& stream) {
    const auto isMissing = [&](uint32_t index) { return index >= points.size(); };
    triangles = triangles.first(triangles.size() / 3 * 3);
    if (triangles.empty() || std::ranges::any_of(triangles, isMissing) || !AreFinite(points)) return false;

    stream.StoreByte(kCookedTriangles).StoreByte(isMirrored);
    StoreArray(stream, points);
    StoreArray(stream, triangles);
    return true;
}

// Returns three corners for each triangle; the faces of a hull may have more.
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

bool CollisionMesh::CookHull(std::span<const Vector3f> points, MemoryStream& stream) {
    if (points.size() < 3 || !AreFinite(points)) return false;
    const auto compute = [&](btConvexHullComputer& hull, float margin) {
        // The share of its inner radius by which a small hull shrinks at most.
        constexpr float kMaxShrink = 0.5f;
        return hull.compute(&points[0].x, sizeof(Vector3f), static_cast<int>(points.size()), margin,
                            kMaxShrink);
    };
    btConvexHullComputer hull, shrunk;
    compute(hull, 0);
    if (hull.vertices.size() < 3) return false;

    const std::vector<Vector3f> corners = CutIntoTriangles(hull);
    VolumeMoments moments = GetPolyhedronMoments(corners);
    const std::vector<Plane> planes = GetPlanes(corners, moments.center);
    const bool isFlat = !(moments.volume > 0);
    const float margin = isFlat ? 0 : std::max(compute(shrunk, kHullMargin), 0.0f);
    const btConvexHullComputer& used = margin > 0 ? shrunk : hull;
    const auto getVertices = [](const btConvexHullComputer& source) {
        std::vector<Vector3f> vertices;
        for (int i = 0; i < source.vertices.size(); ++i) vertices.push_back(FromBullet(source.vertices[i]));
        return vertices;
    };
    const std::vector<Vector3f> vertices = getVertices(used);
    if (isFlat) moments = GetMomentsOfBox(GetBounds(vertices));

    stream.StoreByte(kCookedHull).StoreFloat(margin).StoreBuffer(&moments, sizeof(moments));
    StoreArray<Vector3f>(stream, vertices);
    StoreArray<Plane>(stream, planes);
    StoreArray<Vector3f>(stream, getVertices(hull));
    return true;
}

std::shared_ptr<const CollisionMesh> CollisionMesh::Create(MemoryStream& stream) {
    const uint8_t kind = stream.ReadByte();
    if (kind == kCookedNothing) return nullptr;
    std::shared_ptr<CollisionMesh> mesh(new CollisionMesh);
    if (kind == kCookedHull) {
        mesh->m_HullMargin = stream.ReadFloat();
        stream.ReadBuffer(&mesh->m_Moments, sizeof(mesh->m_Moments));
        ReadArray(stream, mesh->m_Points);
        ReadArray(stream, mesh->m_HullPlanes);
        std::vector<Vector3f> corners;
        ReadArray(stream, corners);
        mesh->m_Hull = std::make_shared<Polyhedron>(corners, mesh->m_HullPlanes);
    } else {
        mesh->m_IsMirrored = stream.ReadByte() != 0;
        ReadArray(stream, mesh->m_Points);
        ReadArray(stream, mesh->m_Triangles);
        mesh->BuildTree();
    }
    return mesh;
}

void CollisionMesh::BuildTree() {
    if (m_IsMirrored)
        for (size_t i = 0; i < m_Triangles.size(); i += 3) std::swap(m_Triangles[i + 1], m_Triangles[i + 2]);
    const AABB bounds = GetBounds(m_Points);
    m_Moments = GetMomentsOfBox(bounds);
    m_Arrays = std::make_unique<btTriangleIndexVertexArray>(
        static_cast<int>(m_Triangles.size() / 3), reinterpret_cast<int*>(m_Triangles.data()),
        static_cast<int>(3 * sizeof(uint32_t)), static_cast<int>(m_Points.size()), &m_Points[0].x,
        static_cast<int>(sizeof(Vector3f)));
    m_Arrays->setPremadeAabb(ToBullet(bounds.GetMin()), ToBullet(bounds.GetMax()));
    m_Tree = std::make_unique<btBvhTriangleMeshShape>(m_Arrays.get(), true);
}

// ---- Use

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

std::unique_ptr<btCollisionShape> CollisionMesh::MakeShape() const {
    if (IsConvex()) return std::make_unique<HullShape>(m_Points, m_HullMargin, m_Hull);
    auto shape = std::make_unique<NearMeshShape>(m_Arrays.get(), true, false);
    shape->setOptimizedBvh(m_Tree->getOptimizedBvh());
    return shape;
}

const btCollisionShape* CollisionMesh::GetHullShape() const {
    if (!m_HullShape) {
        MemoryStream stream;
        m_HullShape = CookHull(m_Points, stream) ? Create(stream)->MakeShape() : nullptr;
    }
    return m_HullShape->get();
}

}  // namespace PhysicsKit
