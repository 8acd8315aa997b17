#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>

#include <vector>

#include "Runtime/Dynamics/Kit/Contacts/ContactFinder.h"

namespace PhysicsKit {

class Shape;

// The contacts of two shapes in the present step.
struct PairContacts {
    struct Side {
        bool IsDynamic() const { return !object->isStaticOrKinematicObject(); }

        const btCollisionObject* object;
        Shape* shape;
        // Null for what touches by its triangles: a mesh or terrain.
        const Solid* convex;
        btTransform pose;
    };
    Side first, second;
    std::vector<Contact> contacts;
    std::vector<Face> triangles;  // to which the contacts refer
};

// Makes the triangles of a mesh or terrain, and shapes that lie flush, act as one surface: contacts with
// their inner edges are turned to the faces behind, or dropped.
void CorrectInnerEdges(const std::vector<PairContacts*>& pairs);

}  // namespace PhysicsKit
