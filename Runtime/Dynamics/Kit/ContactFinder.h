#pragma once

// Included by the sources of this folder only.

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <BulletCollision/NarrowPhaseCollision/btManifoldPoint.h>

#include <optional>
#include <vector>

#include "Runtime/Dynamics/Kit/Solid.h"

class btCollisionObject;
class btCollisionObjectWrapper;

namespace PhysicsKit {

// Where two solids touch or soon will. The normal points from the second to the first.
struct Contact {
    btVector3 pointOnSecond, normal;
    // Negative where they overlap.
    btScalar distance;
};

// How far apart two objects may be, in metres, for the solver to know that they may touch within the step.
btScalar GetContactReach(const btCollisionObject& a, const btCollisionObject& b, btScalar timeStep);

// The direction along which two solids are furthest apart, or overlap least.
struct Separation {
    btVector3 normal;
    btScalar distance;
    // On the second solid.
    btVector3 point;
};

// Finds the whole contact of two solids anew in each step: the faces or edges that look at each other, one
// clipped against the other.
class ContactFinder {
 public:
    static btScalar GetDistance(const Solid& first, const Solid& second, const btVector3& normal) {
        return -first.GetReach(-normal) - second.GetReach(normal);
    }
    // Adds the contacts that are no further apart than the reach. The normal is that of the last step, or
    // zero, and becomes that of this step.
    void FindContacts(const Solid& first, const Solid& second, btScalar reach, btVector3& normal,
                      std::vector<Contact>& contacts);

    // The steps of the above, which meshes take with each triangle.

    // Adds the contacts of a face whose normal is given. Returns false, and adds nothing, if the area is not
    // wider than it is deep: then another direction may separate the solids better.
    bool TryFace(const Solid& first, const Solid& second, const btVector3& normal, btScalar reach,
                 std::vector<Contact>& contacts);
    // Nothing if they are further apart than the reach.
    std::optional<Separation> FindSeparation(const Solid& first, const Solid& second, btScalar reach);
    // Adds the corners of the common area, as seen along the normal. Returns the face on which it lies, or
    // null.
    const Feature* AddCommonArea(const Solid& first, const Solid& second, const btVector3& normal,
                                 btScalar reach, std::vector<Contact>& contacts);
    // The same, and the place that was found if it is not among them.
    void AddContacts(const Solid& first, const Solid& second, const Separation& separation, btScalar reach,
                     std::vector<Contact>& contacts);

 private:
    void TryAllFaces(const Solid& first, const Solid& second, Separation& separation);
    // Finds the separation of boxes and triangles from their faces and edges alone. Returns false for others.
    bool TryAllAxes(const Solid& first, const Solid& second, Separation& separation);
    void PreferFaces(const Solid& first, const Solid& second, Separation& separation);
    void AddCommonLine(const Solid& first, const Solid& second, const btVector3& normal, btScalar reach,
                       std::vector<Contact>& contacts) const;
    static void Clip(std::vector<btVector3>& points, const Feature& face, const btVector3& direction,
                     std::vector<btVector3>& spare);

    Feature m_First, m_Second;
    std::vector<btVector3> m_Spare, m_Normals;
};

// Keeps up to four contacts that span the common area, the deepest among them.
void ReduceContacts(std::vector<Contact>& contacts, const btTransform& frame);

// Puts new contacts into a manifold, with the impulses that the old ones had at the same places.
void RenewManifold(btPersistentManifold& manifold, std::vector<btManifoldPoint>& oldPoints,
                   const std::vector<Contact>& contacts, const btCollisionObjectWrapper& first,
                   const btCollisionObjectWrapper& second);

}  // namespace PhysicsKit
