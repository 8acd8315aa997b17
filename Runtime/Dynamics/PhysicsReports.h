#pragma once

namespace PhysicsKit {
class Scene;
}

// Sends scripts the trigger, collision and joint-break messages of the scene's last step.
void DispatchPhysicsReports(const PhysicsKit::Scene& scene);
