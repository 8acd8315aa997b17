#include "Runtime/Dynamics/Kit/Contacts/ContactFinder.h"

#include <BulletCollision/CollisionShapes/btConcaveShape.h>

#include <algorithm>
#include <utility>

namespace PhysicsKit {

// Removes what lies beside a face, as seen along a direction. Two points are a line.
static void Clip(std::vector<btVector3>& points, const Face& face, const btVector3& direction,
                 std::vector<btVector3>& spare) {
    // A capsule that lies on an edge must not fall off it by rounding.
    const btScalar tolerance = points.size() <= 2 ? 0.0005f : 0.0001f;
    const btVector3 outwards = direction.dot(face.normal) < 0 ? -direction : direction;
    for (size_t i = 0; i < face.outline.size() && !points.empty(); ++i) {
        const btVector3& corner = face.outline[i];
        const btVector3 side = face.GetEdge(i).cross(outwards);
        const btScalar length = side.length(), limit = corner.dot(side) + tolerance * length;
        const auto getExcess = [&](const btVector3& point) { return point.dot(side) - limit; };
        if (std::ranges::none_of(points, [&](const btVector3& point) { return getExcess(point) > 0; }))
            continue;
        spare.clear();
        btScalar excess = getExcess(points[0]);
        for (size_t j = 0; j < points.size(); ++j) {
            const btVector3 &point = points[j], &next = points[(j + 1) % points.size()];
            const btScalar nextExcess = getExcess(next);
            if (excess <= 0) spare.push_back(point);
            const bool isEnd = points.size() <= 2 && j + 1 == points.size();
            if (!isEnd && (excess > 0) != (nextExcess > 0))
                spare.push_back(point.lerp(next, excess / (excess - nextExcess)));
            excess = nextExcess;
        }
        points.swap(spare);
    }
}

static Contact MakeContact(const btVector3& pointOnSecond, const btVector3& normal, btScalar distance) {
    return {pointOnSecond + normal * distance, pointOnSecond, normal, pointOnSecond, distance};
}

// Adds the ends of the stretch along which two capsules lie side by side. Each has a normal of its own, since
// they are hardly ever quite parallel.
void ContactFinder::AddLineEnds(const PlacedSolid& first, const PlacedSolid& second, const btVector3& normal,
                                btScalar limit) {
    constexpr float kSameSideCosine = 0.7f;
    const btVector3 &start = m_Second.outline[0], &other = m_First.outline[0];
    const btVector3 line = m_Second.outline[1] - start, otherLine = m_First.outline[1] - other;
    // As shares of the second line.
    const btScalar from = (other - start).dot(line) / line.length2(),
                   way = otherLine.dot(line) / line.length2();
    const btScalar ends[] = {std::clamp<btScalar>(from, 0, 1), std::clamp<btScalar>(from + way, 0, 1)};
    if (btFabs(ends[1] - ends[0]) * line.length() < kSamePlace) return;
    for (const btScalar end : ends) {
        const btVector3 core = start + line * end, offset = other + otherLine * ((end - from) / way) - core;
        const btScalar length = offset.length(), radius = second.solid.GetRadius(),
                       distance = length - radius - first.solid.GetRadius();
        // Where the axes meet, there is no direction.
        if (distance > limit || offset.dot(normal) <= kSameSideCosine * length) continue;
        contacts.push_back(MakeContact(core + offset * (radius / length), offset / length, distance));
    }
}

// Adds the corners of the area that the foremost faces have in common, as seen along the normal. Returns the
// face on which it lies, or null.
const Face* ContactFinder::AddCommonArea(const PlacedSolid& first, const PlacedSolid& second,
                                         const Separation& separation) {
    const btVector3& normal = separation.normal;
    first.GetFace(-normal, m_First);
    second.GetFace(normal, m_Second);
    // While one end of a plank touches, the other may come down within the step.
    const btScalar limit =
        separation.distance < kTouching ? m_Encounter.reach : std::min(m_Encounter.reach, kContactReach);
    if (m_First.outline.size() == 2 && m_Second.outline.size() == 2) {
        AddLineEnds(first, second, normal, limit);
        return nullptr;
    }
    const btScalar firstCosine = -m_First.normal.dot(normal), secondCosine = m_Second.normal.dot(normal);
    // A face that is seen nearly edge-on has no area to touch with, and its heights would be inexact.
    constexpr float kSmallestCosine = 0.1f, kSameSlope = 1.01f;
    if (std::max(firstCosine, secondCosine) < kSmallestCosine) return nullptr;
    // Between two faces of the same slope it is always the second's, so that the corners stay the same.
    const bool isOnSecond = secondCosine * kSameSlope >= firstCosine;
    const Face& face = isOnSecond ? m_Second : m_First;
    std::vector<btVector3>& points = (isOnSecond ? m_First : m_Second).outline;
    Clip(points, face, normal, m_Spare);
    const btScalar radius = first.solid.GetRadius() + second.solid.GetRadius();
    for (const btVector3& point : points) {
        const btScalar height = (point - face.outline[0]).dot(face.normal) / face.normal.dot(normal);
        const btScalar distance = (isOnSecond ? height : -height) - radius;
        if (distance > limit) continue;
        const btVector3 core = isOnSecond ? point - normal * height : point;
        contacts.push_back(MakeContact(core + normal * second.solid.GetRadius(), normal, distance));
    }
    return &face;
}

// Whether the solids touched in the last step at a face with this normal, at this height along it.
bool ContactFinder::HasTouched(const btVector3& normal, btScalar height) const {
    return std::ranges::any_of(m_Encounter.oldPoints, [&](const btManifoldPoint& old) {
        return old.m_normalWorldOnB.dot(normal) > kSameNormalCosine &&
               btFabs(normal.dot(old.m_positionWorldOnB - m_Origin) - height) < kSamePlace;
    });
}

// Adds the contacts of a face. Returns false, and adds nothing, if another direction may part the solids
// better.
bool ContactFinder::TryFace(const PlacedSolid& first, const PlacedSolid& second,
                            const Separation& separation) {
    const auto& [normal, distance, point] = separation;
    const size_t before = contacts.size();
    const Face* face = AddCommonArea(first, second, separation);
    if (face && contacts.size() > before && btFabs(face->normal.dot(normal)) > kSameNormalCosine) {
        btVector3 middle(0, 0, 0);
        btScalar deepest = BT_LARGE_FLOAT;
        for (size_t i = before; i < contacts.size(); ++i) {
            middle += contacts[i].pointOnSecond / static_cast<float>(contacts.size() - before);
            deepest = std::min(deepest, contacts[i].distance);
        }
        // What is deeper may have come through the face, or lean on its edge with the middle below it.
        const bool isWide = distance > -kResting && face->GetInset(middle) > std::max(-distance, kSamePlace);
        if (deepest < distance + kSamePlace && (isWide || HasTouched(normal, second.GetExtent(normal))))
            return true;
        // Scripts make things right where a ray has hit, be it between two slabs of a mesh, whose sides are
        // hidden there.
        const btVector3 center = first.GetCenter();
        if (face->HasOnIt(center) && FindContinuing(center, normal).empty()) return true;
    }
    contacts.resize(before);
    return false;
}

// Whether the first contacts already span an area, which spares most things the next search.
static bool IsWide(std::span<const Contact> contacts) {
    if (contacts.size() < 3) return false;
    const btVector3 line = contacts[1].pointOnSecond - contacts[0].pointOnSecond,
                    way = contacts[2].pointOnSecond - contacts[0].pointOnSecond;
    return way.cross(line).length2() > kSamePlace * kSamePlace * std::max(line.length2(), way.length2());
}

// Solids may pass each other so closely that they touch where a face of one of them ends: the owner's. That
// contact would stop them, or turn them aside. Two rules tell, for neither does for all.
//
// What is round, or a triangle, slides past if it moves along the face, and not towards it. Its contact would
// not tell: at an edge, what is round is touched in any direction between those of the two faces.
bool ContactFinder::SlidesPast(const PlacedSolid& owner, const PlacedSolid& other, btScalar closing) {
    const bool isRound = owner.solid.GetRadius() + other.solid.GetRadius() > 0;
    const bool isTriangle = other.solid.GetFaces().size() == 1;
    return (isRound || isTriangle) && std::ranges::any_of(owner.solid.GetFaces(), [&](const Face& face) {
               const btVector3 normal = owner.pose.getBasis() * face.normal;
               const btScalar before = GetDistance(other, owner, normal),
                              after = GetDistance(other.After(1), owner.After(1), normal);
               return std::min(before, after) > -kTouching && before - after < closing / 2;
           });
}

// What is flat slides past if it only touches where the face ends, and lies beyond the face when the step
// ends, as crates do in neighbouring rows. Its way would not tell: a crate may have touched the corner long
// before it is pushed past.
bool ContactFinder::SlidesPast(const PlacedSolid& owner, const PlacedSolid& other,
                               std::span<const Contact> contacts) {
    constexpr btScalar kAsideCosine = 0.7f;
    if (contacts.empty() || owner.solid.GetRadius() + other.solid.GetRadius() > 0 || IsWide(contacts))
        return false;
    return std::ranges::any_of(owner.solid.GetFaces(), [&](const Face& face) {
        const btVector3 normal = owner.pose.getBasis() * face.normal;
        if (btFabs(normal.dot(contacts[0].normal)) > kAsideCosine) return false;
        const btScalar height = normal.dot(owner.pose * face.outline[0]);
        const auto isAtEnd = [&](const Contact& contact) {
            return btFabs(normal.dot(contact.pointOnSecond) - height) < kSamePlace;
        };
        return std::ranges::all_of(contacts, isAtEnd) &&
               GetDistance(other.After(1), owner.After(1), normal) > -kSamePlace;
    });
}

void ContactFinder::Find(const Solid& solid, const btTransform& pose, const btCollisionShape& other,
                         const btTransform& otherPose, btVector3& normal, const Encounter& encounter) {
    contacts.clear();
    triangles.clear();
    m_Encounter = encounter;
    m_Origin = pose.getOrigin();
    Displacement &next = m_Encounter.next, &otherNext = m_Encounter.otherNext;
    for (Displacement* displacement : {&next, &otherNext}) displacement->center -= m_Origin;
    const PlacedSolid first{solid, btTransform(pose.getBasis()), next};
    const btTransform secondPose(otherPose.getBasis(), otherPose.getOrigin() - m_Origin);
    if (other.isConvex()) {
        const PlacedSolid second{static_cast<const Solid&>(other), secondPose, otherNext};
        AddSolid(first, second, normal);
        if (SlidesPast(first, second, contacts) || SlidesPast(second, first, contacts)) contacts.clear();
    } else {
        AddMesh(first, static_cast<const btConcaveShape&>(other), secondPose);
    }
    // The squares of absurd sizes overflow, and leave no direction.
    std::erase_if(contacts, [](const Contact& contact) {
        return !(contact.normal.length2() > 0.5f && btFabs(contact.distance) < BT_LARGE_FLOAT);
    });
    for (Contact& contact : contacts) {
        const btVector3 approach =
            otherNext.AtPoint(contact.pointOnSecond) - first.next.AtPoint(contact.pointOnFirst);
        contact.approach = std::max(approach.dot(contact.normal), 0.0f);
        for (btVector3* point : {&contact.pointOnFirst, &contact.pointOnSecond, &contact.place})
            *point += m_Origin;
    }
}

void ContactFinder::AddSolid(const PlacedSolid& first, const PlacedSolid& second, btVector3& normal) {
    if (!normal.isZero()) {
        // Most solids still touch with the same faces, or are kept apart by them.
        Separation known{normal, GetDistance(first, second, normal), {}};
        if (known.distance > m_Encounter.reach) return;
        PreferFaces(first, second, known);
        normal = known.normal;
        if (known.distance > m_Encounter.reach || AddMeeting(first, second, known)) return;
        // What is deeper in may have come through to the other side.
        if (known.distance > -kResting && TryFace(first, second, known)) return;
    }
    const Separation separation = FindSeparation(first, second);
    normal = separation.normal;
    if (separation.distance <= m_Encounter.reach && !AddMeeting(first, second, separation))
        AddContacts(first, second, separation);
}

// Takes the contacts that the solids will have after this share of the step. Each solid keeps the lever with
// which it will touch.
void ContactFinder::BringToPresent(const PlacedSolid& first, const PlacedSolid& second, btScalar share,
                                   std::span<Contact> contacts) {
    for (Contact& contact : contacts) {
        contact.meeting = share;
        contact.pointOnFirst -= first.next.linear * share;
        contact.pointOnSecond -= second.next.linear * share;
        const btVector3 approach =
            second.next.AtPoint(contact.pointOnSecond) - first.next.AtPoint(contact.pointOnFirst);
        contact.distance += approach.dot(contact.normal) * share;
    }
}

// Takes solids that are apart, but don't stay so in this direction. Adds the contacts with which they will
// touch, or none if they pass each other. Returns false for others.
bool ContactFinder::AddMeeting(const PlacedSolid& first, const PlacedSolid& second, Separation separation) {
    const auto hasMet = [](const btManifoldPoint& old) { return old.getDistance() < kTouching; };
    if (separation.distance < -kTouching ||
        (separation.distance < kTouching && std::ranges::any_of(m_Encounter.oldPoints, hasMet)))
        return false;
    const btScalar after = GetDistance(first.After(1), second.After(1), separation.normal);
    if (after > 0) return false;
    const btScalar share = FindMeeting(first, second, separation);
    const btScalar closing = separation.distance - after;
    if (share == 1 || SlidesPast(first, second, closing) || SlidesPast(second, first, closing)) return true;
    if (share == 0) return false;
    const size_t before = contacts.size();
    AddContacts(first.After(share), second.After(share), separation);
    BringToPresent(first, second, share, std::span(contacts).subspan(before));
    return true;
}

void ContactFinder::AddContacts(const PlacedSolid& first, const PlacedSolid& second,
                                const Separation& separation) {
    const size_t before = contacts.size();
    AddCommonArea(first, second, separation);
    const btScalar limit = std::max(separation.distance, 0.0f) + kSamePlace;
    const bool isFound =
        std::ranges::any_of(std::span(contacts).subspan(before),
                            [&](const Contact& contact) { return contact.distance < limit; });
    // Two edges that cross, or a corner beside a face. Where solids overlap, the corner may be far outside.
    if (!isFound) contacts.push_back(MakeContact(separation.point, separation.normal, separation.distance));
}

std::span<Contact> ReduceContacts(std::span<Contact> contacts, std::span<const btManifoldPoint> oldPoints) {
    constexpr size_t kMost = 4;
    if (contacts.size() <= kMost) return contacts;
    // In metres. A contact of the last step counts as somewhat deeper: while the choice changes, a body that
    // touches with many corners does not come to rest.
    constexpr float kOldBonus = 0.002f, kNear = 0.005f;
    for (Contact& contact : contacts) {
        const bool isOld = std::ranges::any_of(oldPoints, [&](const btManifoldPoint& old) {
            return old.m_positionWorldOnB.distance2(contact.pointOnSecond) < kNear * kNear;
        });
        contact.weight = (isOld ? kOldBonus : 0) - contact.distance;
    }
    std::iter_swap(contacts.begin(), std::ranges::max_element(contacts, {}, &Contact::weight));

    // The deepest contact stays, and those that widen the area between them most. What is less deep, and will
    // be so until the end of the step, carries nothing if the face is tilted by more than this slope.
    constexpr float kFlatSlope = 0.02f;
    const btScalar deepest = contacts[0].weight;
    const auto getClearance = [&](const Contact& contact) {
        return std::max(deepest - contact.weight - contact.approach, 0.0f);
    };
    const btVector3 start = contacts[0].pointOnSecond;
    Face area{contacts[0].normal, {start}};
    size_t kept = 1;
    for (; kept < kMost; ++kept) {
        size_t best = 0;
        btScalar most = -BT_LARGE_FLOAT;
        for (size_t i = kept; i < contacts.size(); ++i) {
            const btVector3& point = contacts[i].pointOnSecond;
            const btScalar outside =
                kept == 1 ? (point - start).cross(area.normal).length() : -area.GetInset(point);
            const btScalar value = outside - getClearance(contacts[i]) / kFlatSlope;
            if (outside < kSamePlace || value <= most) continue;
            most = value;
            best = i;
        }
        if (best == 0) break;
        std::swap(contacts[kept], contacts[best]);
        std::vector<btVector3>& corners = area.outline;
        corners.push_back(contacts[kept].pointOnSecond);
        const bool isClockwise =
            kept == 2 && (corners[1] - start).cross(corners[2] - start).dot(area.normal) < 0;
        if (isClockwise) std::swap(corners[0], corners[1]);
    }
    return contacts.first(kept);
}

}  // namespace PhysicsKit
