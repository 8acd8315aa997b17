// How ContactFinder finds the contacts of a solid with the triangles of a mesh or terrain.

#include <BulletCollision/CollisionShapes/btConcaveShape.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Contacts/ContactFinder.h"
#include "Runtime/Dynamics/Kit/Contacts/RoundSurface.h"
#include "Runtime/Dynamics/Kit/Shape.h"

namespace PhysicsKit {

namespace {

// Collects the triangles near a solid, which are solid on both sides.
class TriangleCollector final : public btTriangleCallback {
 public:
    TriangleCollector(const PlacedSolid& solid, const btTransform& pose, btScalar reach,
                      std::vector<Face>& triangles)
        : m_Solid(solid), m_Pose(pose), m_Reach(reach), m_Triangles(triangles) {}

    void processTriangle(btVector3* corners, int, int) override {
        const btVector3 a = m_Pose * corners[0], b = m_Pose * corners[1], c = m_Pose * corners[2];
        btVector3 normal = (b - a).cross(c - a);
        if (normal.fuzzyZero()) return;
        normal.normalize();
        // What lies on the surface by its centre is at the front, whatever rounding says.
        const bool isBehind = normal.dot(m_Solid.GetCenter() - a) < -kSamePlace;
        if (isBehind) normal = -normal;
        if (-m_Solid.GetExtent(-normal) - normal.dot(a) > m_Reach) return;
        m_Triangles.push_back({normal, {a, isBehind ? c : b, isBehind ? b : c}});
    }

