#pragma once

namespace PhysicsKit {
class Scene;
}

// Tells scripts what touched in the scene's last step, and which joints broke.
void DispatchPhysicsReports(const PhysicsKit::Scene& scene);
