#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>

#include <span>
#include <vector>

#include "Runtime/Dynamics/Kit/Contacts/Separation.h"

class btConcaveShape;

namespace PhysicsKit {

// Where two solids touch or soon will.
struct Contact {
    // These move with the solids. If they have yet to meet, it is there that they will touch.
    btVector3 pointOnFirst, pointOnSecond;
    // From the second solid to the first.
    btVector3 normal;
    // Where in the world they touch.
    btVector3 place;
    // How far they have to go along the normal, or negative where they overlap.
    btScalar distance;
    // How far the solids approach each other there within the step.
    btScalar approach = 0;
    // The share of the step after which the solids meet; 0 for those that were near from the start.
    btScalar meeting = 0;
    // For ReduceContacts: the depth with a bonus.
    btScalar weight = 0;
    // Zero between two convex shapes.
    btVector3 triangleNormal{0, 0, 0};
    size_t triangleIndex = 0;  // in the finder's list
};

// What two shapes do in a step, and how they touched in the last one.
struct Encounter {
    // How far apart they may be to touch within the step, in metres.
    btScalar reach = 0;
    Displacement next, otherNext;
    // Where the second shape has moved them.
    std::span<const btManifoldPoint> oldPoints;
};

// Finds the whole contact of two solids anew in each step: the faces or edges that look at each other, one
// clipped against the other. Solids that are apart are first moved on to where they will touch.
// ARCHITECTURE.md lists all rules for contacts, from here to the solver.
class ContactFinder {
 public:
    std::vector<Contact> contacts;
    std::vector<Face> triangles;  // of a mesh, near the solid

    // Finds the contacts of a solid with another shape. The normal is that of the last step, or zero, and
    // becomes that of this step; meshes leave it alone.
    void Find(const Solid& solid, const btTransform& pose, const btCollisionShape& other,
              const btTransform& otherPose, btVector3& normal, const Encounter& encounter = {});

 private:
    // A triangle of a mesh that the solid touches at an edge from which the mesh goes on.
    struct Seam {
        size_t triangle;
        // Those that go on there.
        std::vector<size_t> neighbors;
        // As in Contact.
        btScalar distance, meeting;
    };

    void AddSolid(const PlacedSolid& first, const PlacedSolid& second, btVector3& normal);
    const Face* AddCommonArea(const PlacedSolid& first, const PlacedSolid& second,
                              const Separation& separation);
    void AddLineEnds(const PlacedSolid& first, const PlacedSolid& second, const btVector3& normal,
                     btScalar limit);
    bool TryFace(const PlacedSolid& first, const PlacedSolid& second, const Separation& separation);
    bool HasTouched(const btVector3& normal, btScalar height) const;
    void AddContacts(const PlacedSolid& first, const PlacedSolid& second, const Separation& separation);
    bool AddMeeting(const PlacedSolid& first, const PlacedSolid& second, Separation separation);
    // These take how far the solids approach each other within the step, or their contacts.
    static bool SlidesPast(const PlacedSolid& owner, const PlacedSolid& other, btScalar closing);
    static bool SlidesPast(const PlacedSolid& owner, const PlacedSolid& other,
                           std::span<const Contact> contacts);
    static void BringToPresent(const PlacedSolid& first, const PlacedSolid& second, btScalar share,
                               std::span<Contact> contacts);

    // ---- With the triangles of a mesh (MeshContacts.cpp)

    void AddMesh(const PlacedSolid& solid, const btConcaveShape& mesh, const btTransform& meshPose);
    void CollectTriangles(const PlacedSolid& solid, const btConcaveShape& mesh, const btTransform& meshPose);
    std::vector<size_t> FindContinuing(const btVector3& place, const btVector3& direction) const;
    Seam FindSeam(size_t triangle, std::span<const Contact> touches) const;
    void AddSeam(const PlacedSolid& solid, const Seam& seam);

    Encounter m_Encounter;
    // Places are relative to it: in a large world, those near the solid are more exact than others.
    btVector3 m_Origin;
    // Kept to save allocations.
    Face m_First, m_Second;
    std::vector<btVector3> m_Spare;
    // From each triangle to the solid: the normal of their contacts, or at first that of the triangle.
    std::vector<btVector3> m_Directions;
};

// Sorts up to four contacts that span the common area to the front, and returns them.
std::span<Contact> ReduceContacts(std::span<Contact> contacts, std::span<const btManifoldPoint> oldPoints);

}  // namespace PhysicsKit
