#include "Runtime/Dynamics/PhysicsManager.h"

#include <algorithm>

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

// The nearest body or character at a transform or above it.
static const PhysicsKit::Actor* FindNearest(const Transform* transform) {
    for (; transform; transform = transform->GetParent()) {
        const auto* body = FindSibling<Rigidbody>(*transform);
        if (body && body->GetActor()) return body->GetActor();
        const auto* character = FindSibling<CharacterController>(*transform);
        if (character && character->GetActor()) return character->GetActor();
    }
    return nullptr;
}

static const PhysicsKit::Actor* FindOwner(const PhysicsKit::Shape& shape) {
    return FindNearest(FindSibling<Transform>(*shape.GetCollider()));
}

// The next body or character above an actor. The body beside a character is a part of him.
static const PhysicsKit::Actor* FindParent(const PhysicsKit::Actor& actor) {
    const Rigidbody* body = actor.GetRigidbody();
    // What has no body of its own is a character, or a collider that no body is above. So only if there are
    // characters can it be below anybody.
    if (!body && !CharacterController::IsAnyActive()) return nullptr;
    const Component& owner =
        body ? static_cast<const Component&>(*body) : *actor.GetShapes()[0]->GetCollider();
    const auto* character = FindSibling<CharacterController>(owner);
    if (character && character != &owner && character->GetActor()) return character->GetActor();
    const Transform* own = FindSibling<Transform>(owner);
    return own ? FindNearest(own->GetParent()) : nullptr;
}

PhysicsKit::Scene& GetPhysicsScene() {
    if (!s_Scene) {
        s_Scene = new PhysicsKit::Scene;
        s_Scene->findParent = &FindParent;
        s_Scene->findOwner = &FindOwner;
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
    // What lay deeper in a floor would stop where the next part of it begins.
    constexpr float kDeepest = PhysicsKit::SceneSettings().allowedPenetration;
    scene.settings.allowedPenetration = std::min(kDeepest, m_Settings.allowedPenetration);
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
