#pragma once

namespace PhysicsKit {

// Installs the callbacks that give each contact its friction and bounciness, and that filter the children of
// compound shapes.
void InstallSurfaceCallbacks();

}  // namespace PhysicsKit
