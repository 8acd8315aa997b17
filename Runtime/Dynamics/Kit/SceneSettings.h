#pragma once

#include <algorithm>
#include <cstdint>

namespace PhysicsKit {

struct SceneSettings {
    // Contacts slower than this, in metres a second, don't bounce.
    float bounceThreshold = 2;
    // How deep things may sink into each other before they are pushed apart.
    float allowedPenetration = 0.01f;

    // What new bodies begin with.
    int32_t solverIterations = 6;
    // Metres and radians a second, below which a body may fall asleep.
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
