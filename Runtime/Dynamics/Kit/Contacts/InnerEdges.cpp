#include "Runtime/Dynamics/Kit/Contacts/InnerEdges.h"

#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>
#include <utility>

#include "Runtime/Dynamics/Kit/Body.h"

namespace PhysicsKit {

namespace {

struct Plane {
    btScalar GetHeight(const btVector3& point) const { return normal.dot(point) - offset; }

    btVector3 normal;
    btScalar offset;
};

// A body and what may be one surface for it with other things.
struct GroundPair {
    // Turns a contact of the pair so that it points from the ground to the body, or back.
    Contact Turn(Contact contact) const;

    PairContacts* source;
    const PairContacts::Side *body, *ground;
    // Whether the ground is neither fixed nor held by joints.
    bool isLoose = false;
};

struct Touch : GroundPair {
    // The plane of the ground's face that looks most in a direction.
    Plane GetFace(const btVector3& direction) const;
    // Whether the ground, or the triangle of it that the body touches, ends below a plane.
    bool IsBelow(const Plane& plane) const;

    // From the ground to the body.
    Contact contact;
    bool isHidden = false;
};

}  // namespace

Plane Touch::GetFace(const btVector3& direction) const {
    if (!ground->solid) return {contact.triangleNormal, contact.triangleNormal.dot(contact.pointOnSecond)};
    const PlacedSolid solid{*ground->solid, ground->pose};
    const btVector3 normal = solid.GetFaceNormal(direction);
    return {normal, solid.GetExtent(normal)};
}

bool Touch::IsBelow(const Plane& plane) const {
    if (ground->solid)
        return PlacedSolid{*ground->solid, ground->pose}.GetExtent(plane.normal) - plane.offset <
               kFlushTolerance;
    return std::ranges::all_of(
        source->triangles[contact.triangleIndex].outline,
        [&](const btVector3& corner) { return plane.GetHeight(corner) < kFlushTolerance; });
}

Contact GroundPair::Turn(Contact contact) const {
    if (ground == &source->second) return contact;
    std::swap(contact.pointOnFirst, contact.pointOnSecond);
    contact.normal = -contact.normal;
    return contact;
}

static void TurnTo(const Plane& face, btScalar radius, Contact& contact) {
    const btVector3 core = contact.pointOnFirst + contact.normal * radius;
    const btScalar height = face.GetHeight(core);
    contact.pointOnFirst = core - face.normal * radius;
    contact.pointOnSecond = core - face.normal * height;
    contact.normal = face.normal;
    contact.distance = height - radius;
    // What the body has yet to meet must not be reported as touched.
    if (contact.meeting > 0) contact.distance = std::max(contact.distance, kTouching);
}

// Whether a contact is with an edge that lies in the surface of another one, and does nothing. If the face
// behind the edge rises, as at the foot of a ramp, or goes on under the body, the contact is turned to it.
static bool IsHiddenBy(Touch& touch, const Touch& other) {
    constexpr float kFlatSine = 0.01f, kSideCosine = 0.02f;
    // One side of a solid does not hide another.
    const bool isOneSolid = touch.ground->solid && touch.ground->solid == other.ground->solid;
    const bool isMeeting = touch.contact.meeting > 0;
    if (isOneSolid ||
        (!isMeeting && other.contact.distance > std::max(touch.contact.distance, kFlushTolerance)))
        return false;
    // Loose things are one surface for what slides along. What falls between them, or pushes them, parts
    // them.
    const bool canPart = (touch.isLoose || other.isLoose) && touch.ground->object != other.ground->object;
    if (canPart && other.contact.approach >= kFlushTolerance) return false;
    Plane surface = other.GetFace(other.contact.normal);
    const btScalar otherCosine = surface.normal.dot(other.contact.normal);
    // Up to 8 degrees from the face's own direction: a round body has not quite left the edge before it.
    constexpr float kFaceCosine = 0.99f;
    if (otherCosine < kFaceCosine) return false;

    const btVector3 &point = touch.contact.pointOnSecond, &normal = touch.contact.normal;
    // The body is this deep in the surface, and may be somewhat deeper at the edge.
    btScalar depth = 2 * std::max(-other.contact.distance, 0.0f);
    if (canPart) {
        // What lies loose in a gap of the floor has sunk in as far as things do that rest.
        constexpr btScalar kRestingDepth = kResting / 2;
        surface.offset += kRestingDepth;
        depth += kRestingDepth;
    }
    // The surface stops it before it gets to the edge. What moves may squeeze it past the surface.
    if (touch.ground->object->isStaticObject() && other.ground->object->isStaticObject())
        depth += other.contact.approach * (touch.contact.meeting - other.contact.meeting);
    // What ends in the surface or below, as the next tile or the tip of a rock, is not in the way with its
    // sides. But the two faces of a ridge would hide each other, and nothing would hold the body. So would
    // two sides of a corner in which the body is deep.
    const Plane side = touch.GetFace(normal);
    const btScalar sideCosine = btFabs(side.normal.dot(surface.normal));
    const bool isSide = !touch.ground->solid && sideCosine < kSideCosine;
    const bool isDeep = std::max(touch.contact.distance, other.contact.distance) < -kResting;
    if (!isDeep && (isSide || (sideCosine < kFaceCosine && !other.IsBelow(side))) &&
        surface.GetHeight(touch.contact.pointOnFirst) > -depth - kFlushTolerance && touch.IsBelow(surface))
        return true;
    const btScalar height = surface.GetHeight(point);
    if (height > kFlushTolerance || height < -depth - kFlushTolerance) return false;
    const Plane face = touch.GetFace(surface.normal);
    if (face.normal.isZero() || face.GetHeight(point) < height - kFlushTolerance) return false;

    // Of two contacts, the one whose normal is more like that of its face is right. A flat body may lie on
    // both, and would tremble if its contacts came and went.
    const btScalar radius = touch.body->solid ? touch.body->solid->GetRadius() : 0;
    const btScalar cosine = face.normal.dot(normal), tolerance = radius > 0 ? 0.0001f : 0.001f;
    if (cosine > otherCosine - tolerance) return false;
    const btVector3 inwards = face.normal * cosine - normal;
    const btScalar rise = inwards.dot(surface.normal) / inwards.length();
    if (rise <= kFlatSine || cosine < -kFlatSine ||
        face.normal.dot(surface.normal) < normal.dot(surface.normal))
        return true;
    TurnTo(face, radius, touch.contact);
    return false;
}

static bool IsFixedBlock(const PairContacts::Side& side) {
    return side.IsFixed() && side.solid && side.solid->GetRadius() == 0;
}

static bool IsInside(const PairContacts::Side& block, const btVector3& point) {
    const PlacedSolid solid{*block.solid, block.pose};
    return std::ranges::none_of(block.solid->GetFaces(), [&](const Face& face) {
        const btVector3 normal = block.pose.getBasis() * face.normal;
        return normal.dot(point) > solid.GetExtent(normal) + kSamePlace;
    });
}

// Scripts make things with their middle on a floor of several blocks. The way out leads up then, and not
// through the side of a block where the next one covers it.
static void LeaveByTheTop(const std::vector<GroundPair>& pairs) {
    for (const GroundPair& pair : pairs) {
        if (!IsFixedBlock(*pair.ground)) continue;
        const auto isCovered = [&](const Contact& contact) {
            const Contact turned = pair.Turn(contact);
            const btVector3 outside = turned.pointOnSecond + turned.normal * (2 * kSamePlace);
            return contact.distance < -kResting && std::ranges::any_of(pairs, [&](const GroundPair& other) {
                       return other.ground->shape != pair.ground->shape && IsFixedBlock(*other.ground) &&
                              IsInside(*other.ground, outside);
                   });
        };
        std::vector<Contact>& contacts = pair.source->contacts;
        if (!std::ranges::all_of(contacts, isCovered)) continue;
        const btRigidBody& body = *btRigidBody::upcast(pair.body->object);
        const Plane top = Touch{pair, {}}.GetFace(-body.getGravity());
        if (body.getGravity().isZero() || top.GetHeight(body.getCenterOfMassPosition()) < -kResting) continue;
        for (Contact& contact : contacts) {
            contact = pair.Turn(contact);
            TurnTo(top, pair.body->solid ? pair.body->solid->GetRadius() : 0, contact);
            contact = pair.Turn(contact);
        }
    }
}

// Takes the pairs of a body with what may be one surface for it.
static void CorrectGroup(const std::vector<GroundPair>& pairs) {
    // Neither a solid nor a flat part of a mesh has inner edges.
    const std::vector<Contact>& contacts = pairs[0].source->contacts;
    const auto isFlat = [&](const Contact& contact) {
        return contact.triangleNormal == contact.normal && contact.normal == contacts[0].normal;
    };
    if (pairs.size() == 1 && (pairs[0].ground->solid || std::ranges::all_of(contacts, isFlat))) return;
    LeaveByTheTop(pairs);
    std::vector<Touch> touches;
    for (const GroundPair& pair : pairs) {
        for (const Contact& contact : pair.source->contacts) touches.push_back({pair, pair.Turn(contact)});
        pair.source->contacts.clear();
    }
    // The deepest contact with each flat face. A vast slab touches thousands of triangles that are one.
    constexpr size_t kMostSurfaces = 8;
    std::vector<const Touch*> surfaces;
    for (const Touch& touch : touches) {
        const Contact& contact = touch.contact;
        if (!touch.ground->solid && contact.triangleNormal != contact.normal) continue;
        const auto same = std::ranges::find_if(surfaces, [&](const Touch* other) {
            return other->contact.normal.dot(contact.normal) > kSameNormalCosine;
        });
        if (same != surfaces.end() && contact.distance < (*same)->contact.distance) *same = &touch;
        if (same == surfaces.end() && surfaces.size() < kMostSurfaces) surfaces.push_back(&touch);
    }
    for (Touch& touch : touches) {
        const auto isHiddenBy = [&](const Touch* other) { return IsHiddenBy(touch, *other); };
        const auto getAddress = [](const Touch& other) { return &other; };
        // Most touch a triangle with its own normal, and only flat faces hide them.
        touch.isHidden = touch.contact.triangleNormal == touch.contact.normal
                             ? std::ranges::any_of(surfaces, isHiddenBy)
                             : std::ranges::any_of(touches, isHiddenBy, getAddress);
    }
    for (const Touch& touch : touches)
        if (!touch.isHidden) touch.source->contacts.push_back(touch.Turn(touch.contact));
}

// Whether joints hold the ground, such as a plank of a bridge, and it does not lie on the body. A figure
// would tremble if the plank below it lost contacts with some of its limbs.
static bool IsHeld(const GroundPair& pair) {
    constexpr btScalar kSmallestCosine = 0.1f;
    const btVector3 gravity = btRigidBody::upcast(pair.ground->object)->getGravity();
    const btVector3 toBody = pair.Turn(pair.source->contacts[0]).normal;
    return !static_cast<const Body&>(pair.ground->shape->GetActor()).GetJoints().empty() &&
           toBody.dot(gravity) <= kSmallestCosine * gravity.length();
}

// Whether a body moves over something that lies still, such as a loose slab. Heaps that rest, or fall as a
// whole, are spared the search.
static bool IsPassed(const GroundPair& pair) {
    constexpr btScalar kSlow = 0.05f, kMuchFaster = 3;  // in metres per second, and as a ratio
    const auto getSpeed = [](const PairContacts::Side& side) {
        return btRigidBody::upcast(side.object)->getLinearVelocity().length();
    };
    return getSpeed(*pair.body) > std::max(kSlow, kMuchFaster * getSpeed(*pair.ground));
}

void CorrectInnerEdges(const std::vector<PairContacts*>& pairs) {
    struct Member : GroundPair {
        // The indices of body and ground, which is -1 for all that may continue each other.
        std::pair<int, int> key;
    };
    std::vector<Member> members;
    const auto add = [&](PairContacts& pair, const PairContacts::Side& body,
                         const PairContacts::Side& ground) {
        // What slides over something fixed has inner edges of its own if it is a mesh.
        if (body.IsFixed() && ground.solid) return;
        GroundPair member{&pair, &body, &ground};
        const bool mayContinue = !body.IsFixed() && (!ground.solid || ground.solid->GetRadius() == 0);
        const bool isHeld = ground.IsFixed() || (mayContinue && IsHeld(member));
        member.isLoose = !isHeld && mayContinue && IsPassed(member);
        const bool isShared = isHeld || member.isLoose;
        if (!isShared && ground.solid && !ground.object->getCollisionShape()->isCompound()) return;
        const int groundIndex = isShared ? -1 : ground.object->getWorldArrayIndex();
        members.push_back({member, {body.object->getWorldArrayIndex(), groundIndex}});
    };
    for (PairContacts* pair : pairs) {
        if (pair->contacts.empty()) continue;
        add(*pair, pair->first, pair->second);
        add(*pair, pair->second, pair->first);
    }
    std::ranges::stable_sort(members, {}, &Member::key);
    std::vector<GroundPair> group;
    for (size_t i = 0; i < members.size(); ++i) {
        group.push_back(members[i]);
        if (i + 1 < members.size() && members[i + 1].key == members[i].key) continue;
        CorrectGroup(group);
        group.clear();
    }
}

}  // namespace PhysicsKit
