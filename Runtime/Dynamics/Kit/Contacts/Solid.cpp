#include "Runtime/Dynamics/Kit/Contacts/Solid.h"

#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>
#include <cmath>

#include "Runtime/Dynamics/Kit/BulletTypes.h"

namespace PhysicsKit {

btScalar Face::GetInset(const btVector3& point) const {
    btScalar inset = BT_LARGE_FLOAT;
    for (size_t i = 0; i < outline.size(); ++i) {
        const btVector3 side = GetEdge(i).cross(normal);
        if (!side.fuzzyZero()) inset = std::min(inset, (outline[i] - point).dot(side) / side.length());
    }
    return inset;
}

bool Face::HasOnIt(const btVector3& point) const {
    return btFabs(normal.dot(point - outline[0])) < kSamePlace && GetInset(point) > -kSamePlace;
}

btVector3 Face::GetNearestPoint(const btVector3& point) const {
    btVoronoiSimplexSolver solver;
    btSubSimplexClosestResult result;
    solver.closestPtPointTriangle(point, outline[0], outline[1], outline[2], result);
    return result.m_closestPointOnSimplex;
}

// Sorts the corners of a face and leaves out repeated ones.
static void SortOutline(Face& face) {
    btVector3 right, up, middle(0, 0, 0);
    btPlaneSpace1(face.normal, right, up);
    for (const btVector3& corner : face.outline) middle += corner / static_cast<float>(face.outline.size());
    std::ranges::sort(face.outline, {}, [&](const btVector3& corner) {
        return btAtan2((corner - middle).dot(up), (corner - middle).dot(right));
    });
    const auto repeated = std::ranges::unique(face.outline);
    face.outline.erase(repeated.begin(), repeated.end());
}

std::vector<Face> Solid::MakeBox(const Vector3f& halfExtents) {
    std::vector<Face> faces(6);
    for (int corner = 0; corner < 8; ++corner) {
        btVector3 place;
        for (int axis = 0; axis < 3; ++axis)
            place[axis] = corner >> axis & 1 ? halfExtents[axis] : -halfExtents[axis];
        for (int axis = 0; axis < 3; ++axis) {
            const int side = corner >> axis & 1;
            Face& face = faces[static_cast<size_t>(2 * axis + side)];
            face.normal[axis] = side ? 1 : -1;
            face.outline.push_back(place);
        }
    }
    std::ranges::for_each(faces, SortOutline);
    return faces;
}

std::vector<Face> Solid::MakeHull(std::span<const Vector3f> triangles) {
    std::vector<Face> faces;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const btVector3 corners[] = {ToBullet(triangles[i]), ToBullet(triangles[i + 1]),
                                     ToBullet(triangles[i + 2])};
        const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]).normalized();
        auto face = std::ranges::find_if(
            faces, [&](const Face& other) { return other.normal.dot(normal) > kSameNormalCosine; });
        if (face == faces.end()) face = faces.insert(face, Face{normal, {}});
        face->outline.insert(face->outline.end(), std::begin(corners), std::end(corners));
    }
    std::ranges::for_each(faces, SortOutline);
    return faces;
}

std::vector<Face> Solid::MakeLine(float length) {
    Face line{{0, 0, 0}, {{0, length / 2, 0}}};
    if (length > 0) line.outline.push_back({0, -length / 2, 0});
    return {line};
}

Solid::Solid(std::vector<Face> faces, float radius) : m_Faces(std::move(faces)) {
    m_shapeType = CUSTOM_CONVEX_SHAPE_TYPE;
    m_collisionMargin = radius;
    for (const Face& face : m_Faces) {
        m_Normals.Add(FromBullet(face.normal));
        for (const btVector3& corner : face.outline)
            if (!m_Corners.Contains(FromBullet(corner))) m_Corners.Add(FromBullet(corner));
    }
    const bool isTriangle = m_Faces.size() == 1 && radius == 0;
    if (!isTriangle) FindEdgeDirections();
    btVector3 min, max;
    Solid::getAabb(btTransform::getIdentity(), min, max);
    m_Center = (min + max) / 2;
}

void Solid::FindEdgeDirections() {
    constexpr size_t kMost = 16;
    constexpr btScalar kSmallestSine = 0.01f;
    for (const Face& face : m_Faces) {
        for (size_t i = 0; i < face.outline.size(); ++i) {
            const btVector3 edge = face.GetEdge(i);
            const btScalar least = kSmallestSine * kSmallestSine * edge.length2();
            const bool isKnown = std::ranges::any_of(m_EdgeDirections, [&](const btVector3& other) {
                return other.cross(edge).length2() < least;
            });
            // The square of a vast edge is infinite.
            if (isKnown || edge.fuzzyZero() || !std::isfinite(edge.length2())) continue;
            if (m_EdgeDirections.size() == kMost) return m_EdgeDirections.clear();
            m_EdgeDirections.push_back(edge.normalized());
        }
    }
}

void Solid::getAabb(const btTransform& pose, btVector3& min, btVector3& max) const {
    const btScalar margin = GetRadius() + kContactReach;
    for (int axis = 0; axis < 3; ++axis) {
        const VectorSet::Range range = m_Corners.GetRange(FromBullet(pose.getBasis()[axis]));
        min[axis] = pose.getOrigin()[axis] + range.least - margin;
        max[axis] = pose.getOrigin()[axis] + range.most + margin;
    }
}

void Solid::batchedUnitVectorGetSupportingVertexWithoutMargin(const btVector3* directions, btVector3* corners,
                                                              int count) const {
    for (int i = 0; i < count; ++i) corners[i] = GetCorner(directions[i]);
}

void PlacedSolid::GetFace(const btVector3& direction, Face& face) const {
    face = solid.GetFace(direction * pose.getBasis());
    for (btVector3& corner : face.outline) corner = pose * corner;
    face.normal = pose.getBasis() * face.normal;
}

PlacedSolid PlacedSolid::After(btScalar share) const {
    PlacedSolid moved = *this;
    const btVector3 turn = next.angular * share;
    if (!turn.fuzzyZero()) {
        const btMatrix3x3 rotation(btQuaternion(turn, turn.length()));
        moved.pose.getBasis() = rotation * pose.getBasis();
        moved.pose.setOrigin(next.center + rotation * (pose.getOrigin() - next.center));
    }
    moved.pose.getOrigin() += next.linear * share;
    return moved;
}

}  // namespace PhysicsKit
