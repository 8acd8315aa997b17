#include "Runtime/Dynamics/PhysicsManager.h"

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Dynamics/CharacterController.h"
#include "Runtime/Dynamics/Kit/Actor.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Dynamics/PhysicMaterial.h"
#include "Runtime/Dynamics/Rigidbody.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"

IMPLEMENT_ENGINE_CLASS(PhysicsManager, &PhysicsManager::InitializeClass, &PhysicsManager::CleanupClass)

static PhysicsKit::Scene* s_Scene = nullptr;

// The next body or character above an actor. The body beside a character is a part of him.
static const PhysicsKit::Actor* FindParent(const PhysicsKit::Actor& actor) {
    const Rigidbody* body = actor.GetRigidbody();
    // What has no body can only be below a character.
    if (!body && !CharacterController::IsAnyActive()) return nullptr;
    const Component& owner =
        body ? static_cast<const Component&>(*body) : *actor.GetShapes()[0]->GetCollider();
    const Transform* own = FindSibling<Transform>(owner);
    for (const Transform* transform = own; transform; transform = transform->GetParent()) {
        const auto* above = transform == own ? nullptr : FindSibling<Rigidbody>(*transform);
        if (above && above->GetActor()) return above->GetActor();
        const auto* character = FindSibling<CharacterController>(*transform);
        if (character && character != &owner && character->GetActor()) return character->GetActor();
    }
    return nullptr;
}

PhysicsKit::Scene& GetPhysicsScene() {
    if (!s_Scene) {
        s_Scene = new PhysicsKit::Scene;
        s_Scene->findParent = &FindParent;
    }
    return *s_Scene;
}

PhysicsManager& GetPhysicsManager() {
    return static_cast<PhysicsManager&>(*GetManagerBySlot(kPhysicsManagerSlot));
}

void PhysicsManager::InitializeClass() {
    RegisterFieldRename("PhysicsManager", "m_BounceTreshold", "m_BounceThreshold");
}

void PhysicsManager::CleanupClass() {
    delete s_Scene;
    s_Scene = nullptr;
}

template <class Context>
void PhysicsManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Gravity, "m_Gravity", kMetaSetting);
    transfer.Transfer(m_DefaultMaterial, "m_DefaultMaterial", kMetaSetting);
    transfer.Transfer(m_Settings.bounceThreshold, "m_BounceThreshold");
    transfer.Transfer(m_Settings.sleepVelocity, "m_SleepVelocity");
    transfer.Transfer(m_Settings.sleepAngularVelocity, "m_SleepAngularVelocity");
    transfer.Transfer(m_Settings.maxAngularVelocity, "m_MaxAngularVelocity");
    transfer.Transfer(m_Settings.allowedPenetration, "m_MinPenetrationForPenalty");
    transfer.Transfer(m_Settings.solverIterations, "m_SolverIterationCount");
    if (Context::kIsReading)
        m_Settings.solverIterations = PhysicsKit::ClampSolverIterations(m_Settings.solverIterations);
}
IMPLEMENT_ENGINE_FIELDS(PhysicsManager)

void PhysicsManager::OnDataReady(DataReadyMode) {
    ApplySettings();
    ApplyDefaultMaterial();
}

void PhysicsManager::ApplySettings() {
    PhysicsKit::Scene& scene = GetPhysicsScene();
    scene.SetGravity(m_Gravity);
    scene.settings = m_Settings;
}

bool PhysicsManager::IsDefaultMaterial(const PhysicMaterial& material) const {
    return m_DefaultMaterial == PPtr<PhysicMaterial>(&material);
}

void PhysicsManager::ApplyDefaultMaterial() {
    if (const PhysicMaterial* material = m_DefaultMaterial) {
        material->CopyToDefaultMaterial();
        return;
    }
    constexpr float kFrictionWithoutMaterial = 0.6f;
    PhysicsKit::Surface surface;
    surface.dynamicFriction = surface.staticFriction = kFrictionWithoutMaterial;
    GetPhysicsScene().defaultSurface = surface;
}

void PhysicsManager::RecreateSceneIfEmpty() {
    if (!GetPhysicsScene().IsEmpty()) return;
    CleanupClass();
    OnDataReady(kDataReadyAtRunTime);
}
