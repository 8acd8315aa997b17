#include "Runtime/Dynamics/Kit/Contacts/Separation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

namespace PhysicsKit {

// Where a face parts the solids nearly as well as the best direction does, in metres, it is the face that
// touches.
constexpr float kFaceBias = 0.0005f, kRoundBias = 0.00001f;

namespace {

// Single precision is not enough between a long floor and a small stone.
struct Double3 {
    Double3 operator+(const Double3& v) const { return {x + v.x, y + v.y, z + v.z}; }
    Double3 operator-(const Double3& v) const { return {x - v.x, y - v.y, z - v.z}; }
    Double3 operator*(double factor) const { return {x * factor, y * factor, z * factor}; }

    double x = 0, y = 0, z = 0;
};

double Dot(const Double3& a, const Double3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

Double3 ToDouble(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}

btVector3 ToSingle(const Double3& v) {
    return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

// Up to four corners of the first solid relative to corners of the second, and the point nearest to the
// origin between them.
class Simplex {
 public:
    // Drops the corners that the nearest point no longer needs.
    void Add(const Double3& place, const btVector3& onSecond);
    bool HoldsOrigin() const { return m_Count == kMost; }
    Double3 GetNearest() const;
    btVector3 GetPointOnSecond() const;

 private:
    static constexpr int kMost = 4;
    struct Corner {
        Double3 place;
        btVector3 onSecond;
        // The share in the nearest point.
        double weight;
    };

    std::array<double, kMost> GetFlatWeights() const;

    int m_Count = 0;
    std::array<Corner, kMost> m_Corners;
};

}  // namespace

// The weights in the point that is nearest to the origin on the line, plane or space through all corners.
// Some are negative if it is not between them.
std::array<double, Simplex::kMost> Simplex::GetFlatWeights() const {
    std::array<double, kMost> weights{1};
    // At right angles to each other, and the inverse squares of their lengths.
    std::array<Double3, kMost> axes;
    std::array<double, kMost> inverseSquares{};
    double parts[kMost][kMost];
    for (int i = 1; i < m_Count; ++i) {
        axes[i] = m_Corners[i].place - m_Corners[0].place;
        for (int j = 1; j < i; ++j) {
            parts[i][j] = Dot(axes[i], axes[j]) * inverseSquares[j];
            axes[i] = axes[i] - axes[j] * parts[i][j];
        }
        // A corner that lies flat between the others gets no weight.
        constexpr double kFlat = 1e-14;
        const double square = Dot(axes[i], axes[i]);
        if (square > kFlat) inverseSquares[i] = 1 / square;
        weights[i] = -Dot(m_Corners[0].place, axes[i]) * inverseSquares[i];
    }
    for (int i = m_Count - 1; i > 0; --i) {
        for (int j = 1; j < i; ++j) weights[j] -= parts[i][j] * weights[i];
        weights[0] -= weights[i];
    }
    return weights;
}

// Moves the nearest point towards the flat one until a corner has no weight left, and goes on without that.
void Simplex::Add(const Double3& place, const btVector3& onSecond) {
    const double ownWeight = m_Count == 0 ? 1 : 0;
    m_Corners[m_Count++] = {place, onSecond, ownWeight};
    for (int dropped = 0; dropped >= 0;) {
        const std::array<double, kMost> flat = GetFlatWeights();
        double share = 1;
        dropped = -1;
        for (int i = 0; i < m_Count; ++i) {
            const double own = m_Corners[i].weight;
            if (flat[i] > 0 || own > share * (own - flat[i])) continue;
            share = own > 0 ? own / (own - flat[i]) : 0;
            dropped = i;
        }
        for (int i = 0; i < m_Count; ++i) m_Corners[i].weight += share * (flat[i] - m_Corners[i].weight);
        if (dropped >= 0) m_Corners[dropped] = m_Corners[--m_Count];
    }
}

Double3 Simplex::GetNearest() const {
    Double3 nearest;
    for (int i = 0; i < m_Count; ++i) nearest = nearest + m_Corners[i].place * m_Corners[i].weight;
    return nearest;
}

btVector3 Simplex::GetPointOnSecond() const {
    btVector3 point(0, 0, 0);
    for (int i = 0; i < m_Count; ++i)
        point += m_Corners[i].onSecond * static_cast<float>(m_Corners[i].weight);
    return point;
}

// Finds the nearest points of the solids without their radii, by the method of Gilbert, Johnson and Keerthi.
// Returns false if they overlap.
static bool FindNearestPoints(const PlacedSolid& first, const PlacedSolid& second, Separation& result) {
    constexpr int kMaxRounds = 32;
    constexpr double kPrecision = 1e-8;
    // In metres. The direction of a shorter way would be lost in rounding.
    constexpr double kShortest = 0.0002;
    Simplex simplex;
    Double3 nearest;
    double length = std::numeric_limits<double>::infinity();
    result.normal = first.GetCenter() - second.GetCenter();
    for (int round = 0; round < kMaxRounds; ++round) {
        const btVector3 onSecond = second.GetCorner(result.normal);
        const Double3 place = ToDouble(first.GetCorner(-result.normal)) - ToDouble(onSecond);
        if (round > 0 && Dot(nearest, place) >= (1 - kPrecision) * length * length) break;
        simplex.Add(place, onSecond);
        nearest = simplex.GetNearest();
        const double lastLength = std::exchange(length, std::sqrt(Dot(nearest, nearest)));
        if (simplex.HoldsOrigin() || length < kShortest) return false;
        if (length >= lastLength) break;
        result.normal = ToSingle(nearest * (1 / length));
    }
    result.point = simplex.GetPointOnSecond() + result.normal * second.solid.GetRadius();
    result.distance = GetDistance(first, second, result.normal);
    return true;
}

// Of the normals of old points, those of all faces, and the directions across an edge of each solid, finds
// the one along which the solids overlap least.
static Separation FindLeastOverlap(const PlacedSolid& first, const PlacedSolid& second,
                                   std::span<const btManifoldPoint> oldPoints) {
    const btVector3 between = first.GetCenter() - second.GetCenter();
    const btVector3 outwards = between.fuzzyZero() ? btVector3(0, 1, 0) : between.normalized();
    Separation best{outwards, -BT_LARGE_FLOAT, {}};
    const auto tryNormal = [&](const btVector3& normal) {
        const btScalar distance = GetDistance(first, second, normal);
        if (distance > best.distance) best = {normal, distance, second.GetCorner(normal)};
    };
    const auto tryFaces = [&](const PlacedSolid& owner, btScalar side) {
        // Capsules and balls have no face.
        for (const Face& face : owner.solid.GetFaces())
            tryNormal(face.normal.isZero() ? outwards : owner.pose.getBasis() * face.normal * side);
    };
    for (const btManifoldPoint& old : oldPoints) tryNormal(old.m_normalWorldOnB);
    tryFaces(second, 1);
    tryFaces(first, -1);
    for (const btVector3& direction : first.solid.GetEdgeDirections()) {
        const btVector3 edge = first.pose.getBasis() * direction;
        for (const btVector3& otherDirection : second.solid.GetEdgeDirections()) {
            btVector3 across = edge.cross(second.pose.getBasis() * otherDirection), up;
            // The axes of two capsules may be one.
            if (across.fuzzyZero()) btPlaneSpace1(edge, across, up);
            across.normalize();
            tryNormal(across.dot(outwards) < 0 ? -across : across);
        }
    }
    return best;
}

void PreferFaces(const PlacedSolid& first, const PlacedSolid& second, Separation& separation) {
    const bool isRound = first.solid.GetRadius() + second.solid.GetRadius() > 0;
    btScalar least = separation.distance - (isRound ? kRoundBias : kFaceBias);
    for (const btVector3& normal :
         {second.GetFaceNormal(separation.normal), -first.GetFaceNormal(-separation.normal)}) {
        if (normal.isZero()) continue;
        const btScalar distance = GetDistance(first, second, normal);
        if (distance < least) continue;
        // Of two faces that are as good, it is always the second's.
        least = distance + kFaceBias;
        separation.normal = normal;
        separation.distance = distance;
    }
}

Separation FindSeparation(const PlacedSolid& first, const PlacedSolid& second,
                          std::span<const btManifoldPoint> oldPoints) {
    Separation best;
    if (!FindNearestPoints(first, second, best)) best = FindLeastOverlap(first, second, oldPoints);
    PreferFaces(first, second, best);
    return best;
}

btScalar FindMeeting(const PlacedSolid& first, const PlacedSolid& second, Separation& separation) {
    constexpr int kMaxRounds = 16, kMaxSteps = 4;
    // Balls that met any earlier would part along a line that is plainly not that of their centres.
    const bool areBalls = first.solid.IsBall() && second.solid.IsBall();
    const btScalar nearEnough = areBalls ? kTouching / 10 : kTouching, aim = nearEnough / 2;
    btScalar share = 0;
    for (int round = 0; round < kMaxRounds && separation.distance > nearEnough; ++round) {
        const auto getDistance = [&](btScalar at) {
            return GetDistance(first.After(at), second.After(at), separation.normal);
        };
        btScalar end = 1, endDistance = getDistance(1), distance = separation.distance;
        if (endDistance > 0) return 1;
        // What turns doesn't approach evenly.
        for (int step = 0; step < kMaxSteps && distance > nearEnough; ++step) {
            const btScalar next = share + (end - share) * (distance - aim) / (distance - endDistance);
            const btScalar nextDistance = getDistance(next);
            (nextDistance < 0 ? end : share) = next;
            (nextDistance < 0 ? endDistance : distance) = nextDistance;
        }
        separation = FindSeparation(first.After(share), second.After(share));
    }
    return share;
}

}  // namespace PhysicsKit