 private:
    const PlacedSolid& m_Solid;
    const btTransform& m_Pose;
    const btScalar m_Reach;
    std::vector<Face>& m_Triangles;
};

}  // namespace

// Whether a triangle goes on from a place on it in a direction: then the place is not nearest to what lies
// there.
static bool GoesOn(const Face& triangle, const btVector3& place, const btVector3& direction) {
    constexpr btScalar kFlatSine = 0.01f;
    btVector3 way = triangle.GetNearestPoint(place + direction) - place;
    // The place may be off the triangle by rounding.
    way -= triangle.normal * triangle.normal.dot(way);
    return way.length() > kFlushTolerance && way.dot(direction) > kFlatSine * way.length();
}

// The triangles that go on from a place in a direction.
std::vector<size_t> ContactFinder::FindContinuing(const btVector3& place, const btVector3& direction) const {
    std::vector<size_t> continuing;
    for (size_t i = 0; i < triangles.size(); ++i)
        if (triangles[i].HasOnIt(place) && GoesOn(triangles[i], place, direction)) continuing.push_back(i);
    return continuing;
}

// Takes the contacts with a triangle. They are at a seam if others go on from there along the normal,
// towards the solid. Then the direction is right for that triangle alone, and not for the mesh.
ContactFinder::Seam ContactFinder::FindSeam(size_t triangle, std::span<const Contact> touches) const {
    Seam seam{triangle, {}, 0, 0};
    if (touches.empty() || touches[0].normal == triangles[triangle].normal) return seam;
    const Contact& deepest = *std::ranges::min_element(touches, {}, &Contact::distance);
    seam.distance = deepest.distance;
    seam.meeting = deepest.meeting;
    seam.neighbors = FindContinuing(deepest.pointOnSecond, deepest.normal);
    std::erase(seam.neighbors, triangle);
    return seam;
}

// Adds the contacts with a triangle at a seam. Of its own normal and the directions in which its neighbours
// touch the solid, it takes the one along which they overlap least.
void ContactFinder::AddSeam(const PlacedSolid& solid, const Seam& seam) {
    const Solid shape({triangles[seam.triangle]});
    const PlacedSolid surface{shape, btTransform::getIdentity(), m_Encounter.otherNext};
    const PlacedSolid solidThen = solid.After(seam.meeting), surfaceThen = surface.After(seam.meeting);
    btVector3& normal = m_Directions[seam.triangle];
    btScalar distance = GetDistance(solidThen, surfaceThen, normal);
    for (const size_t i : seam.neighbors) {
        const btScalar other = GetDistance(solidThen, surfaceThen, m_Directions[i]);
        if (other <= distance) continue;
        normal = m_Directions[i];
        distance = other;
    }
    const size_t before = contacts.size();
    AddCommonArea(solidThen, surfaceThen, {normal, distance, {}});
    BringToPresent(solid, surface, seam.meeting, std::span(contacts).subspan(before));
}

static bool IsSmooth(const btConcaveShape& shape) {
    const auto* mesh =
        std::get_if<MeshGeometry>(&static_cast<const Shape*>(shape.getUserPointer())->GetGeometry());
    return mesh && mesh->isSmooth;
}

void ContactFinder::CollectTriangles(const PlacedSolid& solid, const btConcaveShape& mesh,
                                     const btTransform& meshPose) {
    const btScalar radius = solid.solid.GetRadius();
    const bool isRound = solid.solid.IsBall() && IsSmooth(mesh);
    const btScalar range = isRound ? std::max(m_Encounter.reach, radius) : m_Encounter.reach;
    TriangleCollector collector(solid, meshPose, range, triangles);
    btVector3 min, max;
    solid.solid.getAabb(meshPose.inverseTimes(solid.pose), min, max);
    const btVector3 around(range, range, range);
    mesh.processAllTriangles(&collector, min - around, max + around);
    for (Face& triangle : triangles) {
        // What is thin, and pressed in beyond its centre, still touches the side on which it has been.
        const btVector3 other = -triangle.normal;
        const btScalar height = other.dot(triangle.outline[0]);
        if (solid.GetExtent(other) > height && HasTouched(other, height)) {
            triangle.normal = other;
            std::swap(triangle.outline[1], triangle.outline[2]);
        }
    }
    if (isRound) {
        // On the plane of the step's middle, a ball follows the surface and neither gains nor loses height.
        const btVector3 center = solid.GetCenter();
        const btVector3 way = solid.next.AtPoint(center) - m_Encounter.otherNext.AtPoint(center);
        RoundTriangles(triangles, center + way / 2, radius);
    }
}

void ContactFinder::AddMesh(const PlacedSolid& solid, const btConcaveShape& mesh,
                            const btTransform& meshPose) {
    CollectTriangles(solid, mesh, meshPose);
    m_Directions.clear();
    for (const Face& triangle : triangles) m_Directions.push_back(triangle.normal);
    const auto nameTriangle = [&](size_t index, size_t before) {
        for (size_t i = before; i < contacts.size(); ++i) {
            contacts[i].triangleNormal = triangles[index].normal;
            contacts[i].triangleIndex = index;
        }
    };
    std::vector<Seam> seams;
    for (size_t i = 0; i < triangles.size(); ++i) {
        const Face& triangle = triangles[i];
        const Solid shape({triangle});
        const PlacedSolid surface{shape, btTransform::getIdentity(), m_Encounter.otherNext};
        const size_t before = contacts.size();
        const Separation above{triangle.normal, GetDistance(solid, surface, triangle.normal), {}};
        if (!AddMeeting(solid, surface, above) && !TryFace(solid, surface, above)) {
            const Separation separation = FindSeparation(solid, surface, m_Encounter.oldPoints);
            if (separation.distance > m_Encounter.reach) continue;
            if (!AddMeeting(solid, surface, separation)) AddContacts(solid, surface, separation);
        }
        const std::span<const Contact> touches = std::span(contacts).subspan(before);
        if (SlidesPast(solid, surface, touches)) {
            contacts.resize(before);
        } else if (const Seam seam = FindSeam(i, touches); !seam.neighbors.empty()) {
            contacts.resize(before);
            seams.push_back(seam);
        } else if (!touches.empty()) {
            m_Directions[i] = touches[0].normal;
        }
        nameTriangle(i, before);
    }
    // The neighbours of a seam are nearer to the solid, and their directions have to be known first.
    std::ranges::sort(seams, {}, &Seam::distance);
    for (const Seam& seam : seams) {
        const size_t before = contacts.size();
        AddSeam(solid, seam);
        nameTriangle(seam.triangle, before);
    }
    for (Face& triangle : triangles)
        for (btVector3& corner : triangle.outline) corner += m_Origin;
}

}  // namespace PhysicsKit
