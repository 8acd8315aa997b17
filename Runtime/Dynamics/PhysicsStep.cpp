// The per-frame work of the physics manager.

#include <algorithm>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/Carrying.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicsManager.h"
#include "Runtime/Dynamics/PhysicsReports.h"
#include "Runtime/Dynamics/Rigidbody.h"

static void WriteBackPoses() {
    const PhysicsMovesTransforms guard;
    for (IntrusiveList<Rigidbody>& level : GetRigidbodyLists().byDepth)
        for (Rigidbody& body : level) body.WriteBackPose();
}

void PhysicsManager::PhysicsFixedStep() {
    PhysicsKit::Scene& scene = GetPhysicsScene();
    for (Rigidbody& body : GetRigidbodyLists().interpolated) body.RememberPose();
    scene.Simulate(GetTimeManager().GetFixedDeltaTime());
    WriteBackPoses();
    SetDisallowImmediateDestruction(true);
    DispatchPhysicsReports(scene);
    SetDisallowImmediateDestruction(false);
}

void PhysicsManager::CarryBodies() {
    const std::vector<PhysicsKit::CarriedBody> carried = GetPhysicsScene().CarryBodies();
    if (carried.empty()) return;
    for (const auto& [body, way] : carried) body->GetRigidbody()->OnCarried(way);
    WriteBackPoses();
    UpdateInterpolation();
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
