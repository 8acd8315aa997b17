#include "Runtime/Math/Random.h"

#include <cmath>

#include "Runtime/Math/FloatConversion.h"

namespace {

constexpr float kThird = 0.33333334f;

}

// The area of a slice of a sphere depends on its height alone, so uniform heights and angles give uniformly
// distributed points.
Vector3f RandomUnitVector(Rand& rand) {
    const float z = RandomRange(rand, -1, 1);
    const float angle = RandomRange(rand, 0, 2 * kPI);
    const float radius = std::sqrt(1 - z * z);
    return {radius * std::cos(angle), radius * std::sin(angle), z};
}

Vector3f RandomPointInsideUnitSphere(Rand& rand) {
    const Vector3f direction = RandomUnitVector(rand);
    return direction * std::pow(rand.GetFloat(), kThird);
}

Vector3f RandomPointInsideEllipsoid(Rand& rand, const Vector3f& extents) {
    return Scale(RandomPointInsideUnitSphere(rand), extents);
}

Vector3f RandomPointBetweenEllipsoid(Rand& rand, const Vector3f& extents, float minRange) {
    const Vector3f direction = RandomUnitVector(rand);
    const float v = rand.GetFloat();
    return Scale(direction, extents) * std::pow(1 - v + minRange * v, kThird);
}
