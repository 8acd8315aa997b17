#include "Runtime/Dynamics/Kit/CollisionMesh.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BulletTypes.h"
#include "Runtime/Dynamics/Kit/Contacts/Solid.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Utilities/MemoryStream.h"

namespace PhysicsKit {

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

// Whether three corners lie on one line, but for rounding.
static bool AreInLine(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    constexpr float kFlatSine = 1e-5f;
    return Magnitude(Vector3f::Cross(b - a, c - a)) <= kFlatSine * Magnitude(b - a) * Magnitude(c - a);
}

// Returns three corners for each triangle; the faces of a hull may have more. Where corners lie on an edge,
// some triangles have no area and so no normal: they are left out, for others have all corners that count.
static std::vector<Vector3f> CutIntoTriangles(const btConvexHullComputer& hull,
                                              std::span<const Vector3f> points) {
    std::vector<Vector3f> corners;
    // The hull's own vertices are rounded.
    const auto getCorner = [&](int vertex) {
        return points[static_cast<size_t>(hull.original_vertex_index[vertex])];
    };
    for (int face = 0; face < hull.faces.size(); ++face) {
        const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[face]];
        const btConvexHullComputer::Edge* edge = first->getNextEdgeOfFace();
        for (; edge->getTargetVertex() != first->getSourceVertex(); edge = edge->getNextEdgeOfFace()) {
            const Vector3f a = getCorner(first->getSourceVertex()), b = getCorner(edge->getSourceVertex()),
                           c = getCorner(edge->getTargetVertex());
            if (!AreInLine(a, b, c)) corners.insert(corners.end(), {a, b, c});
        }
    }
    return corners;
}

bool CollisionMesh::CookHull(std::span<const Vector3f> points, MemoryStream& stream) {
    if (points.size() < 3 || !AreFinite(points)) return false;
    btConvexHullComputer hull;
    hull.compute(&points[0].x, sizeof(Vector3f), static_cast<int>(points.size()), 0, 0);
    const std::vector<Vector3f> corners = CutIntoTriangles(hull, points);
    if (corners.empty()) return false;
    VolumeMoments moments = GetPolyhedronMoments(corners);
    const AABB bounds = GetBounds(corners);
    // That of a flat hull is rounding, and so is its centre.
    constexpr float kLeastVolume = 1e-5f;  // as a share of a cube around it
    const float size = 2 * std::max({bounds.m_Extent.x, bounds.m_Extent.y, bounds.m_Extent.z});
    if (!(moments.volume > kLeastVolume * size * size * size))
        moments = GetBoxMoments(bounds.m_Extent, bounds.m_Center);

    stream.StoreByte(kCookedHull).StoreBuffer(&moments, sizeof(moments));
    StoreArray<Vector3f>(stream, corners);
    return true;
}

std::shared_ptr<const CollisionMesh> CollisionMesh::Create(MemoryStream& stream) {
    const uint8_t kind = stream.ReadByte();
    if (kind == kCookedNothing) return nullptr;
    std::shared_ptr<CollisionMesh> mesh(new CollisionMesh);
    if (kind == kCookedHull) {
        stream.ReadBuffer(&mesh->m_Moments, sizeof(mesh->m_Moments));
        std::vector<Vector3f> corners;
        ReadArray(stream, corners);
        mesh->m_Hull = std::make_shared<Solid>(Solid::MakeHull(corners));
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
    m_Moments = GetBoxMoments(bounds.m_Extent, bounds.m_Center);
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
    if (IsConvex()) return std::make_unique<Solid>(*m_Hull);
    auto shape = std::make_unique<btBvhTriangleMeshShape>(m_Arrays.get(), true, false);
    shape->setOptimizedBvh(m_Tree->getOptimizedBvh());
    return shape;
}

const Solid* CollisionMesh::GetHull() const {
    MemoryStream stream;
    if (!m_Hull && CookHull(m_Points, stream)) m_Hull = Create(stream)->m_Hull;
    return m_Hull.get();
}

}  // namespace PhysicsKit
