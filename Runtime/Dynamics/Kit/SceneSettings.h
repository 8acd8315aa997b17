#pragma once

#include <algorithm>
#include <cstdint>

namespace PhysicsKit {

struct SceneSettings {
    // Impacts slower than this, in metres per second, don't bounce.
    float bounceThreshold = 2;
    // How deep shapes may overlap, in metres, before they are pushed apart.
    float allowedPenetration = 0.01f;

    // Defaults for new bodies.
    int32_t solverIterations = 6;
    // A body that stays below both, in metres and radians per second, falls asleep.
    float sleepVelocity = 0.15f;
    float sleepAngularVelocity = 0.14f;
    float maxAngularVelocity = 7;
};

// The time of a step grows with the highest count that any awake body has.
constexpr int32_t ClampSolverIterations(int32_t count) {
    constexpr int32_t kMaxIterations = 100;
    return std::clamp(count, 1, kMaxIterations);
}

}  // namespace PhysicsKit
