#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Utilities/MemoryStream.h"

using PhysicsKit::CollisionMesh;

enum MeshUsage : int32_t { kUsedAsHull = 2, kUsedAsTriangles = 4 };

bool Mesh::CookForPhysics(bool isConvex, const Matrix4x4f& scale, TransformType scaleKind,
                          MemoryStream& stream) const {
    const size_t pointCount = static_cast<size_t>(m_CollisionVertexCount);
    // The triangles may be older than the vertices.
    if (m_CollisionTriangles.size() < 3 || pointCount == 0 || pointCount > m_Vertices.size()) return false;
    std::vector<Vector3f> points(m_Vertices.begin(), m_Vertices.begin() + m_CollisionVertexCount);
    if (scaleKind & (kUniformScale | kNonUniformScale))
        TransformPoints3x4(scale, points.data(), points.data(), pointCount);
    if (isConvex) return CollisionMesh::CookHull(points, stream);
    return CollisionMesh::CookTriangles(points, m_CollisionTriangles, (scaleKind & kNegativeScale) != 0,
                                        stream);
}

std::shared_ptr<const CollisionMesh> Mesh::CreateKitMesh(bool isConvex, const Matrix4x4f& scale,
                                                         TransformType scaleKind) const {
    MemoryStream stream;
    return CookForPhysics(isConvex, scale, scaleKind, stream) ? CollisionMesh::Create(stream) : nullptr;
}

std::shared_ptr<const CollisionMesh> Mesh::GetSharedKitMesh(bool isConvex) {
    std::shared_ptr<const CollisionMesh>& shared = isConvex ? m_SharedHull : m_SharedTriangles;
    if (!shared) shared = CreateKitMesh(isConvex, Matrix4x4f::identity, kNoScale);
    return shared;
}

void Mesh::PrepareKitMeshes() {
    if (m_MeshUsageFlags & kUsedAsTriangles) GetSharedKitMesh(false);
    if (m_MeshUsageFlags & kUsedAsHull) GetSharedKitMesh(true);
}

void Mesh::ForgetKitMeshes() {
    m_SharedTriangles.reset();
    m_SharedHull.reset();
}
