#pragma once

namespace PhysicsKit {

// Lets Bullet ask for friction and bounciness at every point where shapes touch, and whether two shapes may
// touch at all.
void InstallSurfaceCallbacks();

}  // namespace PhysicsKit
