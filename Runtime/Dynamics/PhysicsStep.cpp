// The per-frame work of the physics manager.

#include <algorithm>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/PhysicsReports.h"
#include "Runtime/Dynamics/Rigidbody.h"

void PhysicsManager::PhysicsFixedStep() {
    PhysicsKit::Scene& scene = GetPhysicsScene();
    RigidbodyLists& bodies = GetRigidbodyLists();
    for (Rigidbody& body : bodies.interpolated) body.RememberPose();
    scene.Simulate(GetTimeManager().GetFixedDeltaTime());
    {
        const PhysicsMovesTransforms guard;
        for (IntrusiveList<Rigidbody>& level : bodies.byDepth)
            for (Rigidbody& body : level) body.WriteBackPose();
    }
    SetDisallowImmediateDestruction(true);
    DispatchPhysicsReports(scene);
    SetDisallowImmediateDestruction(false);
}

void PhysicsManager::ResetInterpolations() {
    for (Rigidbody& body : GetRigidbodyLists().interpolated) body.ResetInterpolation();
}

void PhysicsManager::UpdateInterpolation() {
    const TimeManager& time = GetTimeManager();
    const float elapsed = static_cast<float>(time.GetCurrentTime() - time.GetFixedTime());
    const float alpha = std::clamp(elapsed / time.GetFixedDeltaTime(), 0.0f, 1.0f);
    const PhysicsMovesTransforms guard;
    for (Rigidbody& body : GetRigidbodyLists().interpolated) body.Interpolate(alpha, elapsed);
}
