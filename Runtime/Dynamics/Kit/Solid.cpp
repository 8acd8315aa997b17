#include "Runtime/Dynamics/Kit/Solid.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BulletTypes.h"

namespace PhysicsKit {

Polyhedron::Polyhedron(std::span<const Vector3f> corners, std::span<const Plane> planes) {
    btVector3 min = ToBullet(corners[0]), max = min;
    for (const Vector3f& corner : corners) {
        m_Corners.push_back(ToBullet(corner));
        min.setMin(m_Corners.back());
        max.setMax(m_Corners.back());
    }
    m_Center = (min + max) / 2;
    const float size = m_Center.distance(max);
    constexpr float kTolerance = 0.001f;
    for (const Plane& plane : planes) AddFace(ToBullet(plane.normal), size * kTolerance);
}

void Polyhedron::AddFace(const btVector3& normal, float tolerance) {
    constexpr float kSameNormalCosine = 0.9999f;
    for (const Face& face : m_Faces)
        if (face.normal.dot(normal) > kSameNormalCosine) return;
    const float reach = GetReach(normal);
    std::vector<btVector3> outline;
    btVector3 middle(0, 0, 0);
    for (const btVector3& corner : m_Corners) {
        if (corner.dot(normal) < reach - tolerance) continue;
        outline.push_back(corner);
        middle += corner;
    }
    if (outline.size() < 3) return;
    middle /= static_cast<float>(outline.size());
    btVector3 u, v;
    btPlaneSpace1(normal, u, v);
    if (u.cross(v).dot(normal) < 0) v = -v;
    std::ranges::sort(outline, {}, [&](const btVector3& corner) {
        return btAtan2((corner - middle).dot(v), (corner - middle).dot(u));
    });
    m_Faces.push_back({normal, m_Outlines.size(), outline.size()});
    m_Outlines.insert(m_Outlines.end(), outline.begin(), outline.end());
}

float Polyhedron::GetReach(const btVector3& direction) const {
    btScalar reach = 0;
    direction.maxDot(m_Corners.data(), static_cast<long>(m_Corners.size()), reach);
    return reach;
}

const Polyhedron::Face* Polyhedron::FindFace(const btVector3& direction) const {
    const Face* best = nullptr;
    float bestCosine = -2;
    for (const Face& face : m_Faces) {
        const float cosine = face.normal.dot(direction);
        if (cosine <= bestCosine) continue;
        best = &face;
        bestCosine = cosine;
    }
    return best;
}

HullShape::HullShape(std::span<const Vector3f> innerCorners, float margin,
                     std::shared_ptr<const Polyhedron> hull)
    : btConvexHullShape(&innerCorners[0].x, static_cast<int>(innerCorners.size()),
                        static_cast<int>(sizeof(Vector3f))),
      m_Polyhedron(std::move(hull)) {
    setMargin(margin);
}

btVector3 Solid::GetCenter() const {
    if (m_Shape.getShapeType() == CONVEX_HULL_SHAPE_PROXYTYPE)
        return m_Pose * static_cast<const HullShape&>(m_Shape).GetPolyhedron().GetCenter();
    return m_Pose.getOrigin();
}

float Solid::GetRadius() const {
    switch (m_Shape.getShapeType()) {
        case SPHERE_SHAPE_PROXYTYPE:
            return static_cast<const btSphereShape&>(m_Shape).getRadius();
        case CAPSULE_SHAPE_PROXYTYPE:
            return static_cast<const btCapsuleShape&>(m_Shape).getRadius();
        default:
            return 0;
    }
}

float Solid::GetReach(const btVector3& direction) const {
    const btVector3 local = direction * m_Pose.getBasis();
    const float origin = m_Pose.getOrigin().dot(direction);
    switch (m_Shape.getShapeType()) {
        case BOX_SHAPE_PROXYTYPE:
            return origin +
                   local.absolute().dot(static_cast<const btBoxShape&>(m_Shape).getHalfExtentsWithMargin());
        case CONVEX_HULL_SHAPE_PROXYTYPE:
            return origin + static_cast<const HullShape&>(m_Shape).GetPolyhedron().GetReach(local);
        case CAPSULE_SHAPE_PROXYTYPE: {
            const auto& capsule = static_cast<const btCapsuleShape&>(m_Shape);
            return origin + btFabs(local[capsule.getUpAxis()]) * capsule.getHalfHeight() +
                   capsule.getRadius();
        }
        case TRIANGLE_SHAPE_PROXYTYPE: {
            const btVector3* corners = static_cast<const btTriangleShape&>(m_Shape).m_vertices1;
            return origin + std::max({corners[0].dot(local), corners[1].dot(local), corners[2].dot(local)});
        }
        default:
            return origin + GetRadius();
    }
}

void Solid::FindFeature(const btVector3& direction, Feature& feature) const {
    feature.points.clear();
    feature.normal.setZero();
    const btVector3 local = direction * m_Pose.getBasis();
    switch (m_Shape.getShapeType()) {
        case BOX_SHAPE_PROXYTYPE: {
            const btVector3 half = static_cast<const btBoxShape&>(m_Shape).getHalfExtentsWithMargin();
            const int axis = local.absolute().maxAxis(), next = (axis + 1) % 3, last = (axis + 2) % 3;
            const float side = local[axis] < 0 ? -1.0f : 1.0f;
            feature.normal[axis] = side;
            constexpr float kTurns[][2] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
            for (const auto& [first, second] : kTurns) {
                btVector3 corner;
                corner[axis] = side * half[axis];
                corner[next] = first * half[next];
                corner[last] = side * second * half[last];
                feature.points.push_back(corner);
            }
            break;
        }
        case CONVEX_HULL_SHAPE_PROXYTYPE: {
            const Polyhedron& hull = static_cast<const HullShape&>(m_Shape).GetPolyhedron();
            const Polyhedron::Face* face = hull.FindFace(local);
            if (!face) break;
            feature.normal = face->normal;
            const std::span outline = hull.GetOutline(*face);
            feature.points.assign(outline.begin(), outline.end());
            break;
        }
        case CAPSULE_SHAPE_PROXYTYPE: {
            const auto& capsule = static_cast<const btCapsuleShape&>(m_Shape);
            btVector3 end(0, 0, 0);
            end[capsule.getUpAxis()] = capsule.getHalfHeight();
            feature.points = {end, -end};
            break;
        }
        case TRIANGLE_SHAPE_PROXYTYPE: {
            const btVector3* corners = static_cast<const btTriangleShape&>(m_Shape).m_vertices1;
            feature.points.assign(corners, corners + 3);
            feature.normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]).safeNormalize();
            if (feature.normal.dot(local) < 0) {
                feature.normal = -feature.normal;
                std::swap(feature.points[1], feature.points[2]);
            }
            break;
        }
        default:
            feature.points.push_back(btVector3(0, 0, 0));
    }
    for (btVector3& point : feature.points) point = m_Pose * point;
    feature.normal = m_Pose.getBasis() * feature.normal;
}

