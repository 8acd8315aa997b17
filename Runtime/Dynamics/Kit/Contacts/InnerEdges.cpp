#include "Runtime/Dynamics/Kit/Contacts/InnerEdges.h"

#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <algorithm>
#include <array>
#include <utility>

#include "Runtime/Dynamics/Kit/Body.h"

namespace PhysicsKit {

// The plane that parts a body from one surface also parts it from all that ends behind this plane. So what it
// touches there is an inner edge or a covered side, and does nothing.

namespace {

struct Plane {
    btScalar GetHeight(const btVector3& point) const { return normal.dot(point) - offset; }

    btVector3 normal;
    btScalar offset;
};

// What is tilted by less to a face lies on it.
constexpr btScalar kFaceCosine = 0.99f;  // 8 degrees

// A body's shape and the ground that it touches. Several grounds may be one surface for it.
struct GroundPair {
    // Turns a contact of the pair so that it points from the ground to the body, or back.
    Contact Turn(Contact contact) const;
    btScalar GetRadius() const { return body->convex ? body->convex->GetRadius() : 0; }

    PairContacts* source;
    const PairContacts::Side *body, *ground;
    // Whether the ground is loose, and the body moves over it.
    bool isPassed = false;
};

struct Touch : GroundPair {
    // How far the ground, or the triangle of it that the body touches, extends in a direction.
    btScalar GetExtent(const btVector3& direction) const;

    // From the ground to the body.
    Contact contact;
};

// A surface that may hide others.
struct Cover : Touch {
    explicit Cover(const Touch& touch);

