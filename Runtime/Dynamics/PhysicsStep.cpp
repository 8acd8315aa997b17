// The per-frame work of the physics manager.

#include <algorithm>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/PhysicsReports.h"
#include "Runtime/Dynamics/Rigidbody.h"

template <class Function>
static void ForEachBody(Function function) {
    for (IntrusiveList<Rigidbody>& level : GetRigidbodiesByDepth())
        for (Rigidbody& body : level) function(body);
}

void PhysicsManager::PhysicsFixedStep() {
    PhysicsKit::Scene& scene = GetPhysicsScene();
    ForEachBody([](Rigidbody& body) { body.PrepareStep(); });
    scene.Simulate(GetTimeManager().GetFixedDeltaTime());
    ForEachBody([](Rigidbody& body) { body.WriteBackPose(); });
    SetDisallowImmediateDestruction(true);
    DispatchPhysicsReports(scene);
    SetDisallowImmediateDestruction(false);
}

void PhysicsManager::ResetInterpolations() {
    ForEachBody([](Rigidbody& body) { body.ResetInterpolation(); });
}

void PhysicsManager::UpdateInterpolation() {
    const TimeManager& time = GetTimeManager();
    // The scripts' Update comes next, and may place lifts for the next step.
    GetPhysicsScene().BeginFrame(time.GetDeltaTime());
    const float elapsed = static_cast<float>(time.GetCurrentTime() - time.GetFixedTime());
    const float alpha = std::clamp(elapsed / time.GetFixedDeltaTime(), 0.0f, 1.0f);
    const PhysicsMovesTransforms guard;
    ForEachBody([=](Rigidbody& body) { body.Interpolate(alpha, elapsed); });
}