void Solid::GetFaceNormals(std::vector<btVector3>& normals) const {
    normals.clear();
    const btMatrix3x3& axes = m_Pose.getBasis();
    const auto addAxis = [&](const btVector3& axis) { normals.insert(normals.end(), {axis, -axis}); };
    switch (m_Shape.getShapeType()) {
        case BOX_SHAPE_PROXYTYPE:
            for (int i = 0; i < 3; ++i) addAxis(axes.getColumn(i));
            break;
        case CONVEX_HULL_SHAPE_PROXYTYPE:
            for (const Polyhedron::Face& face :
                 static_cast<const HullShape&>(m_Shape).GetPolyhedron().GetFaces())
                normals.push_back(axes * face.normal);
            break;
        case TRIANGLE_SHAPE_PROXYTYPE: {
            btVector3 normal;
            static_cast<const btTriangleShape&>(m_Shape).calcNormal(normal);
            addAxis(axes * normal);
            break;
        }
        default:
            break;
    }
}

bool Solid::GetEdges(btVector3 (&edges)[3]) const {
    const int type = m_Shape.getShapeType();
    const btMatrix3x3& axes = m_Pose.getBasis();
    if (type != BOX_SHAPE_PROXYTYPE && type != TRIANGLE_SHAPE_PROXYTYPE) return false;
    for (int i = 0; i < 3; ++i) {
        if (type == BOX_SHAPE_PROXYTYPE) {
            edges[i] = axes.getColumn(i);
        } else {
            const btVector3* corners = static_cast<const btTriangleShape&>(m_Shape).m_vertices1;
            edges[i] = axes * (corners[(i + 1) % 3] - corners[i]).normalized();
        }
    }
    return true;
}

}  // namespace PhysicsKit