    // Parts the ground from the body.
    Plane plane;
};

}  // namespace

Contact GroundPair::Turn(Contact contact) const {
    if (ground == &source->second) return contact;
    std::swap(contact.pointOnFirst, contact.pointOnSecond);
    contact.normal = -contact.normal;
    return contact;
}

btScalar Touch::GetExtent(const btVector3& direction) const {
    if (ground->convex) return PlacedSolid{*ground->convex, ground->pose}.GetExtent(direction);
    btScalar extent = -BT_LARGE_FLOAT;
    for (const btVector3& corner : source->triangles[contact.triangleIndex].outline)
        extent = std::max(extent, direction.dot(corner));
    return extent;
}

static bool IsBlock(const PairContacts::Side& side) {
    return side.convex && side.convex->GetRadius() == 0;
}

// The plane of the block's face that looks most in a direction.
static Plane GetFace(const PairContacts::Side& block, const btVector3& direction) {
    const PlacedSolid solid{*block.convex, block.pose};
    const btVector3 normal = solid.GetFaceNormal(direction);
    return {normal, solid.GetExtent(normal)};
}

// The plane of the triangle that looks most to the body where it touches a mesh.
static Plane GetTriangle(const Touch& touch) {
    const Contact& contact = touch.contact;
    btVector3 normal = contact.triangleNormal;
    for (const Face& triangle : touch.source->triangles)
        if (triangle.normal.dot(contact.normal) > normal.dot(contact.normal) &&
            triangle.HasOnIt(contact.pointOnSecond))
            normal = triangle.normal;
    return {normal, normal.dot(contact.pointOnSecond)};
}

Cover::Cover(const Touch& touch) : Touch(touch) {
    // What lies tilted on a face, or has just left it over its edge, touches it in another direction, but it
    // is the face that goes on in its neighbours.
    const btVector3& normal = contact.normal;
    plane = {normal, GetExtent(normal)};
    if (ground->convex && !IsBlock(*ground)) return;
    const Plane face = ground->convex ? GetFace(*ground, normal) : GetTriangle(*this);
    if (face.normal.dot(normal) > kFaceCosine) plane = face;
}

static void TurnTo(const Plane& face, btScalar radius, Contact& contact) {
    const btVector3 core = contact.pointOnFirst + contact.normal * radius;
    const btScalar height = face.GetHeight(core);
    const btVector3 foot = core - face.normal * height;
    contact.place += foot - contact.pointOnSecond;
    contact.pointOnFirst = core - face.normal * radius;
    contact.pointOnSecond = foot;
    contact.normal = face.normal;
    contact.distance = height - radius;
}

// Whether contacts belong to one surface, of which no part hides another.
static bool AreOnOneSide(const Cover& cover, const Touch& touch, btScalar cosine = kSameNormalCosine) {
    return cover.contact.normal.dot(touch.contact.normal) > cosine ||
           (cover.ground == touch.ground && cover.ground->convex);
}

// Whether the body lies behind the face of a block where it touches the ground: a log that leans on a low
// step, or a hook over a wall.
static bool ReachesBehind(const Cover& cover, const Touch& touch) {
    const btScalar depth = std::max(-cover.contact.distance, btScalar(0));
    return IsBlock(*cover.ground) && cover.plane.GetHeight(touch.contact.pointOnFirst) < -depth - kResting;
}

// Whether the ground that is touched ends in a surface or behind it, and the body does not.
static bool EndsBehind(const Cover& cover, const Touch& touch) {
    if (ReachesBehind(cover, touch)) return false;
    // What lies loose in a gap of the floor has sunk in as far as things do that rest.
    const btScalar tolerance =
        cover.isPassed || touch.isPassed ? kFlushTolerance + kResting / 2 : kFlushTolerance;
    return touch.GetExtent(cover.plane.normal) < cover.plane.offset + tolerance;
}

// Where a slope rises from a surface, lets the body meet the slope, and not the edge at its foot, nor its
// side, which the body touches as deep as it lies in the surface. The top of a step lies above the surface.
static void TurnToSlope(const Cover& cover, Touch& touch) {
    if (!IsBlock(*touch.ground) || AreOnOneSide(cover, touch)) return;
    const btVector3 &up = cover.plane.normal, &place = touch.contact.pointOnSecond;
    const Plane slope = GetFace(*touch.ground, up);
    // Beside the slope, a contact may lie above the slope's plane.
    const btScalar depth = std::max(-slope.GetHeight(place), btScalar(0));
    const btVector3 edge = place + slope.normal * depth;
    const bool isAtFoot = depth < kResting && cover.plane.GetHeight(edge) < kFlushTolerance;
    if (isAtFoot && slope.normal.dot(up) > touch.contact.normal.dot(up))
        TurnTo(slope, touch.GetRadius(), touch.contact);
}

static bool IsFirmBlock(const PairContacts::Side& side) {
    return !side.IsDynamic() && IsBlock(side);
}

static bool IsInside(const PairContacts::Side& block, const btVector3& point) {
    const PlacedSolid solid{*block.convex, block.pose};
    return std::ranges::none_of(block.convex->GetFaces(), [&](const Face& face) {
        const btVector3 normal = block.pose.getBasis() * face.normal;
        return normal.dot(point) > solid.GetExtent(normal) + kSamePlace;
    });
}

// Scripts make things with their middle on a floor of several blocks. The way out leads up then, and not
// through the side of a block where the next one covers it.
static void LeaveByTheTop(const std::vector<GroundPair>& pairs) {
    for (const GroundPair& pair : pairs) {
        if (!IsFirmBlock(*pair.ground)) continue;
        const auto isCovered = [&](const Contact& contact) {
            const Contact turned = pair.Turn(contact);
            const btVector3 outside = turned.pointOnSecond + turned.normal * (2 * kSamePlace);
            return contact.distance < -kResting && std::ranges::any_of(pairs, [&](const GroundPair& other) {
                       return other.ground->shape != pair.ground->shape && IsFirmBlock(*other.ground) &&
                              IsInside(*other.ground, outside);
                   });
        };
        std::vector<Contact>& contacts = pair.source->contacts;
        if (!std::ranges::all_of(contacts, isCovered)) continue;
        const btRigidBody& body = *btRigidBody::upcast(pair.body->object);
        const Plane top = GetFace(*pair.ground, -body.getGravity());
        if (body.getGravity().isZero() || top.GetHeight(body.getCenterOfMassPosition()) < -kResting) continue;
        for (Contact& contact : contacts) {
            contact = pair.Turn(contact);
            TurnTo(top, pair.GetRadius(), contact);
            contact = pair.Turn(contact);
        }
    }
}

static bool IsHidden(const Touch& touch, const std::vector<Cover>& covers) {
    // What is flat may lie tilted on parts of different height.
    const btScalar cosine = touch.GetRadius() > 0 ? kSameNormalCosine : kFaceCosine;
    return std::ranges::any_of(covers, [&](const Cover& cover) {
        return !AreOnOneSide(cover, touch, cosine) && EndsBehind(cover, touch);
    });
}

// The surfaces that part the body from others. What it is deep in does so only if it is convex and stands
// still. The deepest contact from each side stands for all: a vast slab touches thousands of triangles. Of
// two that would hide each other, one remains.
static std::vector<Cover> FindCovers(const std::vector<Touch>& touches) {
    constexpr size_t kMost = 8;
    std::vector<const Touch*> byDepth;
    for (const Touch& touch : touches)
        if (touch.contact.distance > -kResting ||
            (touch.ground->convex && touch.ground->shape->GetActor().StandsStill()))
            byDepth.push_back(&touch);
    std::ranges::stable_sort(byDepth, {}, [](const Touch* touch) { return touch->contact.distance; });
    std::vector<Cover> covers;
    for (const Touch* touch : byDepth) {
        if (covers.size() == kMost) break;
        const auto replacesIt = [&](const Cover& cover) {
            return AreOnOneSide(cover, *touch) || EndsBehind(cover, *touch);
        };
        if (std::ranges::none_of(covers, replacesIt)) covers.emplace_back(*touch);
    }
    return covers;
}

// Takes the pairs of a shape with what may be one surface for it. What leaves by the top is turned before the
// surfaces are known, for the side of a block would hide the blocks behind it. What meets a slope is turned
// after the test: the edge of a hidden slab, once turned to its top, would no longer count as hidden.
static void CorrectGroup(const std::vector<GroundPair>& pairs) {
    // Neither a convex shape nor a flat part of a mesh has inner edges.
    const std::vector<Contact>& contacts = pairs[0].source->contacts;
    const auto isFlat = [&](const Contact& contact) {
        return contact.triangleNormal == contact.normal && contact.normal == contacts[0].normal;
    };
    if (pairs.size() == 1 && (pairs[0].ground->convex || std::ranges::all_of(contacts, isFlat))) return;
    LeaveByTheTop(pairs);
    std::vector<Touch> touches;
    for (const GroundPair& pair : pairs) {
        for (const Contact& contact : pair.source->contacts) touches.push_back({pair, pair.Turn(contact)});
        pair.source->contacts.clear();
    }
    const std::vector<Cover> covers = FindCovers(touches);
    for (Touch& touch : touches) {
        if (IsHidden(touch, covers)) continue;
        for (const Cover& cover : covers) TurnToSlope(cover, touch);
        touch.source->contacts.push_back(touch.Turn(touch.contact));
    }
}

// Whether joints hold the ground, such as a plank of a bridge. Limbs that lie on the body are no ground for
// it: if it is a cart, its floor would hide its walls from them.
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
        // The indices of the body, its shape and the ground, which is -1 for all that may continue each
        // other.
        std::array<int, 3> key;
    };
    std::vector<Member> members;
    const auto add = [&](PairContacts& pair, const PairContacts::Side& body,
                         const PairContacts::Side& ground) {
        // What stands in a level of one mesh touches its floor and its walls, and neither hides the other.
        if (!body.IsDynamic() && ground.convex) return;
        GroundPair member{&pair, &body, &ground};
        const bool mayContinue = body.IsDynamic() && (!ground.convex || IsBlock(ground));
        const bool isHeld = !ground.IsDynamic() || (mayContinue && IsHeld(member));
        member.isPassed = !isHeld && mayContinue && IsPassed(member);
        const bool isShared = isHeld || member.isPassed;
        // A single convex shape has no inner edges. This spares most pairs the search.
        if (!isShared && ground.convex && !ground.object->getCollisionShape()->isCompound()) return;
        const int groundIndex = isShared ? -1 : ground.object->getWorldArrayIndex();
        members.push_back(
            {member, {body.object->getWorldArrayIndex(), body.shape->GetIndexInActor(), groundIndex}});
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
