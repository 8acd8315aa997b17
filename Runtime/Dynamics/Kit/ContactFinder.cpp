#include "Runtime/Dynamics/Kit/ContactFinder.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btManifoldResult.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>

#include "Runtime/Dynamics/Kit/BoxPart.h"

namespace PhysicsKit {

// Where a face separates the solids nearly as well as the best direction does, it is the face that touches.
constexpr float kFaceBias = 0.0005f, kRoundBias = 0.00001f;
// Contacts that are less far apart than this, in metres, are one.
constexpr float kSamePlace = 0.001f;

btScalar GetContactReach(const btCollisionObject& a, const btCollisionObject& b, btScalar timeStep) {
    constexpr float kReach = 0.02f;
    btScalar reach = kReach;
    // Kinematic bodies are where the step takes them already. What rides on a sinking one has yet to follow.
    for (const btCollisionObject* object : {&a, &b}) {
        if (!object->isKinematicObject()) continue;
        reach += timeStep * (object->getInterpolationLinearVelocity().length() +
                             object->getInterpolationAngularVelocity().length() *
                                 object->getCollisionShape()->getAngularMotionDisc());
    }
    return reach;
}

std::optional<Separation> ContactFinder::FindSeparation(const Solid& first, const Solid& second,
                                                        btScalar reach) {
    if (Separation separation; TryAllAxes(first, second, separation)) {
        if (separation.distance > reach) return {};
        return separation;
    }
    // Bullet's search loses its precision between a long box and a small shape.
    std::optional<BoxPart> firstPart, secondPart;
    const auto getPart = [](const Solid& solid, const Solid& other, std::optional<BoxPart>& part) {
        if (solid.GetShape().getShapeType() != BOX_SHAPE_PROXYTYPE) return;
        btVector3 min, max;
        other.GetShape().getAabb(other.GetPose(), min, max);
        part.emplace(static_cast<const btBoxShape&>(solid.GetShape()), solid.GetPose(), min, max);
        // Hulls need the margin around both shapes.
        if (other.GetRadius() == 0) part->shape.setMargin(solid.GetShape().getMargin());
    };
    getPart(first, second, firstPart);
    getPart(second, first, secondPart);
    const btConvexShape& a = firstPart ? firstPart->shape : first.GetShape();
    const btConvexShape& b = secondPart ? secondPart->shape : second.GetShape();

    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depthSolver;
    btGjkPairDetector detector(&a, &b, &simplex, &depthSolver);
    btDiscreteCollisionDetectorInterface::ClosestPointInput input;
    input.m_transformA = firstPart ? firstPart->pose : first.GetPose();
    input.m_transformB = secondPart ? secondPart->pose : second.GetPose();
    const btScalar most = a.getMargin() + b.getMargin() + reach;
    input.m_maximumDistanceSquared = most * most;
    btPointCollector result;
    detector.getClosestPoints(input, result, nullptr);
    if (!result.m_hasResult) return {};
    Separation separation{result.m_normalOnBInWorld, GetDistance(first, second, result.m_normalOnBInWorld),
                          result.m_pointInWorld};
    // Bullet's search is unreliable once the shapes without their margins meet.
    constexpr float kSafeDistance = 0.001f;
    if (result.m_distance < kSafeDistance - a.getMargin() - b.getMargin())
        TryAllFaces(first, second, separation);
    PreferFaces(first, second, separation);
    if (separation.distance > reach) return {};
    return separation;
}

void ContactFinder::TryAllFaces(const Solid& first, const Solid& second, Separation& separation) {
    for (const bool isFirst : {true, false}) {
        (isFirst ? first : second).GetFaceNormals(m_Normals);
        for (const btVector3& outwards : m_Normals) {
            const btVector3 normal = isFirst ? -outwards : outwards;
            const btScalar distance = GetDistance(first, second, normal);
            if (distance <= separation.distance) continue;
            separation.normal = normal;
            separation.distance = distance;
        }
    }
}

bool ContactFinder::TryAllAxes(const Solid& first, const Solid& second, Separation& separation) {
    btVector3 firstEdges[3], secondEdges[3];
    if (!first.GetEdges(firstEdges) || !second.GetEdges(secondEdges)) return false;
    separation.distance = -BT_LARGE_FLOAT;
    TryAllFaces(first, second, separation);
    btScalar best = separation.distance + kFaceBias;
    for (const btVector3& firstEdge : firstEdges) {
        for (const btVector3& secondEdge : secondEdges) {
            constexpr float kSmallestSine = 0.01f;
            const btVector3 across = firstEdge.cross(secondEdge);
            const btScalar sine = across.length();
            if (sine < kSmallestSine) continue;
            for (const btVector3& normal : {across / sine, -across / sine}) {
                const btScalar distance = GetDistance(first, second, normal);
                if (distance <= best) continue;
                best = separation.distance = distance;
                separation.normal = normal;
            }
        }
    }
    // The foremost corner, in case that the common area has none there.
    second.FindFeature(separation.normal, m_Second);
    separation.point = std::ranges::max(m_Second.points, {},
                                        [&](const btVector3& point) { return point.dot(separation.normal); });
    return true;
}

void ContactFinder::PreferFaces(const Solid& first, const Solid& second, Separation& separation) {
    second.FindFeature(separation.normal, m_Second);
    first.FindFeature(-separation.normal, m_First);
    const bool isRound = first.GetRadius() + second.GetRadius() > 0;
    btScalar least = separation.distance - (isRound ? kRoundBias : kFaceBias);
    for (const btVector3& normal : {m_Second.normal, -m_First.normal}) {
        if (normal.isZero()) continue;
        const btScalar distance = GetDistance(first, second, normal);
        if (distance < least) continue;
        // Of two faces that are as good, it is always the second's.
        least = distance + kFaceBias;
        separation.normal = normal;
        separation.distance = distance;
    }
}

// Removes what lies beside a face, as seen along a direction. Two points are a line.
void ContactFinder::Clip(std::vector<btVector3>& points, const Feature& face, const btVector3& direction,
                         std::vector<btVector3>& spare) {
    // A capsule that lies on an edge must not fall off it by rounding.
    const btScalar tolerance = points.size() <= 2 ? 0.0005f : 0.0001f;
    const btVector3 outwards = direction.dot(face.normal) < 0 ? -direction : direction;
    for (size_t i = 0; i < face.points.size() && !points.empty(); ++i) {
        const btVector3& corner = face.points[i];
        const btVector3 side = (face.points[(i + 1) % face.points.size()] - corner).cross(outwards);
        const btScalar length = side.length();
        if (!(length > 0)) continue;
        const auto getExcess = [&](const btVector3& point) {
            return (point - corner).dot(side) / length - tolerance;
        };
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

// Adds the ends of the part in which two parallel capsules touch.
void ContactFinder::AddCommonLine(const Solid& first, const Solid& second, const btVector3& normal,
                                  btScalar reach, std::vector<Contact>& contacts) const {
    if (m_First.points.size() != 2 || m_Second.points.size() != 2) return;
    const btVector3 &origin = m_Second.points[0], &start = m_First.points[0];
    const btVector3 line = m_Second.points[1] - origin, way = m_First.points[1] - start;
    constexpr float kSmallestCosine = 0.99f;
    const btScalar length = line.length(), along = way.dot(line) / length;
    if (!(btFabs(along) > kSmallestCosine * way.length())) return;
    const btScalar begin = (start - origin).dot(line) / length;
    const btScalar low = std::max(std::min(begin, begin + along), btScalar(0));
    const btScalar high = std::min(std::max(begin, begin + along), length);
    if (low > high) return;
    for (const btScalar place : {low, high}) {
        const btVector3 onLine = origin + line * (place / length),
                        above = start + way * ((place - begin) / along);
        const btScalar distance = (above - onLine).dot(normal) - first.GetRadius() - second.GetRadius();
        if (distance <= reach) contacts.push_back({onLine + normal * second.GetRadius(), normal, distance});
    }
}

const Feature* ContactFinder::AddCommonArea(const Solid& first, const Solid& second, const btVector3& normal,
                                            btScalar reach, std::vector<Contact>& contacts) {
    first.FindFeature(-normal, m_First);
    second.FindFeature(normal, m_Second);
    const btScalar firstCosine = -m_First.normal.dot(normal), secondCosine = m_Second.normal.dot(normal);
    constexpr float kSmallestCosine = 0.1f;
    if (std::max(firstCosine, secondCosine) < kSmallestCosine) {
        AddCommonLine(first, second, normal, reach, contacts);
        return nullptr;
    }
    // Between two faces of the same slope, it is always the second, so that the corners stay the same.
    const bool isOnSecond = secondCosine * 1.01f >= firstCosine;
    const Feature& face = isOnSecond ? m_Second : m_First;
    std::vector<btVector3>& points = (isOnSecond ? m_First : m_Second).points;
    Clip(points, face, normal, m_Spare);
    const btScalar radius = first.GetRadius() + second.GetRadius(), slope = face.normal.dot(normal);
    for (const btVector3& point : points) {
        const btScalar along = (point - face.points[0]).dot(face.normal) / slope;
        const btScalar distance = (isOnSecond ? along : -along) - radius;
        if (distance > reach) continue;
        const btVector3 onSecond = isOnSecond ? point - normal * along : point + normal * second.GetRadius();
        contacts.push_back({onSecond, normal, distance});
    }
    return &face;
}

// How far inside the edges of a face a point lies, negative outside.
static btScalar GetInset(const Feature& face, const btVector3& point) {
    btScalar inset = BT_LARGE_FLOAT;
    for (size_t i = 0; i < face.points.size(); ++i) {
        const btVector3& corner = face.points[i];
        const btVector3 side = (face.points[(i + 1) % face.points.size()] - corner).cross(face.normal);
        if (!side.fuzzyZero()) inset = std::min(inset, (corner - point).dot(side) / side.length());
    }
    return inset;
}

bool ContactFinder::TryFace(const Solid& first, const Solid& second, const btVector3& normal, btScalar reach,
                            std::vector<Contact>& contacts) {
    constexpr float kSameNormalCosine = 0.99999f;
    const size_t before = contacts.size();
    const Feature* face = AddCommonArea(first, second, normal, reach, contacts);
    if (face && contacts.size() > before && btFabs(face->normal.dot(normal)) > kSameNormalCosine) {
        btVector3 middle(0, 0, 0);
        btScalar deepest = BT_LARGE_FLOAT;
        for (size_t i = before; i < contacts.size(); ++i) {
            middle += contacts[i].pointOnSecond / static_cast<float>(contacts.size() - before);
            deepest = std::min(deepest, contacts[i].distance);
        }
        const btScalar distance = GetDistance(first, second, normal);
        if (deepest < distance + kSamePlace && GetInset(*face, middle) > std::max(-distance, kSamePlace))
            return true;
    }
    contacts.resize(before);
    return false;
}

void ContactFinder::FindContacts(const Solid& first, const Solid& second, btScalar reach, btVector3& normal,
                                 std::vector<Contact>& contacts) {
    if (!normal.isZero()) {
        // Most solids still touch with the same faces, or are kept apart by them.
        Separation last{normal, GetDistance(first, second, normal), {}};
        PreferFaces(first, second, last);
        normal = last.normal;
        if (last.distance > reach || TryFace(first, second, normal, reach, contacts)) return;
    }
    const std::optional<Separation> separation = FindSeparation(first, second, reach);
    normal.setZero();
    if (!separation) return;
    normal = separation->normal;
    AddContacts(first, second, *separation, reach, contacts);
}

void ContactFinder::AddContacts(const Solid& first, const Solid& second, const Separation& separation,
                                btScalar reach, std::vector<Contact>& contacts) {
    const size_t before = contacts.size();
    AddCommonArea(first, second, separation.normal, std::max(reach, separation.distance + kSamePlace),
                  contacts);
    const bool isFound = std::any_of(
        contacts.begin() + static_cast<ptrdiff_t>(before), contacts.end(),
        [&](const Contact& contact) { return contact.distance < separation.distance + kSamePlace; });
    // Two edges that cross, or a corner beside a face. What is further away will pass there.
    constexpr float kNearMiss = 0.005f;
    if (!isFound && separation.distance < kNearMiss)
        contacts.push_back({separation.point, separation.normal, separation.distance});
}

void ReduceContacts(std::vector<Contact>& contacts, const btTransform& frame) {
    constexpr size_t kMost = 4;
    if (contacts.size() <= 1) return;
    // What touches comes before what only may do so soon.
    constexpr float kTouching = 0.002f;
    std::ranges::stable_sort(contacts, {}, &Contact::distance);
    const btScalar touching = contacts[0].distance + kTouching;
    const auto soon =
        std::ranges::find_if(contacts, [&](const Contact& contact) { return contact.distance > touching; });

    const btVector3 normal = contacts[0].normal;
    size_t kept = 0;
    // Keeps the one with the greatest value in metres; of equal ones, the deepest.
    const auto keepBest = [&](size_t end, auto getValue, btScalar most) {
        size_t best = end;
        for (size_t i = kept; i < end && kept < kMost; ++i) {
            const btScalar value = getValue(contacts[i].pointOnSecond);
            if (value < most + kSamePlace) continue;
            most = value;
            best = i;
        }
        if (best == end) return;
        std::rotate(contacts.begin() + static_cast<ptrdiff_t>(kept),
                    contacts.begin() + static_cast<ptrdiff_t>(best),
                    contacts.begin() + static_cast<ptrdiff_t>(best) + 1);
        ++kept;
    };
    const auto getPlace = [&](size_t i) { return contacts[i].pointOnSecond; };
    // These look along the normal.
    const auto getDistance = [&](const btVector3& point) {
        btScalar nearest = BT_LARGE_FLOAT;
        for (size_t i = 0; i < kept; ++i)
            nearest = std::min(nearest, (point - getPlace(i)).cross(normal).length());
        return nearest;
    };
    const auto getSide = [&](const btVector3& point) {
        const btVector3 line = getPlace(1) - getPlace(0);
        return line.cross(point - getPlace(0)).dot(normal) / line.length();
    };
    // A direction that turns with the solid picks the same corner in each step.
    const btVector3 direction = frame.getBasis() * btVector3(0.62f, 0.53f, 0.58f);
    for (const size_t end : {static_cast<size_t>(soon - contacts.begin()), contacts.size()}) {
        if (kept == 0)
            keepBest(
                end, [&](const btVector3& point) { return point.dot(direction); }, -BT_LARGE_FLOAT);
        if (kept == 1) keepBest(end, getDistance, 0);
        if (kept == 2) {
            keepBest(end, getSide, 0);
            keepBest(
                end, [&](const btVector3& point) { return -getSide(point); }, 0);
        }
        if (kept == 3) keepBest(end, getDistance, 0);
    }
    contacts.resize(kept);
}

static const btManifoldPoint* FindOldPoint(std::vector<btManifoldPoint>& oldPoints,
                                           const btManifoldPoint& point) {
    constexpr float kNear = 0.02f, kSameSideCosine = 0.9f;
    btScalar nearest = kNear * kNear;
    btManifoldPoint* found = nullptr;
    for (btManifoldPoint& old : oldPoints) {
        const bool isUsed = old.m_lifeTime < 0;
        if (isUsed || old.m_normalWorldOnB.dot(point.m_normalWorldOnB) < kSameSideCosine) continue;
        const btScalar distance = std::min(old.m_localPointA.distance2(point.m_localPointA),
                                           old.m_localPointB.distance2(point.m_localPointB));
        if (distance >= nearest) continue;
        nearest = distance;
        found = &old;
    }
    if (found) found->m_lifeTime = -1;
    return found;
}

void RenewManifold(btPersistentManifold& manifold, std::vector<btManifoldPoint>& oldPoints,
                   const std::vector<Contact>& contacts, const btCollisionObjectWrapper& first,
                   const btCollisionObjectWrapper& second) {
    const bool isSwapped = manifold.getBody0() != first.getCollisionObject();
    const btCollisionObjectWrapper &a = isSwapped ? second : first, &b = isSwapped ? first : second;
    manifold.clearManifold();
    for (const Contact& contact : contacts) {
        const btVector3 onFirst = contact.pointOnSecond + contact.normal * contact.distance;
        btManifoldPoint point;
        point.m_positionWorldOnA = isSwapped ? contact.pointOnSecond : onFirst;
        point.m_positionWorldOnB = isSwapped ? onFirst : contact.pointOnSecond;
        point.m_normalWorldOnB = isSwapped ? -contact.normal : contact.normal;
        point.m_distance1 = contact.distance;
        point.m_localPointA = manifold.getBody0()->getWorldTransform().invXform(point.m_positionWorldOnA);
        point.m_localPointB = manifold.getBody1()->getWorldTransform().invXform(point.m_positionWorldOnB);
        if (const btManifoldPoint* old = FindOldPoint(oldPoints, point)) {
            point.m_appliedImpulse = old->m_appliedImpulse;
            point.m_prevRHS = old->m_prevRHS;
            point.m_appliedImpulseLateral1 = old->m_appliedImpulseLateral1;
            point.m_appliedImpulseLateral2 = old->m_appliedImpulseLateral2;
        }
        gContactAddedCallback(point, &a, 0, 0, &b, 0, 0);
        manifold.addManifoldPoint(point);
    }
}

}  // namespace PhysicsKit
